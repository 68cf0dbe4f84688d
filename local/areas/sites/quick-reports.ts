import { area, type AskedByUser, type Demo, forStaff, refuse } from '../../area.ts';
import { kind } from '../../store.ts';
import { fileEntry, logEvent, register, siteEvents } from '../registers/records.ts';
import { sitesOf } from './records.ts';

/** Reports raised in two fields, and the site's activity log. */

export interface CommercialReport {
  site_id: string;
  type: 'early_warning' | 'technical_query';
  title: string;
  description: string;
  status: string;
  reported_at: string;
  reported_by: string;
}

const names = { early_warning: 'Early warning', technical_query: 'Technical query' };

export const commercialReports = kind<CommercialReport>('commercial_reports');

function report(asked: AskedByUser) {
  const { site_id, type, title, description, status = 'OPEN', reported_at, reported_by } = asked.body;
  if (!title || !description) throw refuse(400, 'A title and a description are required');
  const report = { site_id, type, title, description, status, reported_at, reported_by };
  if (!(type in names)) {
    // Whatever is not about money or drawings is an incident and belongs into their register.
    const { id } = fileEntry(asked, 'incidents', { ...report, occurred_at: reported_at });
    logEvent(asked, site_id, `${title} was reported`);
    return { ok: true, incident_id: id };
  }
  if (!sitesOf(asked).first({ site_id })) throw refuse(404, 'Site not found');
  const { id } = commercialReports(asked).add(report);
  logEvent(asked, site_id, `${names[type as CommercialReport['type']]} raised: ${title}`);
  return { ok: true, incident_id: id };
}

function recentReports(asked: AskedByUser) {
  const ofSite = { site_id: asked.query.get('site_id') ?? '' };
  const items = [
    ...register(asked, 'incidents').all(ofSite),
    ...commercialReports(asked)
      .all(ofSite)
      .map((report) => ({ ...report, saved_at: report.reported_at })),
  ].sort((one, other) => other.saved_at.localeCompare(one.saved_at));
  return { ok: true, items: items.slice(0, Number(asked.query.get('limit')) || 50) };
}

export default area({
  after: ['sites/sites'],
  routes: {
    'POST /api/incidents/report': forStaff(report),
    'GET /api/incidents/recent': forStaff(recentReports),
    'GET /api/audit/timeline': forStaff((asked) => ({
      ok: true,
      events: siteEvents(asked)
        .all({ site_id: asked.query.get('site_id') ?? '' })
        .sort((one, other) => other.created_at.localeCompare(one.created_at))
        .slice(0, Number(asked.query.get('limit')) || 100),
    })),
  },
  seed(demo: Demo) {
    const { site_id } = sitesOf(demo).all()[0]!;
    const reported_by = demo.person('qs').email;
    const raise = (type: CommercialReport['type'], title: string, description: string, days: number) => {
      const reported_at = demo.inDays(days);
      commercialReports(demo).add({ site_id, type, title, description, status: 'OPEN', reported_at, reported_by });
      logEvent(demo, site_id, `${names[type]} raised: ${title}`, reported_at);
    };
    raise('early_warning', 'Unmarked drain in the north trench', 'Diversion may take three days.', -2);
    raise(
      'technical_query',
      'Rebar spacing at core 2',
      'Drawing: S-204 / Rev B\n\nSpacing differs from the schedule.',
      -1,
    );
  },
});
