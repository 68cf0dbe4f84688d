import { render } from 'lit-html';
import { badge } from '../ui/badge.ts';
import { byId } from '../ui/by-id.ts';
import { fmtIso } from '../ui/dates.ts';
import { emptyList } from '../ui/list-card.ts';
import { recordActions } from '../ui/menu.ts';
import { headline, recordTable } from '../ui/table.ts';
import { jobAddress, packTone } from './records.ts';
import { getPacks, keepShowing, packsKey } from './store.ts';

keepShowing(packsKey, () => {
  const packs = getPacks();
  const table = recordTable({
    label: 'Saved packs',
    rows: packs,
    columns: [
      { heading: 'Pack', cell: ({ id }) => headline(id) },
      { heading: 'Job', cell: ({ jobId }) => jobId },
      { heading: 'Created', cell: ({ createdAt }) => fmtIso(createdAt) },
      { heading: 'Completeness', cell: ({ pct = 0 }) => badge(`${pct}%`, packTone(pct)) },
      {
        heading: 'Action',
        is: 'actions',
        cell: ({ jobId = '' }) => recordActions(jobId, [{ label: 'Open Job', href: jobAddress(jobId) }]),
      },
    ],
  });
  const nothingYet = emptyList('No packs saved yet. Open a job → Export → Save to Packs Library.');
  render(packs.length > 0 ? table : nothingYet, byId('packs'));
});
