import { render } from 'lit-html';
import { apiData } from '../../runtime/request.ts';
import { safeNumber } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { recordList } from '../../ui/record-list.ts';
import { type Column, headline, recordTable } from '../../ui/table.ts';
import type { MileageTrip } from '../records.ts';
import { takeUpUnanswered } from './running-trip.ts';
import { showDetails, showRunning } from './trip-card.ts';
import { fmtDurSeconds } from './trip-rules.ts';

const unlessAbsent = (value: number | null | undefined, text: (value: number) => string) =>
  value === null || value === undefined ? '—' : text(safeNumber(value));

const columns: Column<MileageTrip>[] = [
  { heading: 'When', cell: ({ started_at }) => headline(started_at?.replace('T', ' ').replace('Z', '') || '—') },
  { heading: 'Purpose', cell: ({ purpose }) => purpose || '—' },
  { heading: 'Site', cell: ({ site_id }) => site_id || '—' },
  { heading: 'Miles', cell: ({ miles_total }) => unlessAbsent(miles_total, (miles) => miles.toFixed(1)), is: 'number' },
  { heading: 'Duration', cell: ({ duration_seconds }) => unlessAbsent(duration_seconds, fmtDurSeconds), is: 'number' },
];

const table = (rows: MileageTrip[]) =>
  rows.length === 0 ? emptyList('No trips yet.') : recordTable({ label: 'Recent trips', columns, rows });

/** Whoever asks for the trips may find the one whose start got no answer. */
export async function loadTrips() {
  const { items = [] } = await apiData<{ items?: MileageTrip[] }>('/api/mileage/trips?limit=25', {
    credentials: 'include',
  });
  if (takeUpUnanswered(items)) showRunning();
  showDetails(items);
  return items;
}

const load = recordList(loadTrips, (state) => {
  if (state.is !== 'loading')
    write('tripCount', state.is === 'failed' ? 'Failed to load trips' : `${state.reply.length} shown`);
  render(listContents(state, table, renderList), byId('trips'));
});

export const renderList = (): Promise<void> => load(true);
