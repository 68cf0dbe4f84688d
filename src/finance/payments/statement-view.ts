import { html, nothing } from 'lit-html';
import { badge, type Tone } from '../../ui/badge.ts';
import { emptyList } from '../../ui/list-card.ts';
import { formatGBPFromPence } from '../../ui/money.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import type { ClaimRow, Remittance } from '../records.ts';

export interface ClaimActions {
  approve(claim: ClaimRow, button: HTMLButtonElement): unknown;
  markPaid(claim: ClaimRow, button: HTMLButtonElement): unknown;
}

const tones: Record<string, Tone> = { submitted: 'warn', approved: 'blue', paid: 'good', rejected: 'bad' };
const statusOf = ({ status }: ClaimRow) => String(status ?? '').toLowerCase();

export const summaryLine = ({ summary }: Remittance) =>
  `${summary?.count ?? 0} item(s) • Total ${formatGBPFromPence(summary?.total_pence, 2)}`;

export const describeClaim = ({ date, description, amount_pence }: ClaimRow) =>
  [date, description, formatGBPFromPence(amount_pence, 2)].filter(Boolean).join(' • ');

const columns: Column<ClaimRow>[] = [
  { heading: 'Date', cell: ({ date }) => html`<span class="amount">${date}</span>` },
  { heading: 'Type', cell: ({ kind }) => kind },
  { heading: 'Project', cell: ({ site_name }) => site_name },
  { heading: 'Description', cell: ({ description }) => description },
  { heading: 'Miles', cell: ({ miles }) => miles || '', is: 'number' },
  { heading: 'Amount', cell: ({ amount_pence }) => headline(formatGBPFromPence(amount_pence, 2)), is: 'number' },
  { heading: 'Status', cell: (claim) => badge(claim.status, tones[statusOf(claim)]), is: 'status' },
];

/** Only approvers have `actions`. */
export function statementTable({ rows }: Remittance, actions?: ClaimActions) {
  if (!rows?.length) return emptyList('No claims match these filters.');
  return recordTable({
    label: 'Claims',
    rows,
    key: ({ id }) => id,
    columns: actions
      ? [...columns, { heading: 'Actions', cell: (claim) => renderActions(claim, actions), is: 'actions' }]
      : columns,
  });
}

function renderActions(claim: ClaimRow, { approve, markPaid }: ClaimActions) {
  const button = (label: string, run: typeof approve) =>
    html`<button
      class="bv-btn small"
      @click=${({ currentTarget }: Event) => run(claim, currentTarget as HTMLButtonElement)}
    >
      <span>${label}</span>
    </button>`;
  if (!Number(claim.id)) return nothing;
  if (statusOf(claim) === 'submitted') return button('Approve', approve);
  return statusOf(claim) === 'approved' ? button('Mark paid', markPaid) : nothing;
}
