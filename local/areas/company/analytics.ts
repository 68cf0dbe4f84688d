/*
 * Takes in environment and quality reports from staff, and turns the company's records into
 * figures for its admins. A report is checked, its photo goes into the drive, and the record keeps
 * only the photo's path. Everything read back is worked out anew from the registers, cards and
 * signatures at each request, so no figure is stored that could go stale. The three listings in
 * `details` feed the JSON answer, the CSV export and the counts of the summary alike, and
 * `complianceOf` does the same for the summary, the compliance list and the risk predictions.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forCompanyAdmins, forStaff, refuse } from '../../area.ts';
import { localDayOf, localToday, oneDay } from '../../days.ts';
import { isOperative, users, usersOnRecord } from '../../people.ts';
import { kind, type Reach } from '../../store.ts';
import { fileDocument } from '../drive/records.ts';
import { csvAnswer } from '../finance/records.ts';
import { type Incident, openIncidents, outstandingSignatures, register, siteEvents } from '../registers/records.ts';
import { currentSites, nameApart } from '../sites/records.ts';
import { currentCards, endOf, trainingRecords, withHolders } from '../training/records.ts';

/** The older console's reports and figures. All are counted from the company's records; its "insights" follow by rules. */

interface Report {
  /**
   * A full ISO time: the listings cut their date from its first ten characters, so
   * "2026-03-01T17:30:00.000Z" is listed as "2026-03-01".
   */
  reported_at: string;
  reported_by: string;
  /** Its path in the drive. */
  photo: string;
}

const environmentReports = kind<Report & { type: string; description: string }>('environment_reports');
const qualityInspections = kind<Report & { area: string; notes: string }>('quality_inspections');

/**
 * The suggestion, the anomalies and the risk predictions pass through here. The alerts and
 * recommendations of the summary do not.
 */
const byStandIn = (text: string) => `${text} (a rule of the local stand-in)`;

/**
 * The keys must equal the type as `needed` returns it. A report of another type is filed all the
 * same, only without a suggestion.
 */
const advice: Record<string, string> = {
  spill: 'Stop the source, cover the drains and use the spill kit.',
  waste: 'Separate the waste and keep its transfer note.',
  noise: 'Check the agreed working hours and screen the source.',
};

/**
 * Stores the photo as a side effect, so call it only after the other fields have passed `needed`:
 * a report that is refused then leaves no stray picture in the drive.
 */
async function reportFrom(asked: AskedByUser): Promise<Report> {
  const { photo } = asked.body;
  // Only a form can carry a `File`. With JSON, or without a photo, `paper` is false and the report
  // gets an empty path.
  const paper = photo instanceof File && { docType: 'report', name: photo.name, content: await photo.bytes() };
  return {
    reported_at: new Date().toISOString(),
    reported_by: asked.user.contact_name,
    photo: paper ? fileDocument(asked, paper) : '',
  };
}

/**
 * Gives the field as text, or ends the request with a 400 that names the field.
 */
function needed(body: Record<string, unknown>, name: string) {
  if (!asText(body[name])) throw refuse(400, `The ${name} is missing`);
  return asText(body[name]);
}

/** An accident belongs to the day on which it happened, unless that was given in words. */
const dayOf = ({ occurred_at, saved_at }: Incident) =>
  localDayOf(/^\d{4}-\d\d-\d\dT/.test(occurred_at ?? '') ? occurred_at! : saved_at);

/**
 * The keys are the topics of the routes below, so a new listing also needs its name in both route
 * patterns. The order of the properties matters as well: it becomes the order of the columns in
 * the CSV.
 */
const details = {
  safety: (reach: Reach) =>
    register(reach, 'incidents')
      .all()
      .map((incident) => ({
        date: dayOf(incident),
        site: nameApart(reach, incident.site_id),
        type: incident.type,
        severity: incident.severity ?? '',
        description: incident.description ?? '',
        status: incident.status,
      })),
  quality: (reach: Reach) =>
    qualityInspections(reach)
      .all()
      .map(({ reported_at, area, notes, reported_by }) => ({
        date: reported_at.slice(0, 10),
        area,
        notes,
        inspector: reported_by,
      })),
  environment: (reach: Reach) =>
    environmentReports(reach)
      .all()
      .map(({ reported_at, type, description, reported_by }) => ({
        date: reported_at.slice(0, 10),
        type,
        description,
        reporter: reported_by,
      })),
};

/**
 * The cast holds because the route patterns let only the three keys of `details` through as a
 * topic.
 */
const detailsAsked = (asked: AskedByUser): object[] => details[asked.params.topic as keyof typeof details](asked);

/**
 * Lists what each operative has to put right; one issue is enough for "Action needed". Cards and
 * signatures are fetched once for the whole company and then picked out by `operative_id`.
 */
function complianceOf(reach: Reach) {
  // Only current cards count: one that has been renewed no longer weighs on its holder.
  const cards = currentCards(withHolders(reach, trainingRecords(reach).all()));
  const unsigned = outstandingSignatures(reach);
  return users(reach.store, reach.company)
    .all(isOperative)
    .map(({ id, contact_name }) => {
      const own = cards.filter(({ operative_id }) => operative_id === id);
      const waiting = unsigned.filter(({ operative_id }) => operative_id === id).length;
      // Dates compare as text, and strictly: on 2026-03-10 a card that ended on 2026-03-09 is
      // reported, while one ending that same day still holds. An undated card also passes the
      // filter as earlier than today, which is why the text is chosen afterwards.
      const issues = [
        ...(own.length === 0 ? ['No card on record'] : []),
        ...own
          .filter((card) => endOf(card) < localToday())
          .map((card) => (endOf(card) ? `A card expired on ${endOf(card)}` : 'A card has no expiry date')),
        ...(waiting > 0 ? [`Signatures outstanding: ${waiting}`] : []),
      ];
      return {
        name: contact_name,
        compliance_status: issues.length > 0 ? 'Action needed' : 'Compliant',
        issues,
      };
    });
}

function summaryOf(reach: Reach) {
  const operatives = complianceOf(reach);
  const behind = operatives.filter(({ issues }) => issues.length > 0).length;
  // Used for the alert alone; `safety_incidents` counts the whole register, closed incidents
  // included.
  const open = openIncidents(reach).length;
  // Seven times 24 hours back, not seven calendar days. It is compared with `created_at` as text,
  // which works as long as both are ISO times in UTC.
  const weekAgo = new Date(Date.now() - 7 * oneDay).toISOString();
  // With 3 of 8 operatives behind, the rate is 100 - 300 / 8 = 62.5, rounded to 63. Without
  // operatives the division would give NaN, so the rate is left undefined and drops out of the
  // JSON.
  return {
    total_operatives: usersOnRecord(reach.store, reach.company).all(isOperative).length,
    active_operatives: operatives.length,
    compliance_rate: operatives.length > 0 ? Math.round(100 - (100 * behind) / operatives.length) : undefined,
    total_sites: currentSites(reach).length,
    recent_audit_events: siteEvents(reach).all(({ created_at }) => created_at > weekAgo).length,
    safety_incidents: details.safety(reach).length,
    quality_checks: details.quality(reach).length,
    env_incidents: details.environment(reach).length,
    alerts: open > 0 ? [`Incidents still open: ${open}`] : [],
    recommendations: behind > 0 ? [`Follow up the operatives who are not compliant: ${behind}`] : [],
  };
}

/**
 * In the insights, a site needs at least two open incidents to be an anomaly and an operative at
 * least two issues to be a risk, so a single one shows up in neither.
 */
export default area({
  routes: {
    'POST /api/environment/report': forStaff(async (asked) => {
      const report = { type: needed(asked.body, 'type'), description: needed(asked.body, 'description') };
      environmentReports(asked).add({ ...report, ...(await reportFrom(asked)) });
      // The type is free text. Without `hasOwn`, a word such as "constructor" would find a
      // property that every object inherits and send that as advice.
      return { ok: true, suggestion: Object.hasOwn(advice, report.type) ? byStandIn(advice[report.type]!) : undefined };
    }),
    'POST /api/quality/inspection': forStaff(async (asked) => {
      const report = { area: needed(asked.body, 'area'), notes: needed(asked.body, 'notes') };
      qualityInspections(asked).add({ ...report, ...(await reportFrom(asked)) });
    }),

    'GET /api/analytics/summary': forCompanyAdmins(summaryOf),
    'GET /api/analytics/:topic{(?:safety|quality|environment)}': forCompanyAdmins((asked) => ({
      records: detailsAsked(asked),
    })),
    'GET /api/analytics/:topic{(?:safety|quality|environment)}/export': forCompanyAdmins((asked) => {
      const records = detailsAsked(asked);
      // The first record supplies the header row. Without records that row has no cells and no
      // others follow.
      return csvAnswer(`${asked.params.topic}.csv`, [Object.keys(records[0] ?? {}), ...records.map(Object.values)]);
    }),

    'GET /api/compliance/summary': forCompanyAdmins((asked) => ({ operatives: complianceOf(asked) })),
    'GET /api/notifications': forCompanyAdmins((asked) => ({
      notifications: openIncidents(asked).map(({ site_id, description, type, saved_at }) => ({
        level: 'Open incident',
        message: `${description || type} (${nameApart(asked, site_id)})`,
        timestamp: saved_at,
      })),
    })),
    'GET /api/audit/log': forCompanyAdmins((asked) => ({
      events: siteEvents(asked)
        .all()
        .map(({ created_at, summary, site_id }) => ({
          timestamp: created_at,
          action: summary,
          details: `Site ${site_id}`,
        }))
        .sort((one, other) => other.timestamp.localeCompare(one.timestamp)),
    })),
    'GET /api/ai/insights': forCompanyAdmins((asked) => ({
      anomalies: Object.entries(Object.groupBy(openIncidents(asked), ({ site_id }) => nameApart(asked, site_id)))
        .filter(([, open = []]) => open.length > 1)
        .map(([site, open = []]) => byStandIn(`${site} has ${open.length} open incidents`)),
      risk_predictions: complianceOf(asked)
        .filter(({ issues }) => issues.length > 1)
        .map(({ name, issues }) => byStandIn(`${name} has ${issues.length} things to put right`)),
    })),
    'GET /api/admin/ai-audits': forCompanyAdmins((asked) => ({
      audits: trainingRecords(asked)
        .all(({ doc_front_path }) => Boolean(doc_front_path))
        .map(({ doc_front_path, name, cscs_number, plant_expiry }) => ({
          file: doc_front_path,
          data: { name, has_number: Boolean(cscs_number), expiry: plant_expiry, checked_by: 'local stand-in' },
        })),
    })),
  },
  seed(demo) {
    // The fields that both demonstration reports share. Negative days lie in the past: `by(-9)` is
    // nine days ago.
    const by = (days: number) => ({
      reported_at: demo.inDays(days),
      reported_by: demo.person('site_manager').contact_name,
      photo: '',
    });
    environmentReports(demo).add({
      type: 'spill',
      description: 'Two litres of diesel at the bowser, soaked up.',
      ...by(-9),
    });
    qualityInspections(demo).add({ area: 'Concrete', notes: 'Cover to the rebar of core 2 is as drawn.', ...by(-4) });
  },
});
