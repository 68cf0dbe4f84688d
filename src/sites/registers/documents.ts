import { asText } from '../../runtime/text.ts';
import { openKestrelboxSafetyFolder } from '../profile/drive-folders.ts';
import { type Change, type Prompt, readIds } from './changes.ts';
import type { EntryButton, RegisterItem } from './definition.ts';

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

const countsOf = ({ signatures, ...item }: SignableItem) => ({
  assigned: Number(item.assigned_operatives_count ?? signatures?.total ?? 0),
  signed: Number(item.signed_count ?? signatures?.signed ?? 0),
  outstanding: Number(item.outstanding_count ?? signatures?.pending ?? 0),
});

export function signatureFacts(item: SignableItem) {
  const { assigned, signed, outstanding } = countsOf(item);
  return {
    line: [`Assigned ${assigned}`, `Signed ${signed}`, `Outstanding ${outstanding}`],
    progress: { done: signed, of: assigned },
  };
}

export const viewSignatures = (label: string): EntryButton<SignableItem> => ({ label, shows: 'signatures' });

export const openSignPage: EntryButton<SignableItem> = {
  label: 'Open sign page',
  isRare: true,
  shows: 'sign page',
  isWanted: (item) => countsOf(item).outstanding > 0,
};

export const assignPrompt = (label: string, first: readonly Prompt[] = []): Change<SignableItem> => ({
  label,
  path: 'assign',
  prompts: () => [
    ...first,
    {
      field: 'operative_ids',
      text: 'Assign to operatives (IDs, comma separated):',
      read: readIds,
      required: 'No operative IDs provided.',
    },
  ],
  progress: 'Assigning…',
  done: ({ created }) => (asText(created) ? `Assigned (${created} new).` : 'Assigned.'),
  failure: 'Assign failed:',
});

export const resendPrompt = (label: string): Change<SignableItem> => ({
  label,
  isRare: true,
  path: 'resend',
  prompts: () => [
    {
      field: 'operative_ids',
      text: 'Resend reminder to operatives (IDs, comma separated). Leave blank = all pending:',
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
  isRare: true,
  path: 'status',
  confirm: `Set ${kind} status to ${status}?`,
  fields: () => ({ status }),
  progress: 'Updating…',
  done: 'Updated.',
  failure: 'Update failed:',
  missingRef: `${missingRef}/status`,
});
