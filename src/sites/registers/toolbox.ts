import { fmtIso } from '../../ui/dates.ts';
import { type Change, ownName } from './changes.ts';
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

interface ToolboxTalk extends SignableItem {
  title?: string;
  topic?: string;
}

const missingRef = 'Missing talk ref';

const toolboxCreatePrompt: Change<undefined> = {
  label: 'Create toolbox talk',
  path: 'create',
  prompts: () => [
    { field: 'title', text: 'Toolbox talk topic/title:', answer: 'Toolbox talk', required: 'Title is required' },
    { field: 'issued_by', text: 'Issued by (optional):', answer: ownName() },
  ],
  progress: 'Creating…',
  done: 'Created.',
  failure: 'Create failed:',
};

const toolboxTalks: Register<ToolboxTalk> = {
  path: 'toolbox_talks',
  heading: { title: 'Toolbox talks', caption: 'Topic · date · signed by · outstanding' },
  title: 'Toolbox talks register',
  id: 'moduleToolboxRegister',
  prefix: 'toolbox',
  filter: {
    key: 'toolbox_filter',
    options: {
      all: 'All',
      active: 'Active',
      outstanding_signatures: 'Outstanding signatures',
      fully_signed: 'Fully signed',
      closed: 'Closed',
    },
  },
  limit: 100,
  emptyText: 'No toolbox talks found for this site.',
  missingRef,
  folder: safetyFolder,
  signable: {
    type: 'TOOLBOX',
    id: 'moduleToolboxSignatures',
    hint: 'Select a talk to view signatures.',
    isClearedByNew: true,
  },
  create: toolboxCreatePrompt,
  viewLabel: 'View talk',
  buttons: [
    assignPrompt('Assign'),
    viewSignatures('Signatures'),
    openSignPage,
    resendPrompt('Resend reminder'),
    setStatus('Close', 'CLOSED', 'toolbox talk', missingRef),
  ],
  entryText: (item) => {
    const { line, progress } = signatureFacts(item);
    return {
      title: item.title || item.topic || 'Toolbox talk',
      status: statusText(item.status, 'ACTIVE'),
      facts: [[`Issued ${fmtIso(item.date_issued || item.saved_at)}`, `Issued by ${firstOf(item.issued_by)}`], line],
      progress,
    };
  },
};

export const mount = mountRegister(toolboxTalks);
