import type { Block, BoundBlock } from '../engine/definition.ts';

/** Who was asked to sign, for the printed page. It keeps what it shows until the next answer, also after a reset. */
export interface AttendeesBlock extends Block {
  kind: 'attendees';
  rows: number;
}

export interface BoundAttendees extends BoundBlock {
  show(requests: readonly SignatureTrackerRow[]): void;
}

/** One operative's answer to a signature request. */
export interface SignatureTrackerRow {
  name?: string;
  status?: string;
  signed_at?: string;
}

export const signedAt = ({ signed_at }: SignatureTrackerRow) => (signed_at ? new Date(signed_at).toLocaleString() : '');

export const attendees = (name: string, rows: number): AttendeesBlock => ({
  kind: 'attendees',
  name,
  rows,
  bind(root): BoundAttendees {
    const show = (requests: readonly SignatureTrackerRow[]) =>
      root.querySelectorAll('tbody tr').forEach((row, index) => {
        const request = requests[index];
        const cells = request ? [request.name ?? '', request.status || 'pending', signedAt(request)] : ['', '', ''];
        row.querySelectorAll('td').forEach((cell, column) => (cell.textContent = cells[column]!));
      });
    return { show, collect: () => undefined, reset: () => undefined };
  },
});
