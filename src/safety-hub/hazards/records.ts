export const statusLabels = { open: 'Open', in_progress: 'In Progress', closed: 'Closed' } as const;
export type ActionStatus = keyof typeof statusLabels;
export const actionStatuses = Object.keys(statusLabels) as ActionStatus[];

export const riskRatings = ['High', 'Medium', 'Low'] as const;
export type RiskRating = (typeof riskRatings)[number];

/** Made by the backend; the screens never work one out. */
export interface StatusBadge {
  label?: string;
  tone?: string;
}

export interface TrackedRecord {
  id: string;
  site_id?: string;
  status?: string;
  assigned_to_user_id?: string | null;
  assigned_to_display_name?: string;
  due_date?: string | null;
  status_badge?: StatusBadge;
  due_badge?: StatusBadge;
}

export interface Hazard extends TrackedRecord {
  title?: string;
  description?: string;
  category?: string;
  risk_rating?: string;
  controls?: string;
  created_by_display_name?: string;
  updated_at?: string;
  risk_badge?: StatusBadge;
}

export interface CorrectiveAction extends TrackedRecord {
  action_text?: string;
  priority?: string;
  source_type?: string;
  source_id?: string;
  close_evidence_note?: string;
  overdue?: boolean;
  priority_badge?: StatusBadge;
}

export interface SiteAssignee {
  uid?: string;
  display_name?: string;
  email?: string;
}

export interface RecordAttachment {
  original_filename?: string;
  stored_filename?: string;
  created_at?: string;
  note?: string;
}

const lower = (text?: string) => String(text ?? '').toLowerCase();

export const toneClass = (badge?: StatusBadge) =>
  (['bad', 'warn', 'good', 'blue'] as const).find((tone) => tone === lower(badge?.tone)) ?? '';

export const mayForceClose = (role: string) => ['admin', 'director'].includes(lower(role));

const isOpen = ({ status }: TrackedRecord) => lower(status) !== 'closed';

export const needsAction = (hazard: Hazard) =>
  isOpen(hazard) && (lower(hazard.risk_badge?.label) === 'high' || toneClass(hazard.due_badge) === 'bad');

export const sourceHazardOf = ({ source_type, source_id }: CorrectiveAction) =>
  lower(source_type) === 'hazard' ? source_id : undefined;

export const sourceOf = ({ source_type, source_id }: CorrectiveAction) =>
  source_type && source_id ? `${source_type}:${source_id}` : '';

/** How many open actions each hazard has, by the hazard's id. */
export function countOpenActions(actions: readonly CorrectiveAction[]) {
  const counts = new Map<string, number>();
  for (const hazard of actions.filter(isOpen).map(sourceHazardOf)) {
    if (hazard) counts.set(hazard, (counts.get(hazard) ?? 0) + 1);
  }
  return counts;
}

/** The search runs over all that a record holds, badges and ids included. */
export function searched<Listed>(records: Listed[], search: string) {
  const words = lower(search.trim());
  return words ? records.filter((record) => lower(JSON.stringify(record)).includes(words)) : records;
}

export const priorityOf = ({ priority_badge, priority }: CorrectiveAction) =>
  priority_badge?.label || priority || 'Medium';

export const assigneeChoices = (people: readonly SiteAssignee[]) =>
  people.flatMap(({ uid, display_name, email }) => (uid ? [{ value: uid, label: display_name || email || uid }] : []));

export const plainTime = (time?: string) => (time ?? '').replace('T', ' ').replace('Z', '');

const trackedFields = ({ status, assigned_to_user_id, due_date }: TrackedRecord) => ({
  status: lower(status) || 'open',
  assigned_to_user_id: assigned_to_user_id ?? '',
  due_date: due_date ?? '',
});

export const hazardFields = (hazard: Hazard) => ({
  title: hazard.title ?? '',
  description: hazard.description ?? '',
  category: hazard.category ?? '',
  risk_rating: riskRatings.find((rating) => rating === hazard.risk_badge?.label) ?? hazard.risk_rating ?? '',
  controls: hazard.controls ?? '',
  ...trackedFields(hazard),
});

export const actionFields = (action: CorrectiveAction) => ({
  action_text: action.action_text ?? '',
  priority: priorityOf(action),
  evidence_note: action.close_evidence_note ?? '',
  ...trackedFields(action),
});

export const actionsAddress = (from_hazard: string, site_id = '') =>
  `/safety-hub/corrective-actions?${new URLSearchParams({ from_hazard, site_id })}`;

export const hazardAddress = (open_hazard: string) =>
  `/safety-hub/hazard-register?${new URLSearchParams({ open_hazard })}`;

export const actionAddress = (open_action: string) =>
  `/safety-hub/corrective-actions?${new URLSearchParams({ open_action })}`;
