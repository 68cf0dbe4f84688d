import { readStoredRecord, writeStored } from '../../../runtime/stored.ts';
import { safeArray } from '../../../runtime/text.ts';
import { newId } from '../../../ui/new-id.ts';
import { demoSites } from '../demo-sites.ts';
import type { DemoState } from './records.ts';

const key = 'voziduvizo_demo_forms';

function defaultState(): DemoState {
  const [{ name: first }, { name: second }] = demoSites;
  const due = '2026-01-09';
  return {
    myForms: [
      {
        id: newId('-'),
        title: 'Daily Brief / Pre-start',
        site: first,
        type: 'HSE',
        status: 'pending',
        createdBy: 'Supervisor - Stuart Bell',
        due,
      },
      {
        id: newId('-'),
        title: 'Plant Pre-use Check - Dumper',
        site: second,
        type: 'Plant',
        status: 'draft',
        createdBy: 'Operative - Ann Lee',
        due,
      },
    ],
    tasks: [{ id: newId('-'), title: 'Close out defects - Tower inspection', site: first, status: 'open' }],
    defects: [{ id: newId('-'), title: 'Dumper - beacon not working', site: second, status: 'open' }],
  };
}

export function loadDemoState(): DemoState {
  const stored = readStoredRecord<DemoState>(key);
  if (Object.keys(stored).length === 0) return defaultState();
  const records = <Entry>(list?: Entry[]) => safeArray<Entry>(list).filter(Boolean);
  return { myForms: records(stored.myForms), tasks: records(stored.tasks), defects: records(stored.defects) };
}

export const saveDemoState = (state: DemoState) => writeStored(key, JSON.stringify(state));
