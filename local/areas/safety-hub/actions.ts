import { actionAddress, actionStatuses, riskRatings } from '../../../src/safety-hub/hazards/records.ts';
import { area, type AskedByUser, refuse } from '../../area.ts';
import type { Saved } from '../../store.ts';
import { authorOf, logEvent } from '../registers/records.ts';
import { ratingBadge } from './badges.ts';
import {
  actionKey,
  actionNamed,
  correctiveActions,
  hazardAttachments,
  hazardNamed,
  isOpen,
  raiseAction,
  type SavedAction,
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
  return (action: Saved<SavedAction>) => ({
    ...action,
    ...describe(action),
    id: actionKey(action),
    priority_badge: ratingBadge(action.priority),
  });
}

function listActions(asked: AskedByUser) {
  const fits = (name: string, value: unknown) => !asked.query.get(name) || asked.query.get(name) === value;
  const actions = mostUrgentFirst(correctiveActions(asked).all(askedFor(asked)), ({ priority }) => priority)
    .map(shown(asked))
    .filter((action) => fits('source_type', action.source_type) && fits('source_id', action.source_id))
    .filter((action) => fits('assigned_to', action.assigned_to_user_id) && fits('overdue', action.overdue && '1'));
  return { ok: true, actions };
}

function fieldsIn(asked: AskedByUser, held?: SavedAction) {
  const given = { ...held, ...asked.body };
  const status = oneOf(actionStatuses, given.status ?? 'open', 'status');
  if (status === 'closed' && held?.status !== 'closed') throw refuse(409, 'An action is closed with evidence only');
  return {
    ...assignmentIn(asked, held),
    action_text: required(given.action_text, 'The action text'),
    priority: oneOf(riskRatings, given.priority ?? 'Medium', 'priority'),
    status,
  };
}

/** A hazard lists the actions of its own site: one filed elsewhere would block its close unseen. */
function sourceIn(asked: AskedByUser, site_id: string) {
  if (!asked.body.source_type) return {};
  const source = {
    source_type: String(asked.body.source_type).toLowerCase(),
    source_id: String(asked.body.source_id ?? ''),
  };
  if (source.source_type === 'hazard' && hazardNamed(asked, source.source_id).site_id !== site_id) {
    throw refuse(400, `Hazard ${source.source_id} belongs to another site`);
  }
  return source;
}

function createAction(asked: AskedByUser) {
  // An action against a hazard that was reported without a site has none either.
  const hasNoSite = !asked.body.site_id && asked.body.source_type === 'hazard';
  const site_id = hasNoSite ? '' : siteNamed(asked, asked.body.site_id).site_id;
  const action = raiseAction(asked, { ...fieldsIn(asked), ...sourceIn(asked, site_id), site_id });
  tellOf(asked, action);
  return { ok: true, action: shown(asked)(action) };
}

const tellOf = (asked: AskedByUser, action: Saved<SavedAction>, held?: SavedAction) =>
  tellAssignee(asked, action.action_text, actionAddress(actionKey(action)), action, held);

function closeAction(asked: AskedByUser) {
  const action = actionNamed(asked, asked.params.id);
  const close_evidence_note = required(asked.body.evidence_note, 'An evidence note');
  if (!isOpen(action)) throw refuse(409, 'This action is closed already');
  const hasPhoto = hazardAttachments(asked).first({ record: actionKey(action) });
  if (!hasPhoto && !mayOverride(asked)) throw refuse(409, 'Upload at least 1 evidence photo first.');
  correctiveActions(asked).change(action.id, {
    status: 'closed',
    close_evidence_note,
    updated_at: new Date().toISOString(),
  });
  logEvent(
    asked,
    action.site_id,
    `Action ${actionKey(action)} closed ${hasPhoto ? '' : 'without a photo '}by ${authorOf(asked)}`,
  );
}

export default area({
  routes: {
    'GET /api/actions': forWorkforce(listActions),
    'POST /api/actions': forWorkforce(createAction),
    'GET /api/actions/:id': forWorkforce((asked) => {
      const action = shown(asked)(actionNamed(asked, asked.params.id));
      return { ok: true, action, attachments: hazardAttachments(asked).all({ record: action.id }) };
    }),
    'PATCH /api/actions/:id': forWorkforce((asked) => {
      const action = actionNamed(asked, asked.params.id);
      tellOf(asked, correctiveActions(asked).change(action.id, fieldsIn(asked, action))!, action);
    }),
    'POST /api/actions/:id/attachments': forWorkforce((asked) => {
      const action = actionNamed(asked, asked.params.id);
      return attachPhoto(asked, actionKey(action), action);
    }),
    'POST /api/actions/:id/close': forWorkforce(closeAction),
  },
});
