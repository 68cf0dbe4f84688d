import { asText } from '../../runtime/text.ts';
import { badge } from '../../ui/badge.ts';
import { type Column } from '../../ui/table.ts';
import { openKestrelboxSafetyFolder } from '../profile/drive-folders.ts';
import { type Change, type Prompt } from './changes.ts';
import type { EntryButton, RegisterItem } from './definition.ts';
import { readIds } from './prompts.ts';

/** What RAMS, toolbox talks and permits have in common: people on site sign them. */

export interface SignableItem extends RegisterItem {
  assigned_operatives_count?: number;
  signed_count?: number;
  outstanding_count?: number;
  /** Read where the counts above are missing. */
  signatures?: { total?: number; signed?: number; pending?: number };
  date_issued?: string;
  issued_by?: string;
}

export const safetyFolder = { label: 'Open H&S folder', open: openKestrelboxSafetyFolder };

export const countsOf = ({ signatures, ...item }: SignableItem) => ({
  assigned: Number(item.assigned_operatives_count ?? signatures?.total ?? 0),
  signed: Number(item.signed_count ?? signatures?.signed ?? 0),
  outstanding: Number(item.outstanding_count ?? signatures?.pending ?? 0),
});

export const signatureColumns: Column<SignableItem>[] = [
  { heading: 'Assigned', is: 'number', cell: (item) => countsOf(item).assigned },
  { heading: 'Signed', is: 'number', cell: (item) => countsOf(item).signed },
  {
    heading: 'Outstanding',
    is: 'number',
    cell: (item) => (countsOf(item).outstanding > 0 ? badge(countsOf(item).outstanding, 'warn') : 0),
  },
];

export const viewSignatures = (label: string): EntryButton<SignableItem> => ({ label, shows: 'signatures' });

export const openSignPage: EntryButton<SignableItem> = {
  label: 'Open sign page',
  shows: 'sign page',
  isWanted: (item) => countsOf(item).outstanding > 0,
};

export const assignPrompt = (label: string, first: readonly Prompt[] = []): Change<SignableItem> => ({
  label,
  path: 'assign',
  prompts: () => [
    ...first,
    {
      name: 'operative_ids',
      label: 'Assign to operatives (IDs, comma separated):',
      namesOperatives: true,
      read: readIds,
      check: (answer) => (readIds(answer).length > 0 ? undefined : 'No operative IDs provided.'),
    },
  ],
  progress: 'Assigning…',
  done: ({ created }) => (asText(created) ? `Assigned (${created} new).` : 'Assigned.'),
  failure: 'Assign failed:',
});

export const resendPrompt = (label: string): Change<SignableItem> => ({
  label,
  path: 'resend',
  prompts: () => [
    {
      name: 'operative_ids',
      label: 'Resend reminder to operatives (IDs, comma separated). Leave blank = all pending:',
      namesOperatives: true,
      read: readIds,
    },
  ],
  progress: 'Sending reminder…',
  done: 'Reminder logged.',
  failure: 'Resend failed:',
  reloads: ['activity'],
});

/** Sets a status that ends something, for the kind of entry that is named. */
export const setStatus = (label: string, status: string, kind: string, missingRef: string): Change<RegisterItem> => ({
  label,
  path: 'status',
  confirm: `Set ${kind} status to ${status}?`,
  verb: label.includes(' ') ? label : `${label} ${kind}`,
  decline: `Keep ${kind}`,
  isDestructive: true,
  fields: () => ({ status }),
  progress: 'Updating…',
  done: 'Updated.',
  failure: 'Update failed:',
  missingRef: `${missingRef}/status`,
});
