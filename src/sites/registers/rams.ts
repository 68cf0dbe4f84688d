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
  signatureFacts,
  viewSignatures,
} from './documents.ts';
import { firstOf, statusText } from './entries.ts';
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
  prompts: () => [{ field: 'title', text: 'RAMS title:', answer: 'New RAMS', required: 'Title is required' }],
  progress: 'Creating…',
  done: 'RAMS created.',
  failure: 'Create failed:',
};

const ramsAttachPrompt: Change<RamsDocument> = {
  label: 'Upload / attach',
  isRare: true,
  path: 'attach',
  file: { accept: '.pdf,.doc,.docx,.png,.jpg,.jpeg' },
  progress: 'Uploading…',
  done: 'Attachment uploaded.',
  failure: 'Upload failed:',
  reloads: ['list'],
};

const rams: Register<RamsDocument> = {
  path: 'rams',
  heading: { title: 'RAMS', caption: 'RAMS title · revision · assigned to · signed/outstanding' },
  title: 'RAMS register',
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
  entryText: (item) => {
    const { line, progress } = signatureFacts(item);
    return {
      title: item.title || 'RAMS',
      status: statusText(item.status),
      facts: [
        [
          `Ref: ${firstOf(item.reference)}`,
          `Rev ${firstOf(item.version)}`,
          `Issued ${fmtIso(item.date_issued || item.saved_at)}`,
          `Company ${firstOf(item.company_id)}`,
        ],
        line,
      ],
      progress,
    };
  },
};

export const mount = mountRegister(rams);
