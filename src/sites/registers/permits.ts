import { fmtIso, todayLocalISODate } from '../../ui/dates.ts';
import { type Change, ownName } from './changes.ts';
import type { Register } from './definition.ts';
import {
  assignPrompt,
  openSignPage,
  safetyFolder,
  setStatus,
  type SignableItem,
  signatureFacts,
  viewSignatures,
} from './documents.ts';
import { firstOf, statusText } from './entries.ts';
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

const permitIssuePrompt: Change<undefined> = {
  label: 'Issue permit',
  path: 'create',
  prompts: () => [
    {
      field: 'type',
      text: 'Permit type (Dig / Hot Works / Confined Space / Lifting / Temporary Works):',
      answer: 'Hot Works',
      required: 'Type is required',
    },
    { field: 'reference', text: 'Permit reference/number (optional):' },
    { field: 'location', text: 'Location (optional):' },
    { field: 'valid_to', text: 'Valid to (YYYY-MM-DD or ISO, optional):', answer: todayLocalISODate() },
    { field: 'issued_by', text: 'Issued by (optional):', answer: ownName() },
  ],
  fields: () => ({ valid_from: new Date().toISOString() }),
  progress: 'Creating…',
  done: 'Permit issued.',
  failure: 'Issue failed:',
};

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
    assignPrompt('Assign', [{ field: 'contractor', text: 'Contractor (optional):' }]),
    viewSignatures('Signatures'),
    openSignPage,
    setStatus('Close', 'CLOSED', 'permit', missingRef),
    setStatus('Cancel', 'CANCELLED', 'permit', missingRef),
  ],
  entryText: (item) => {
    const { line, progress } = signatureFacts(item);
    const reference = item.reference || item.number;
    return {
      title: [item.type || item.permit_type || 'Permit', reference].filter(Boolean).join(' · '),
      status: statusText(item.status, 'ACTIVE'),
      facts: [
        [
          `Location ${firstOf(item.location)}`,
          `Valid to ${fmtIso(item.valid_to)}`,
          `Issued ${fmtIso(item.issued_at || item.saved_at)}`,
          `Issued by ${firstOf(item.issued_by)}`,
          `Contractor ${firstOf(item.contractor)}`,
        ],
        line,
      ],
      progress,
    };
  },
};

export const mount = mountRegister(permits);
