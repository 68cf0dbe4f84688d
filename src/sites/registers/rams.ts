import { fmtIso } from '../../ui/dates.ts';
import type { Change } from './changes.ts';
import type { Register } from './definition.ts';
import {
  assignPrompt,
  openSignPage,
  resendPrompt,
  safetyFolder,
  setStatus,
  type SignableItem,
  signatureColumns,
  viewSignatures,
} from './documents.ts';
import { mountRegister } from './register.ts';

/** Risk assessments and method statements. */

interface RamsDocument extends SignableItem {
  title?: string;
  reference?: string;
  version?: number;
  company_id?: string;
}

const missingRef = 'Missing RAMS ref';

const issueRamsPrompt: Change<undefined> = {
  label: 'Issue RAMS',
  path: 'create',
  prompts: () => [{ name: 'title', label: 'RAMS title:', value: 'New RAMS', required: 'Title is required' }],
  progress: 'Creating…',
  done: 'RAMS created.',
  failure: 'Create failed:',
};

const ramsAttachPrompt: Change<RamsDocument> = {
  label: 'Upload / attach',
  path: 'attach',
  // The builder files its method statements as web pages.
  accept: '.pdf,.doc,.docx,.png,.jpg,.jpeg,.html',
  progress: 'Uploading…',
  done: 'Attachment uploaded.',
  failure: 'Upload failed:',
  reloads: ['list'],
};

const rams: Register<RamsDocument> = {
  path: 'rams',
  title: 'RAMS register',
  caption: 'RAMS title · revision · assigned to · signed/outstanding',
  id: 'moduleRamsRegister',
  prefix: 'rams',
  filter: {
    key: 'rams_filter',
    options: {
      all: 'All',
      active: 'Active',
      outstanding_signatures: 'Outstanding signatures',
      fully_signed: 'Fully signed',
      superseded: 'Superseded',
    },
  },
  limit: 100,
  emptyText: 'No RAMS found for this site.',
  missingRef,
  folder: safetyFolder,
  signable: { type: 'RAMS', id: 'moduleRamsSignatures', hint: 'Select a RAMS to view signatures.' },
  create: issueRamsPrompt,
  viewLabel: 'View RAMS',
  buttons: [
    ramsAttachPrompt,
    assignPrompt('Assign to operatives'),
    viewSignatures('View signatures'),
    openSignPage,
    resendPrompt('Resend for signature'),
    setStatus('Mark superseded', 'SUPERSEDED', 'RAMS', missingRef),
    setStatus('Close', 'CLOSED', 'RAMS', missingRef),
  ],
  missingStatus: 'DRAFT',
  titleOf: (item) => item.title || 'RAMS',
  smallPrint: (item) => [
    ['Ref:', item.reference],
    ['Rev', item.version],
    ['Issued', fmtIso(item.date_issued || item.saved_at)],
    ['Company', item.company_id],
  ],
  columns: signatureColumns,
};

export const mount = mountRegister(rams);
