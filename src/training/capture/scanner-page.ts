import { html, render } from 'lit-html';
import { byId, write } from '../../ui/by-id.ts';
import { emptyList } from '../../ui/list-card.ts';
import { recordTable } from '../../ui/table.ts';
import type { CardScan } from '../requests.ts';

/** The card scanner's result and list. They live in the page alone. */

export interface ScannedCard extends CardScan {
  preview: unknown;
}

export function showResult({ name, cardNumber, expiry, qualifications }: CardScan, picture: string) {
  for (const [id, value] of Object.entries({ name, cardNumber, expiry, qualifications }))
    write(`result-${id}`, value || '-');
  showPicture(picture);
  byId('scanResult').hidden = false;
  byId('scanResult').scrollIntoView({ block: 'nearest' });
}

export function showPicture(address: string) {
  const preview = byId<HTMLImageElement>('preview');
  preview.hidden = !address;
  if (address) preview.src = address;
}

export function showCards(rows: ScannedCard[]) {
  byId('scanResult').hidden = true;
  const table = recordTable({
    label: 'Scanned Cards',
    rows,
    columns: [
      { heading: 'Name', cell: ({ name }) => html`<b>${name}</b>` },
      { heading: 'Qualification', cell: ({ qualifications }) => qualifications },
      { heading: 'Expiry', cell: ({ expiry }) => expiry },
      { heading: 'Preview', cell: ({ preview }) => preview },
    ],
  });
  render(rows.length > 0 ? table : emptyList('No cards scanned yet'), byId('scannedCards'));
}
