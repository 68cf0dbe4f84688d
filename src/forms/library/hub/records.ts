import type { Tone } from '../../../ui/badge.ts';
import { blankForms, type FormKey } from '../records.ts';

interface HubForm {
  id: string;
  title: string;
  type: string;
  form?: FormKey;
}

const row = (id: string, name: string, type: string, form?: FormKey): HubForm => ({
  id,
  title: `FORM ${/\d+/.exec(id)} - ${name}`,
  type,
  form,
});
const listed = (id: string, form: FormKey, type: string) => row(id, blankForms[form].title, type, form);

/** A code does not identify a row: from the second FORM_018 on, the forms follow another numbering. */
export const FORMS_LIBRARY = [
  listed('FORM_002', 'alloyTower', 'Plant'),
  listed('FORM_003', 'scaffoldTube', 'Plant'),
  listed('FORM_004A', 'ladder', 'Plant'),
  listed('FORM_005B', 'mewp', 'Plant'),
  listed('FORM_006', 'craneRegister', 'Plant'),
  listed('FORM_011', 'puwerRegister', 'Plant'),
  listed('FORM_012', 'havs', 'HSE'),
  listed('FORM_013', 'addendum', 'HSE'),
  listed('FORM_014', 'workpoint', 'HSE'),
  listed('FORM_018', 'excavator', 'Plant'),
  listed('FORM_019', 'telehandler', 'Plant'),
  listed('FORM_020', 'ramax', 'Plant'),
  listed('FORM_021', 'lolerRegister', 'Plant'),
  listed('FORM_022', 'roller', 'Plant'),
  listed('FORM_023', 'pumpBoom', 'Plant'),
  listed('FORM_025', 'propping', 'Plant'),
  listed('FORM_027', 'access', 'Plant'),
  listed('FORM_033', 'toolboxAttendance', 'HSE'),
  listed('FORM_034', 'fixedDeck', 'Quality'),
  listed('FORM_035', 'catchFan', 'HSE'),
  listed('FORM_036', 'briefing', 'General'),
  listed('FORM_037', 'generator', 'Plant'),
  listed('FORM_039', 'edgeProtection', 'HSE'),
  listed('FORM_031', 'accident', 'HSE'),
  listed('FORM_33', 'permitToLoad', 'HSE'),
  listed('FORM_34', 'safetyNet', 'Quality'),
  listed('FORM_018', 'excavator', 'Plant'),
  listed('FORM_019', 'telehandler', 'Plant'),
  row('FORM_020', 'Dumper Daily Inspection', 'Plant'),
  row('FORM_021', 'Roller Daily Inspection', 'Plant', 'roller'),
  row('FORM_022', 'Pump Room Daily Checks', 'Plant'),
  row('FORM_023', 'LOLER Overview / Register', 'Plant', 'lolerRegister'),
  row('FORM_024', 'Access Inspection', 'HSE', 'access'),
  row('FORM_025', 'Accident / Incident Report', 'HSE', 'accident'),
  row('FORM_026', 'Toolbox Talk Attendance', 'HSE', 'toolboxAttendance'),
  row('FORM_027', 'Daily Activity Brief', 'General', 'briefing'),
  row('FORM_028', 'Generator Weekly Checks', 'Plant', 'generator'),
  row('FORM_029', 'Excavation Permit / Inspection', 'HSE'),
  row('FORM_030', 'Temporary Works Inspection', 'Quality'),
  row('FORM_031', 'Environmental Inspection', 'Environment'),
  row('FORM_032', 'Quality Audit Checklist', 'Quality'),
  row('FORM_033', 'PPE Issue / Inspection', 'HSE'),
  listed('FORM_034', 'safetyNet', 'Quality'),
  row('FORM_035', 'Near Miss Report', 'HSE'),
];

interface DemoRecord {
  id: string;
  title: string;
  site: string;
  status: string;
}

export interface DemoState {
  myForms: (DemoRecord & { type: string; createdBy: string; due: string })[];
  tasks: DemoRecord[];
  defects: DemoRecord[];
}

export interface HubItem {
  title: string;
  site: string;
  type: string;
  status: string;
  badge: [text: string, tone: Tone];
  extra?: string;
  blank?: HubForm;
}

const anySite = 'Select in form';

const formBadges: Record<string, HubItem['badge']> = {
  draft: ['Draft', 'blue'],
  pending: ['Pending', 'bad'],
  filed: ['Filed', 'good'],
};

const openOrClosed = (records: DemoRecord[], type: string) =>
  records.map((record): HubItem => ({
    ...record,
    type,
    badge: record.status === 'open' ? ['Open', 'bad'] : ['Closed', 'good'],
  }));

export function itemsOf(tab: string, { myForms, tasks, defects }: DemoState): HubItem[] {
  switch (tab) {
    case 'myforms':
      return myForms.map((record) => ({
        ...record,
        badge: formBadges[record.status] ?? ['Filed', 'blue'],
        extra: `Created by: ${record.createdBy || '-'} | Due: ${record.due || '-'}`,
      }));
    case 'tasks':
      return openOrClosed(tasks, 'Task');
    case 'defects':
      return openOrClosed(defects, 'Defect');
    case 'ocr':
      return [
        {
          title: "Import a customer's blank paper form into a Brontavel template (OCR)",
          site: 'All sites',
          type: 'OCR',
          status: 'demo',
          badge: ['Coming Soon', 'blue'],
          extra: 'Uploads: PDF/DOCX → AI extracts fields → saves into Brontavel template',
        },
      ];
    default:
      return FORMS_LIBRARY.map((blank) => ({
        title: blank.title,
        site: anySite,
        type: blank.type,
        status: 'draft',
        badge: ['Blank Form', 'warn'],
        blank,
      }));
  }
}

export type HubFilter = Partial<Record<'search' | 'site' | 'type' | 'status', string>>;

export const passes = (item: HubItem, { search = '', site, type, status }: HubFilter) =>
  [item.title, item.site, item.type].some((text) =>
    String(text ?? '')
      .toLowerCase()
      .includes(search.trim().toLowerCase()),
  ) &&
  (!site || item.site === site || item.site === anySite) &&
  (!type || item.type === type) &&
  (!status || item.status === status);
