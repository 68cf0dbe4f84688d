/*
 * Describes the register of toolbox talks as plain data and hands it to mountRegister in one call.
 * The description holds the path, filter, texts, buttons and create prompt, and its small
 * functions turn one talk into a title and small print. Nothing is fetched or drawn by the code
 * here.
 */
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
  signatureColumns,
  viewSignatures,
} from './documents.ts';
import { mountRegister } from './register.ts';

interface ToolboxTalk extends SignableItem {
  title?: string;
  topic?: string;
}

const missingRef = 'Missing talk ref';

const toolboxCreatePrompt: Change<undefined> = {
  label: 'Create toolbox talk',
  path: 'create',
  // A function, so ownName() is read when the prompts are asked for and not once while the module
  // loads.
  prompts: () => [
    { name: 'title', label: 'Toolbox talk topic/title:', value: 'Toolbox talk', required: 'Title is required' },
    { name: 'issued_by', label: 'Issued by (optional):', value: ownName() },
  ],
  progress: 'Creating…',
  done: 'Created.',
  failure: 'Create failed:',
};

const toolboxTalks: Register<ToolboxTalk> = {
  path: 'toolbox_talks',
  title: 'Toolbox talks register',
  caption: 'Topic · date · signed by · outstanding',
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
  missingStatus: 'ACTIVE',
  // An empty title falls through like a missing one: title '' with topic 'Ladders' gives
  // 'Ladders'.
  titleOf: (item) => item.title || item.topic || 'Toolbox talk',
  // Without a date of issue, or with an empty one, the time of saving stands in for it.
  smallPrint: (item) => [
    ['Issued', fmtIso(item.date_issued || item.saved_at)],
    ['Issued by', item.issued_by],
  ],
  columns: signatureColumns,
};

export const mount = mountRegister(toolboxTalks);
