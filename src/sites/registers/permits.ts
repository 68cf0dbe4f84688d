import { badge } from '../../ui/badge.ts';
import { fmtIso, isDayOnly, laterBy, readDate, todayLocalISODate } from '../../ui/dates.ts';
import { type Change, ownName } from './changes.ts';
import type { Register } from './definition.ts';
import {
  assignPrompt,
  openSignPage,
  safetyFolder,
  setStatus,
  type SignableItem,
  signatureColumns,
  viewSignatures,
} from './documents.ts';
import { statusText } from './entries.ts';
import { usualAnswers } from './prompts.ts';
import { mountRegister } from './register.ts';

interface Permit extends SignableItem {
  type?: string;
  permit_type?: string;
  reference?: string;
  number?: string;
  location?: string;
  contractor?: string;
  issued_at?: string;
  valid_to?: string;
}

const missingRef = 'Missing permit ref';

const endOf = (day: string, time: string) => readDate(`${day}T${time}`);

const permitIssuePrompt: Change<undefined> = {
  label: 'Issue permit',
  path: 'create',
  prompts: () => [
    {
      name: 'type',
      label: 'Permit type (Dig / Hot Works / Confined Space / Lifting / Temporary Works):',
      value: 'Hot Works',
      help: usualAnswers('Dig', 'Hot Works', 'Confined Space', 'Lifting', 'Temporary Works'),
      required: 'Type is required',
    },
    { name: 'reference', label: 'Permit reference/number (optional):' },
    { name: 'location', label: 'Location (optional):' },
    {
      name: 'valid_to',
      label: 'Valid to (YYYY-MM-DD or ISO, optional):',
      type: 'date',
      value: todayLocalISODate(),
      check: (day, { until }) => {
        if (!until) return undefined;
        if (!day) return 'Choose the day for that time.';
        const end = endOf(day, until);
        return end && end <= new Date() ? `${until} has passed on this day. Choose the day when it ends.` : undefined;
      },
      read: (day, { until }) => (until ? endOf(day, until)?.toISOString() : day) || null,
    },
    // Goes out as part of the day above.
    {
      name: 'until',
      label: 'Until (optional):',
      hint: 'Without a time it holds all day.',
      type: 'time',
      read: () => {},
    },
    { name: 'issued_by', label: 'Issued by (optional):', value: ownName() },
  ],
  fields: () => ({ valid_from: new Date().toISOString() }),
  progress: 'Creating…',
  done: 'Permit issued.',
  failure: 'Issue failed:',
};

const dayLong = 86_400_000;

/** How long it still holds. One valid to a day holds for all of it. */
function timeLeft({ valid_to }: Permit) {
  const end = readDate(valid_to);
  return (end ? (isDayOnly(valid_to) ? laterBy(1, end) : end).getTime() : Infinity) - Date.now();
}

/** Work under a permit stops when its time is over, also on a page that has been open since the morning. */
function statusNow(permit: Permit) {
  const status = statusText(permit.status, 'ACTIVE');
  return ['ACTIVE', 'ISSUED'].includes(status) && timeLeft(permit) <= 0 ? 'EXPIRED' : status;
}

/** A permit that runs out within a day stands out while it is in force. */
const validTo = (permit: Permit) =>
  statusNow(permit) === 'ACTIVE' && timeLeft(permit) < dayLong
    ? badge(fmtIso(permit.valid_to), 'warn')
    : fmtIso(permit.valid_to);

const permits: Register<Permit> = {
  path: 'permits',
  title: 'Permits register',
  id: 'modulePermitsRegister',
  prefix: 'permits',
  filter: {
    key: 'permits_filter',
    options: {
      all: 'All',
      active: 'Active',
      expiring_soon: 'Expiring soon',
      expired: 'Expired',
      closed: 'Closed',
    },
  },
  limit: 100,
  emptyText: 'No permits found for this site.',
  missingRef,
  folder: safetyFolder,
  signable: {
    type: 'PERMIT',
    id: 'modulePermitsSignatures',
    hint: 'Select a permit to view signatures.',
    isClearedByNew: true,
  },
  create: permitIssuePrompt,
  viewLabel: 'View permit',
  buttons: [
    assignPrompt('Assign', [{ name: 'contractor', label: 'Contractor (optional):' }]),
    viewSignatures('Signatures'),
    openSignPage,
    setStatus('Close', 'CLOSED', 'permit', missingRef),
    setStatus('Cancel', 'CANCELLED', 'permit', missingRef),
  ],
  missingStatus: 'ACTIVE',
  statusNow,
  titleOf: (item) =>
    [item.type || item.permit_type || 'Permit', item.reference || item.number].filter(Boolean).join(' · '),
  smallPrint: (item) => [
    ['Location', item.location],
    ['Issued', fmtIso(item.issued_at || item.saved_at)],
    ['Issued by', item.issued_by],
    ['Contractor', item.contractor],
  ],
  columns: [{ heading: 'Valid to', cell: validTo }, ...signatureColumns],
};

export const mount = mountRegister(permits);
