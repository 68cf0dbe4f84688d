import { area, type AskedByUser, type Demo, forStaff, refuse } from '../../area.ts';
import type { SavedUser } from '../../people.ts';
import { nameApart, siteNamed, sitesOf } from '../sites/records.ts';
import {
  colleagueNamed,
  momentInWords,
  othersResponsibleFor,
  registerAddress,
  sendNews,
} from '../sites/responsible.ts';
import { authorOf, entryAsked, fileEntry, logEvent, noteFrom, register, type SafetyAlert } from './records.ts';

/** The safety alerts register. */

const isOpen = ({ status }: SafetyAlert) => status !== 'CLOSED';

const filters: Record<string, (alert: SafetyAlert) => boolean> = {
  active: isOpen,
  acknowledged: ({ acknowledged_at }) => Boolean(acknowledged_at),
  closed: (alert) => !isOpen(alert),
  high_severity: ({ severity }) => /^high/i.test(severity ?? ''),
};

function list(asked: AskedByUser) {
  const { query } = asked;
  const matches = filters[query.get('filter') ?? 'all'] ?? (() => true);
  const alerts = register(asked, 'alerts').all({ site_id: query.get('site_id') ?? '' });
  const open = alerts.filter(isOpen);
  const items = alerts.filter(matches).map((alert) => ({
    ...alert,
    assigned_count: alert.assigned_operatives?.length ?? 0,
    notes_count: alert.notes?.length ?? 0,
  }));
  return {
    ok: true,
    items: items.reverse().slice(0, Number(query.get('limit')) || 200),
    counters: {
      open_safety_alerts: open.length,
      unacknowledged_alerts: open.filter(({ acknowledged_at }) => !acknowledged_at).length,
    },
  };
}

/** People write the kind in their own words: "Site warning" is kept as SITE_WARNING. */
const kindOf = (type: unknown) =>
  String(type ?? '')
    .trim()
    .toUpperCase()
    .replace(/\W+/g, '_') || null;

const editable = ['type', 'title', 'reference', 'date_issued', 'issued_by', 'severity', 'affected_area'] as const;

function change(asked: AskedByUser, changes: Partial<SafetyAlert>, event: string) {
  const alert = entryAsked(asked, 'alerts');
  register(asked, 'alerts').change(alert.id, changes);
  logEvent(asked, alert.site_id, `${authorOf(asked)} ${event}: ${alert.title}`);
}

function sendAlert(asked: AskedByUser, people: SavedUser[], news: string, alert: SafetyAlert) {
  const { site_id, title, severity, affected_area, date_issued, saved_at } = alert;
  const facts = [title, severity && `severity ${severity}`, affected_area, momentInWords(date_issued || saved_at)];
  const text = `${authorOf(asked)} ${news} for ${nameApart(asked, site_id)}: ${facts.filter(Boolean).join(', ')}`;
  sendNews(asked, people, text, registerAddress(siteNamed(asked, site_id), 'alerts'));
}

/** Those responsible for the site hear of it at once, before anybody is chosen. */
function issue(asked: AskedByUser) {
  if (!asked.body.title) throw refuse(400, 'An alert needs a title');
  const alert = fileEntry(asked, 'alerts', { ...asked.body, type: kindOf(asked.body.type), status: 'ACTIVE' });
  logEvent(asked, alert.site_id, `${authorOf(asked)} issued an alert: ${alert.title}`);
  sendAlert(asked, othersResponsibleFor(asked, alert.site_id), 'has issued a safety alert', alert);
  return { ok: true, ref: alert.ref };
}

function assign(asked: AskedByUser) {
  const alert = entryAsked(asked, 'alerts');
  const { assigned_operatives = [] } = alert;
  const names = String(asked.body.operatives ?? '')
    .split(',')
    .map((name) => name.trim());
  const people = names.filter(Boolean).map((name) => colleagueNamed(asked, name));
  const nameOf = ({ contact_name, email }: SavedUser) => contact_name || email;
  const added = people.filter((person) => !assigned_operatives.includes(nameOf(person)));
  const changes = { assigned_operatives: [...new Set([...assigned_operatives, ...added.map(nameOf)])] };
  change(asked, changes, `gave an alert to ${added.map(nameOf).join(', ') || 'nobody else'}`);
  sendAlert(asked, added, 'has given you a safety alert', alert);
}

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/alerts/register': forStaff(list),
    'POST /api/alerts/register/create': forStaff(issue),
    'POST /api/alerts/register/update': forStaff((asked) => {
      const given = editable.filter((field) => asked.body[field] !== undefined);
      const changes = Object.fromEntries(given.map((field) => [field, asked.body[field]]));
      change(asked, { ...changes, type: kindOf(asked.body.type) }, 'corrected an alert');
    }),
    'POST /api/alerts/register/assign': forStaff(assign),
    'POST /api/alerts/register/acknowledge': forStaff((asked) =>
      change(
        asked,
        { acknowledged_by: authorOf(asked), acknowledged_at: new Date().toISOString() },
        'acknowledged an alert',
      ),
    ),
    'POST /api/alerts/register/note': forStaff((asked) => {
      const { notes = [] } = entryAsked(asked, 'alerts');
      change(asked, { notes: [...notes, noteFrom(asked)] }, 'added a note to an alert');
    }),
    'POST /api/alerts/register/status': forStaff((asked) => {
      if (asked.body.status !== 'CLOSED') throw refuse(400, 'This status cannot be set');
      change(asked, { status: 'CLOSED' }, 'closed an alert');
    }),
  },
  seed(demo: Demo) {
    const { site_id } = sitesOf(demo).first({})!;
    const issued_by = demo.person('site_manager').contact_name;
    const add = (days: number, alert: Pick<SafetyAlert, 'type' | 'title'> & Partial<SafetyAlert>) => {
      const time = demo.inDays(days, -1);
      fileEntry(demo, 'alerts', { site_id, issued_by, date_issued: time, saved_at: time, status: 'ACTIVE', ...alert });
    };
    add(-20, { type: 'COMPLIANCE_NOTICE', title: 'Scaffold tags missing', severity: 'High', status: 'CLOSED' });
    add(-3, {
      type: 'TEMPORARY_RESTRICTION',
      title: 'East stair closed',
      severity: 'Medium',
      affected_area: 'East core',
      acknowledged_by: issued_by,
      acknowledged_at: demo.inDays(-2),
    });
    add(-1, {
      type: 'SITE_WARNING',
      title: 'High winds: no crane lifts',
      severity: 'High',
      affected_area: 'Whole site',
    });
  },
});
