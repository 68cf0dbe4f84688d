import { dayFromToday } from '../../ui/dates.ts';
import { newId } from '../../ui/new-id.ts';
import { allChecks } from './template.ts';

export interface SqeAuditAction {
  /** The question of the check that raised it. */
  title: string;
  owner: string;
  due: string;
  status: string;
  severity: string;
}

export interface SqeAudit {
  id: string;
  site: string;
  type: string;
  lead: string;
  date: string;
  notes: string;
  /** References into the picture store, or data URLs. */
  photos: string[];
  /** Only the outcomes that were changed; the others count as passed. */
  checks: Record<string, string>;
  actions: SqeAuditAction[];
  status: 'draft' | 'published';
  createdAt: string;
}

export const newAudit = (site: string): SqeAudit => ({
  id: `A${newId()}`,
  site,
  type: 'combined',
  lead: '',
  date: dayFromToday(),
  notes: '',
  photos: [],
  checks: {},
  actions: [],
  status: 'draft',
  createdAt: new Date().toISOString(),
});

const owners: Record<string, string> = { s: 'Site Manager', q: 'QA Engineer', e: 'Environmental Lead' };
const defaultOwnerFor = (checkId: string) => owners[checkId.charAt(0)] ?? 'Supervisor';
const daysToAct: Record<string, number> = { obs: 5, ncr: 2 };

const actionsRaisedBy = (checks: SqeAudit['checks']) =>
  allChecks.flatMap(({ id, question }): SqeAuditAction[] => {
    const severity = checks[id] ?? 'pass';
    if (!daysToAct[severity]) return [];
    return [
      { title: question, owner: defaultOwnerFor(id), due: dayFromToday(daysToAct[severity]), status: 'open', severity },
    ];
  });

/** What was edited stays, and so does an action whose check has passed after all. */
function mergeKeepManual(current: readonly SqeAuditAction[], raised: readonly SqeAuditAction[]) {
  const byTitle = new Map(current.map((action) => [action.title, action]));
  for (const action of raised) {
    const { owner, due, status } = byTitle.get(action.title) ?? action;
    byTitle.set(action.title, { ...action, owner: owner || action.owner, due: due || action.due, status });
  }
  return [...byTitle.values()];
}

export const rebuiltActions = ({ actions, checks }: SqeAudit) => mergeKeepManual(actions, actionsRaisedBy(checks));

const keywordRules = [
  ['s2', 'ncr', /excavat|edge|barrier/i],
  ['s1', 'obs', /ppe|eye/i],
  ['e2', 'obs', /waste|skip/i],
  ['q3', 'obs', /drawing|spec/i],
] as const;

export const outcomesSuggestedBy = (notes: string): SqeAudit['checks'] =>
  Object.fromEntries(
    keywordRules.filter(([, , words]) => words.test(notes)).map(([check, outcome]) => [check, outcome]),
  );

export const isOpen = ({ status }: SqeAuditAction) => status === 'open';
export const isNcr = ({ severity }: SqeAuditAction) => severity === 'ncr';
const isOverdue = (action: SqeAuditAction) => isOpen(action) && Boolean(action.due) && action.due < dayFromToday();

export function statusOfAudit({ actions }: SqeAudit) {
  if (actions.some(isOverdue)) return 'overdue';
  return actions.some(isOpen) ? 'open' : 'closed';
}

export function figuresOf(audits: readonly SqeAudit[]) {
  const actions = audits.flatMap((audit) => audit.actions);
  const scored = (outcome: string) =>
    audits.flatMap(({ checks }) => Object.values(checks)).filter((given) => given === outcome).length;
  return {
    open: actions.filter(isOpen).length,
    overdue: actions.filter(isOverdue).length,
    pass: scored('pass'),
    ncr: actions.filter(isNcr).length + scored('ncr'),
  };
}

export function auditsMatching(
  audits: readonly SqeAudit[],
  filters: Record<'search' | 'site' | 'type' | 'status', string>,
) {
  const words = filters.search.trim().toLowerCase();
  const fits = (wanted: string, value: string) => wanted === 'all' || wanted === value;
  const textsOf = ({ site, lead, actions }: SqeAudit) => [
    site,
    lead,
    ...actions.flatMap(({ owner, title }) => [owner, title]),
  ];
  return audits
    .filter((audit) =>
      textsOf(audit).some((text) =>
        String(text ?? '')
          .toLowerCase()
          .includes(words),
      ),
    )
    .filter(
      (audit) =>
        fits(filters.site, audit.site) && fits(filters.type, audit.type) && fits(filters.status, statusOfAudit(audit)),
    )
    .sort((one, other) => other.createdAt.localeCompare(one.createdAt));
}
