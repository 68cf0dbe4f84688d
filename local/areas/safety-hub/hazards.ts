import { actionStatuses, hazardAddress, riskRatings } from '../../../src/safety-hub/hazards/records.ts';
import { area, type AskedByUser, type Demo, refuse } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { users } from '../../people.ts';
import type { Saved } from '../../store.ts';
import { authorOf, logEvent } from '../registers/records.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { ratingBadge } from './badges.ts';
import {
  hazardAttachments,
  hazardKey,
  hazardNamed,
  hazards,
  isOpen,
  openActionsOf,
  raiseAction,
  raiseHazard,
  type SavedHazard,
  siteNamed,
} from './records.ts';
import {
  askedFor,
  assignmentIn,
  attachPhoto,
  describer,
  forWorkforce,
  mayOverride,
  mostUrgentFirst,
  oneOf,
  required,
  tellAssignee,
} from './tracked.ts';

function shown(asked: AskedByUser) {
  const describe = describer(asked);
  return (hazard: Saved<SavedHazard>) => ({
    ...hazard,
    ...describe(hazard),
    id: hazardKey(hazard),
    risk_badge: ratingBadge(hazard.risk_rating),
  });
}

function listHazards(asked: AskedByUser) {
  const risk = asked.query.get('risk');
  const words = asked.query.get('q')?.toLowerCase() ?? '';
  const all = hazards(asked)
    .all(askedFor(asked))
    .filter(({ risk_rating }) => !risk || risk_rating === risk);
  const listed = mostUrgentFirst(all, ({ risk_rating }) => risk_rating)
    .map(shown(asked))
    .filter(({ id, site_id, title, description, category, controls, assigned_to_display_name }) =>
      [id, site_id, title, description, category, controls, assigned_to_display_name]
        .join('\n')
        .toLowerCase()
        .includes(words),
    );
  return { ok: true, hazards: listed };
}

function fieldsIn(asked: AskedByUser, held?: SavedHazard) {
  const given = { ...held, ...asked.body };
  return {
    ...assignmentIn(asked, held),
    title: required(given.title, 'A title'),
    description: String(given.description ?? ''),
    category: String(given.category ?? ''),
    controls: String(given.controls ?? ''),
    risk_rating: oneOf([...riskRatings, ''], given.risk_rating ?? '', 'risk rating'),
    status: oneOf(actionStatuses, given.status ?? 'open', 'status'),
  };
}

function changeHazard(asked: AskedByUser) {
  const hazard = hazardNamed(asked, asked.params.id);
  const changes = fieldsIn(asked, hazard);
  const isForced = asked.body.override === true;
  if (isForced && !mayOverride(asked)) throw refuse(403, 'Only an admin or a director may force a close');

  if (isOpen(hazard) && changes.status === 'closed') {
    const open_actions_count = openActionsOf(asked, hazard).length;
    if (open_actions_count > 0 && !isForced) throw refuse(409, 'hazard_close_blocked', { open_actions_count });
    const how = open_actions_count > 0 ? `force-closed over ${open_actions_count} open action(s)` : 'closed';
    logEvent(asked, hazard.site_id, `Hazard ${hazardKey(hazard)} ${how} by ${authorOf(asked)}`);
  }
  tellOf(asked, hazards(asked).change(hazard.id, changes)!, hazard);
}

const tellOf = (asked: AskedByUser, hazard: Saved<SavedHazard>, held?: SavedHazard) =>
  tellAssignee(asked, `See to the hazard "${hazard.title}".`, hazardAddress(hazardKey(hazard)), hazard, held);

const answerableEverywhere = ['site_manager', 'supervisor', 'site_supervisor', 'contracts_manager'];

/** The site's own people, and those who manage sites. */
function assignees(asked: AskedByUser) {
  const site = asked.query.get('site_id');
  const onSite = site ? members(asked).all({ site_pk: siteNamed(asked, site).id }) : [];
  return users(asked.store, asked.company)
    .all(
      ({ role, email }) => answerableEverywhere.includes(role) || onSite.some(({ user_email }) => user_email === email),
    )
    .map(({ uid, contact_name, email }) => ({ uid, display_name: contact_name, email }));
}

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/hazards': forWorkforce(listHazards),
    'POST /api/hazards': forWorkforce((asked) => {
      const { site_id } = siteNamed(asked, asked.body.site_id);
      const hazard = raiseHazard(asked, { ...fieldsIn(asked), site_id, created_by_display_name: authorOf(asked) });
      tellOf(asked, hazard);
      return { ok: true, hazard: shown(asked)(hazard) };
    }),
    'GET /api/hazards/:id': forWorkforce((asked) => {
      const hazard = shown(asked)(hazardNamed(asked, asked.params.id));
      return { ok: true, hazard, attachments: hazardAttachments(asked).all({ record: hazard.id }) };
    }),
    'PATCH /api/hazards/:id': forWorkforce(changeHazard),
    'POST /api/hazards/:id/attachments': forWorkforce((asked) => {
      const hazard = hazardNamed(asked, asked.params.id);
      return attachPhoto(asked, hazardKey(hazard), hazard);
    }),
    'GET /api/site-assignments/users': forWorkforce((asked) => ({ ok: true, users: assignees(asked) })),
  },
  seed,
});

function seed(demo: Demo) {
  const [basement, drainage] = sitesOf(demo)
    .all()
    .map(({ site_id }) => site_id) as [string, string];
  const given = (role: 'supervisor' | 'site_manager', days: number) => ({
    assigned_to_user_id: demo.person(role).uid,
    due_date: localDayOf(demo.inDays(days)),
  });
  const raise = (daysAgo: number, hazard: Parameters<typeof raiseHazard>[1]) =>
    raiseHazard(demo, { created_by_display_name: 'Sheila Grant', updated_at: demo.inDays(-daysAgo), ...hazard });
  const against = (hazard: Saved<SavedHazard>, action: Omit<Parameters<typeof raiseAction>[1], 'site_id'>) =>
    raiseAction(demo, {
      site_id: hazard.site_id,
      source_type: 'hazard',
      source_id: hazardKey(hazard),
      updated_at: hazard.updated_at,
      ...action,
    });

  const edge = raise(3, {
    site_id: basement,
    title: 'Open edge at the lift pit',
    description: 'The guard rail on the east side was taken down for a delivery and not put back. The drop is 2.4 m.',
    category: 'Working at height',
    risk_rating: 'High',
    controls: 'Area barriered off\nNo access without the supervisor',
    ...given('supervisor', -1),
  });
  against(edge, { action_text: 'Refit the guard rail and toe board', priority: 'High', ...given('supervisor', -1) });
  against(edge, {
    action_text: 'Brief the gang on removing edge protection',
    status: 'in_progress',
    ...given('site_manager', 2),
  });

  const cable = raise(2, {
    site_id: drainage,
    title: 'Uncharted cable in trench 4',
    category: 'Buried services',
    risk_rating: 'High',
    status: 'in_progress',
    ...given('site_manager', 1),
  });
  against(cable, {
    action_text: 'Have the cable traced and marked before digging resumes',
    priority: 'High',
    ...given('site_manager', 1),
  });

  raise(1, {
    site_id: basement,
    title: 'Dust from cutting kerbs',
    category: 'Health',
    risk_rating: 'Medium',
    ...given('supervisor', 6),
  });

  const hoses = raise(9, {
    site_id: drainage,
    title: 'Pump hoses across the walkway',
    category: 'Slips and trips',
    risk_rating: 'Low',
    status: 'closed',
  });
  against(hoses, {
    action_text: 'Lay hose ramps',
    priority: 'Low',
    status: 'closed',
    close_evidence_note: 'Ramps laid and walked with the supervisor.',
  });
}
