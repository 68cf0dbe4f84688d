import { hasPermission } from '../../../src/runtime/permissions.ts';
import type { DashboardAlert, DashboardDocument } from '../../../src/safety-hub/dashboard/records.ts';
import { signableDocuments } from '../../../src/signatures/records.ts';
import { area, type AskedByUser, forOffice, forUsers, refuse } from '../../area.ts';
import { localToday, oneDay } from '../../days.ts';
import { makePdf } from '../../pdf.ts';
import { users } from '../../people.ts';
import type { Reach } from '../../store.ts';
import { letterheadOf } from '../company/records.ts';
import { folderOfType } from '../drive/folders.ts';
import { driveFiles, fileDocument, isWithin } from '../drive/records.ts';
import {
  askToSign,
  authorOf,
  certificateGaps,
  documentsOf,
  expiresSoon,
  isInForce,
  logEvent,
  nameOf,
  openDefects,
  plantCalled,
  openIncidents,
  register,
  signableTypes,
  signaturesOf,
  siteEvents,
} from '../registers/records.ts';
import { type SavedSite, sitesOf } from '../sites/records.ts';
import { isOverdue } from './badges.ts';
import {
  actionKey,
  correctiveActions,
  documentBlocks,
  hazardKey,
  hazards,
  isOpen,
  siteDocuments,
  siteNamed,
  temporaryWorks,
} from './records.ts';

/** The safety dashboard and its three jobs, worked out by rules from the registers. */

const standIn = 'Worked out by the local stand-in from your records, not by an AI service.';
const year = 365 * oneDay;

const signablesOf = (reach: Reach, { site_id }: SavedSite) =>
  signableTypes.flatMap((type) =>
    documentsOf(reach, type)
      .all({ site_id })
      .filter(isInForce)
      .map((document) => ({
        type,
        document,
        unsigned: signaturesOf(reach, type, document).filter(({ status }) => status === 'PENDING'),
      })),
  );

function papersOf(reach: Reach, site: SavedSite): DashboardDocument[] {
  const { site_id, site_name } = site;
  const signable = signablesOf(reach, site).map(({ type, document, unsigned }) => ({
    id: document.ref,
    type: signableDocuments[type],
    title: nameOf(type, document),
    status: document.status.toLowerCase(),
    version: document.version,
    pending_signatures: unsigned.length,
    review_due: expiresSoon(document) || Date.parse(document.date_issued) < Date.now() - year,
  }));
  const written = siteDocuments(reach)
    .all(({ id, site_id: code }) => code === site_id && Boolean(documentBlocks(reach).first({ version_id: id })))
    .map(({ id, doc_type, title }) => ({
      id: `${doc_type}-${id}`,
      type: doc_type === 'CPP' ? 'CPP' : 'Manual Handling',
      title,
    }));
  const register = temporaryWorks(reach).first({ site_id })
    ? [{ id: `TW-${site_id}`, type: 'Temporary Works', title: 'TW Register', status: 'live' }]
    : [];
  return [...signable, ...written, ...register].map((document) => ({ ...document, site_name }));
}

/** What nobody has judged may be the worst of all. */
const severityOf = (judged?: string | null) => /^(low|medium)/i.exec(judged ?? '')?.[0] ?? 'high';

const incidentsOn = (reach: Reach, site_id: string): DashboardAlert[] =>
  openIncidents(reach, { site_id }).map(({ ref, severity, type, description }) => ({
    id: ref,
    type: 'Incident',
    severity: severityOf(severity),
    title: 'Incident open',
    detail: description || type.replaceAll('_', ' ').toLowerCase(),
  }));

const plantFaultsOn = (reach: Reach, site_id: string): DashboardAlert[] =>
  register(reach, 'plant')
    .all({ site_id })
    .flatMap((item) => {
      const about = { id: item.ref, type: 'Plant' };
      const defects = openDefects(item).map(({ description }) => ({
        ...about,
        severity: 'high',
        title: 'Plant defect open',
        detail: `${plantCalled(item)}: ${description}`,
      }));
      const certificates = certificateGaps(item).map(({ detail, isExpired }) => ({
        ...about,
        severity: isExpired ? 'high' : 'medium',
        title: isExpired ? 'Plant certificate expired' : 'Plant certificate needs attention',
        detail: `${plantCalled(item)}: ${detail}`,
      }));
      return [...defects, ...certificates];
    });

const dangersOn = (reach: Reach, site_id: string): DashboardAlert[] =>
  hazards(reach)
    .all((hazard) => hazard.site_id === site_id && isOpen(hazard) && severityOf(hazard.risk_rating) === 'high')
    .map((hazard) => ({
      id: hazardKey(hazard),
      type: 'Hazard',
      severity: 'high',
      title: hazard.risk_rating ? 'High-risk hazard open' : 'Hazard open, and not rated yet',
      detail: hazard.title,
      due_date: hazard.due_date,
    }));

/** An operative's report that names no site concerns one all the same. */
const dangersWithoutSite = (reach: Reach) =>
  dangersOn(reach, '').map((alert) => ({ ...alert, site_name: 'No site named' }));

function gapsOf(reach: Reach, { site_id, site_name }: SavedSite): DashboardAlert[] {
  const day = localToday();
  const late = correctiveActions(reach)
    .all((action) => action.site_id === site_id && isOverdue(action, day))
    .map((action) => ({
      id: actionKey(action),
      type: 'Action',
      severity: action.priority,
      title: 'Corrective action overdue',
      detail: action.action_text,
      due_date: action.due_date,
    }));
  const unchecked = temporaryWorks(reach)
    .all((item) => item.site_id === site_id && item.status !== 'closed' && !item.checker.trim())
    .map(({ tw_ref, title, status }) => ({
      id: tw_ref,
      type: 'Temporary Works',
      severity: status === 'installed' ? 'high' : 'medium',
      title: 'No design checker named',
      detail: `${tw_ref} ${title}`,
    }));
  const talks = driveFiles(reach).all(
    ({ site, folder }) => site === site_id && isWithin(folder, folderOfType('toolbox')),
  );
  const unbriefed =
    documentsOf(reach, 'TOOLBOX').first({ site_id }) || talks.length > 0
      ? []
      : [
          {
            id: `ISO-${site_id}`,
            type: 'ISO',
            severity: 'low',
            title: 'ISO evidence gap',
            detail: 'No toolbox talk is on file',
          },
        ];
  const dangers = [...dangersOn(reach, site_id), ...incidentsOn(reach, site_id), ...plantFaultsOn(reach, site_id)];
  return [...dangers, ...late, ...unchecked, ...unbriefed].map((alert) => ({ ...alert, site_name }));
}

function summaryOf(documents: DashboardDocument[], alerts: DashboardAlert[]) {
  const unsigned = documents.filter(({ pending_signatures }) => pending_signatures).length;
  const due = documents.filter(({ review_due }) => review_due).length;
  return `• ${unsigned} document(s) missing signatures\n• ${due} review(s) due\n• ${alerts.length} alert(s) and gap(s)\n\n${standIn}`;
}

function dashboard(asked: AskedByUser) {
  if (!hasPermission('safety_hub.view', asked.user.permissions ?? [])) throw refuse(403, 'Access denied');
  const chosen = asked.query.get('site_id') ? siteNamed(asked, asked.query.get('site_id')) : undefined;
  const sites = chosen ? [chosen] : sitesOf(asked).all(({ archived }) => !archived);
  const names = new Map(sites.map(({ site_id, site_name }) => [site_id, site_name]));
  const documents = sites.flatMap((site) => papersOf(asked, site));
  const alerts = [...(chosen ? [] : dangersWithoutSite(asked)), ...sites.flatMap((site) => gapsOf(asked, site))];
  const feed = siteEvents(asked)
    .all(({ site_id }) => !chosen || site_id === chosen.site_id)
    .sort((one, other) => other.created_at.localeCompare(one.created_at))
    .slice(0, 10)
    .map(({ summary, site_id, created_at }) => ({ title: summary, detail: names.get(site_id), at: created_at }));
  return {
    ai_headline: chosen?.site_name ?? 'All Sites overview',
    ai_summary: summaryOf(documents, alerts),
    documents,
    alerts,
    feed,
  };
}

function scanSite(asked: AskedByUser) {
  const site = siteNamed(asked, asked.body.site_id);
  const result = `${gapsOf(asked, site).length} alert(s) and gap(s) found`;
  logEvent(asked, site.site_id, `Safety scan by ${authorOf(asked)}: ${result}`);
  return { ok: true, message: `Scan complete: ${result}. ${standIn}` };
}

function chaseSignatures(asked: AskedByUser) {
  const site = siteNamed(asked, asked.body.site_id);
  const owed = signablesOf(asked, site).flatMap(({ type, document, unsigned }) =>
    unsigned.map(({ operative_id }) => ({ operative_id, type, document })),
  );
  const people = users(asked.store, asked.company).all(({ id }) =>
    owed.some(({ operative_id }) => operative_id === id),
  );
  if (people.length === 0) return { ok: true, message: 'Nobody has a signature outstanding on this site.' };
  for (const person of people) {
    const wanted = owed.filter(({ operative_id }) => operative_id === person.id);
    askToSign(asked, person, wanted);
  }
  const message = `Reminders sent to ${people.length} operative(s).`;
  logEvent(asked, site.site_id, message);
  return { ok: true, message };
}

function buildEvidencePack(asked: AskedByUser) {
  const site = siteNamed(asked, asked.body.site_id);
  const documents = papersOf(asked, site).map(({ title = '', type = '', status = 'draft', pending_signatures = 0 }) => [
    title,
    type,
    status,
    String(pending_signatures),
  ]);
  const logged = hazards(asked)
    .all({ site_id: site.site_id })
    .map(({ title, risk_rating, status, controls }) => [title, risk_rating, status, controls]);
  const gaps = gapsOf(asked, site).map(({ title = '', detail = '' }) => [title, detail]);
  const pack = makePdf({
    letterhead: letterheadOf(asked),
    title: 'Evidence pack',
    subtitle: `${site.site_name} (${site.site_id}), ${localToday()}`,
    sections: [
      { heading: 'Documents', table: [['Document', 'Type', 'Status', 'Signatures pending'], ...documents] },
      { heading: 'Hazards', table: [['Hazard', 'Risk', 'Status', 'Controls'], ...logged] },
      { heading: 'Alerts and gaps', table: [['Alert', 'Detail'], ...gaps] },
    ],
  });
  const path = fileDocument(asked, {
    site: site.site_id,
    docType: 'report',
    name: `Evidence pack ${localToday()}.pdf`,
    content: pack,
  });
  logEvent(asked, site.site_id, `Evidence pack built by ${authorOf(asked)}`);
  return { ok: true, message: `Evidence pack saved to Kestrelbox: ${path}` };
}

export default area({
  routes: {
    'GET /api/safety/dashboard': forUsers(dashboard),
    'POST /api/safety/ai-scan': forOffice(scanSite),
    'POST /api/safety/chase-signatures': forOffice(chaseSignatures),
    'POST /api/safety/evidence-pack': forOffice(buildEvidencePack),
  },
});
