import { asText } from '../../../src/runtime/text.ts';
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
import {
  attachments,
  authorOf,
  entryAsked,
  fileEntry,
  fileEvidence,
  type Incident,
  logEvent,
  noteFrom,
  register,
} from './records.ts';

/** The incidents register: what happened on a site, who looks into it, and how it ended. */

/** People write the kind in their own words. */
const kinds: [RegExp, string][] = [
  [/near.?miss/i, 'NEAR_MISS'],
  [/accident|injury/i, 'ACCIDENT_INJURY'],
  [/dangerous/i, 'DANGEROUS_OCCURRENCE'],
  [/environment/i, 'ENVIRONMENTAL_INCIDENT'],
  [/damage/i, 'PROPERTY_DAMAGE'],
];
const kindOf = (type: string) => kinds.find(([words]) => words.test(type))?.[1] ?? type;

const filters: Record<string, (incident: Incident) => boolean> = {
  open: ({ status }) => status === 'OPEN',
  under_investigation: ({ status }) => status === 'UNDER_INVESTIGATION',
  closed: ({ status }) => status === 'CLOSED',
  near_misses: ({ type }) => kindOf(type) === 'NEAR_MISS',
  accidents: ({ type }) => kindOf(type) === 'ACCIDENT_INJURY',
  high_severity: ({ severity }) => /^high/i.test(severity ?? ''),
};

function list(asked: AskedByUser) {
  const { query } = asked;
  const matches = filters[query.get('filter') ?? 'all'] ?? (() => true);
  const items = register(asked, 'incidents')
    .all({ site_id: query.get('site_id') ?? '' })
    .filter(matches)
    .map((incident) => ({
      ...incident,
      notes_count: incident.notes?.length ?? 0,
      attachments_count: attachments(asked).all({ ref: incident.ref }).length,
    }));
  return { ok: true, items: items.reverse().slice(0, Number(query.get('limit')) || 200) };
}

const editable = [
  'reference',
  'occurred_at',
  'location',
  'work_area',
  'reported_by',
  'people_involved',
  'description',
  'severity',
  'investigation_required',
] as const;

function change(asked: AskedByUser, changes: Partial<Incident>, event: string) {
  const incident = entryAsked(asked, 'incidents');
  register(asked, 'incidents').change(incident.id, changes);
  logEvent(asked, incident.site_id, `${authorOf(asked)} ${event} ${incident.reference || `incident ${incident.id}`}`);
}

function sendIncident(asked: AskedByUser, people: SavedUser[], news: string, incident: Incident) {
  const { site_id, type, occurred_at, saved_at, location, description } = incident;
  const what = [type.replaceAll('_', ' ').toLowerCase(), momentInWords(occurred_at || saved_at), location, description];
  const text = `${authorOf(asked)} ${news} on ${nameApart(asked, site_id)}: ${what.filter(Boolean).join(', ')}`;
  sendNews(asked, people, text, registerAddress(siteNamed(asked, site_id), 'incidents'));
}

/** Those responsible for the site hear of it at once, before anybody is asked to look into it. */
function raise(asked: AskedByUser) {
  const { body } = asked;
  if (!body.type) throw refuse(400, 'An incident needs a type');
  const incident = fileEntry(asked, 'incidents', { ...body, type: kindOf(body.type), status: 'OPEN' });
  logEvent(asked, incident.site_id, `${authorOf(asked)} raised an incident: ${body.description || body.type}`);
  sendIncident(asked, othersResponsibleFor(asked, incident.site_id), 'has raised an incident', incident);
  return { ok: true, ref: incident.ref };
}

function assign(asked: AskedByUser) {
  const owner = asText(asked.body.owner);
  if (!owner) throw refuse(400, 'An investigation needs an owner');
  const person = colleagueNamed(asked, owner);
  const investigation_owner = person.contact_name || person.email;
  change(asked, { investigation_owner, status: 'UNDER_INVESTIGATION' }, `asked ${investigation_owner} to look into`);
  sendIncident(asked, [person], 'asks you to investigate an incident', entryAsked(asked, 'incidents'));
}

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/incidents/register': forStaff(list),
    'POST /api/incidents/register/create': forStaff(raise),
    'POST /api/incidents/register/update': forStaff((asked) => {
      const given = editable.filter((field) => asked.body[field] !== undefined);
      change(asked, Object.fromEntries(given.map((field) => [field, asked.body[field]])), 'corrected');
    }),
    'POST /api/incidents/register/assign': forStaff(assign),
    'POST /api/incidents/register/note': forStaff((asked) => {
      const { notes = [] } = entryAsked(asked, 'incidents');
      change(asked, { notes: [...notes, noteFrom(asked)] }, 'added a note to');
    }),
    'POST /api/incidents/register/status': forStaff((asked) => {
      const status = String(asked.body.status);
      if (!['OPEN', 'UNDER_INVESTIGATION', 'CLOSED'].includes(status)) throw refuse(400, 'This status cannot be set');
      change(asked, { status }, status === 'CLOSED' ? 'closed' : 'reopened');
    }),
    'POST /api/incidents/register/attach': forStaff(async (asked) => {
      await fileEvidence(asked, entryAsked(asked, 'incidents'), 'incident');
      change(asked, {}, 'put evidence with');
    }),
  },
  seed,
});

function seed(demo: Demo) {
  const { site_id } = sitesOf(demo).first({})!;
  const reported_by = demo.person('supervisor').contact_name;
  const add = (days: number, incident: Pick<Incident, 'type' | 'status'> & Partial<Incident>) => {
    const time = demo.inDays(days, -3);
    fileEntry(demo, 'incidents', { site_id, reported_by, occurred_at: time, saved_at: time, ...incident });
    logEvent(demo, site_id, `${reported_by} raised an incident: ${incident.description}`, time);
  };
  add(-31, {
    type: 'PROPERTY_DAMAGE',
    status: 'CLOSED',
    reference: 'INC-014',
    location: 'Gate 1',
    severity: 'Low',
    description: 'A delivery lorry bent the gate post',
  });
  add(-4, {
    type: 'ACCIDENT_INJURY',
    status: 'UNDER_INVESTIGATION',
    reference: 'INC-017',
    location: 'Level -1',
    work_area: 'Rebar fixing',
    severity: 'High',
    people_involved: 'Ben Ashworth',
    description: 'Hand caught between two bars',
    investigation_required: true,
    investigation_owner: demo.person('site_manager').contact_name,
    notes: [{ text: 'Gloves checked: worn through', by: reported_by, at: demo.inDays(-3) }],
  });
  add(-1, {
    type: 'NEAR_MISS',
    status: 'OPEN',
    location: 'Gate 2',
    severity: 'Medium',
    description: 'A reversing excavator came close to the footpath',
    investigation_required: true,
  });
}
