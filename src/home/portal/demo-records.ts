/*
 * Seeds, reads, counts and removes three lists of sample records, each stored as a JSON array
 * under its own key. Seeding builds complete records but writes only where a list is empty, so it
 * can be repeated without adding to or overwriting what is there. Reading gives partial records,
 * and whoever uses them has to cope with the gaps.
 */
import { readStoredRecords, removeStored, writeStored } from '../../runtime/stored.ts';
import { dayFromToday } from '../../ui/dates.ts';
import { newId } from '../../ui/new-id.ts';

/** Sample forms, tasks and plant defects, kept in this browser, that show what the portal's feed will tell. */

export const SITES = ['Sample Site A', 'Sample Site B', 'Sample Site C'] as const;

interface DemoForm {
  id: string;
  site: string;
  type: string;
  title: string;
  createdBy: string;
  assignedRole: string;
  due: string;
  body: string;
  status: string;
  attachments: string[];
  signature: null;
  biometric: null;
  createdAt: string;
  updatedAt: string;
}

interface DemoTask {
  id: string;
  site: string;
  ownerRole: string;
  due: string;
  title: string;
  notes: string;
  status: string;
  priority: string;
  createdAt: string;
}

interface DemoDefect {
  id: string;
  site: string;
  plantNo: string;
  supplier: string;
  defect: string;
  ownerRole: string;
  due: string;
  photos: string[];
  status: string;
  createdAt: string;
}

/** As they were stored: any of the fields may be missing. */
export interface DemoRecords {
  forms: Partial<DemoForm>[];
  tasks: Partial<DemoTask>[];
  plant: Partial<DemoDefect>[];
}

/**
 * These names find the records already in a browser. After a change to one, its old records would
 * be neither read nor removed.
 */
const keys = { forms: 'bv_forms_hub_v1', tasks: 'bv_tasks_hub_v1', plant: 'bv_plant_hub_v1' };

/**
 * Goes to the browser's storage at each call; nothing is cached here, so a caller sees the latest
 * seeding or removal only by reading again.
 */
export const readDemoRecords = (): DemoRecords => ({
  forms: readStoredRecords(keys.forms),
  tasks: readStoredRecords(keys.tasks),
  plant: readStoredRecords(keys.plant),
});

export const removeDemoRecords = () => Object.values(keys).forEach((key) => removeStored(key));

export function countDemoRecords({ forms, tasks, plant }: DemoRecords) {
  // A record without a status equals none of the wanted words and is left out of the counts.
  const withStatus = (records: { status?: string }[], wanted: string) =>
    records.filter(({ status }) => status === wanted).length;
  return {
    drafts: withStatus(forms, 'draft'),
    pendingSignatures: withStatus(forms, 'pending'),
    openTasks: withStatus(tasks, 'open'),
    plantDefects: withStatus(plant, 'open'),
  };
}

const uid = () => `X${newId()}`;

/** Gives each store that is empty one record. False when the browser does not keep them. */
export function seedDemoRecords(): boolean {
  // One instant serves all three samples. When they are seeded together the feed finds equal
  // times, and its stable sort keeps the order form, task, defect.
  const now = new Date().toISOString();
  // Typed as a whole DemoForm and not a partial one, so the compiler asks for each field. Its
  // status 'pending' makes it count among the pending signatures.
  const form: DemoForm = {
    id: uid(),
    site: SITES[0],
    type: 'hse',
    title: 'Daily Brief / Pre-start',
    createdBy: 'Sam Carter',
    assignedRole: 'Operative',
    due: dayFromToday(0),
    body: 'Brief hazards/controls and sign-off.',
    status: 'pending',
    attachments: [],
    signature: null,
    biometric: null,
    createdAt: now,
    updatedAt: now,
  };
  const task: DemoTask = {
    id: uid(),
    site: SITES[0],
    ownerRole: 'Site Manager',
    due: dayFromToday(2),
    title: 'Replace missing trench barrier',
    notes: 'Found on walkover.',
    status: 'open',
    priority: 'urgent',
    createdAt: now,
  };
  const defect: DemoDefect = {
    id: uid(),
    site: SITES[2],
    plantNo: 'EXC-014',
    supplier: '(Hire Co)',
    defect: 'Hydraulic leak noted near boom.',
    ownerRole: 'Plant Manager',
    due: dayFromToday(1),
    photos: [],
    status: 'open',
    createdAt: now,
  };
  // The const assertion keeps each entry a pair of key and sample, which the destructuring below
  // relies on for its types.
  const samples = [
    [keys.forms, form],
    [keys.tasks, task],
    [keys.plant, defect],
  ] as const;
  // A store that has records passes without a write. every stops at the first write that fails, so
  // later stores are not tried, while samples written before it stay. The sample is wrapped in an
  // array because each key holds a list.
  return samples.every(
    ([key, sample]) => readStoredRecords(key).length > 0 || writeStored(key, JSON.stringify([sample])),
  );
}
