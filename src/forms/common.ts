import { evidence, type Evidence } from './blocks/evidence.ts';
import { type BoundRows, rows, type RowsBlock } from './blocks/rows.ts';
import { isUnsigned, signature } from './blocks/signature.ts';
import type { Buttons, Field, FormPage, Gate, Note, Section } from './engine/definition.ts';

/** What several forms have in common, word for word. */

export const siteField = (name: string, label = 'Location / Site'): Field => ({
  name,
  label,
  type: 'site',
  required: true,
  hint: 'From the site list kept on this device.',
});

export const roles = [
  ['', 'Select...'],
  ['operative', 'Operative'],
  ['supervisor', 'Supervisor'],
  ['site_manager', 'Site Manager'],
] as const;

export const inspectorRoles = [...roles, ['plant_coordinator', 'Plant / Equipment Coordinator']] as const;

export const inspectedBy: Field = {
  name: 'inspected_by',
  label: 'Inspected by',
  placeholder: 'Full name',
  required: true,
};

export const statement: Note = {
  kind: 'note',
  text: 'Upon inspecting, I confirm that the inspection results are accurate and where deemed as safe are fit for purpose.',
};

export const inspectorSignature = () =>
  signature({
    name: 'signature_dataurl',
    label: 'Signature (finger / stylus)',
    spoken: { pad: 'Signature Pad', surface: 'Signature Canvas' },
    surface: 'sigCanvas',
    status: 'sigStatus',
  });

export const signed: Gate = {
  when: isUnsigned('signature_dataurl'),
  alert: 'Please sign with your finger/stylus before submitting.',
};

export const comments = (placeholder = 'Any additional comments...'): Field => ({
  name: 'comments',
  label: 'Comments',
  type: 'textarea',
  placeholder,
  width: 12,
});

/** The last section of registers and weekly checks. */
export const inspectorDeclaration: Section = {
  heading: 'Declaration',
  aside: 'Signature required',
  parts: [
    statement,
    inspectedBy,
    { name: 'inspection_date', label: 'Inspection Date', type: 'date', required: true },
    { name: 'inspector_role', label: 'Role', type: 'choice', options: inspectorRoles, required: true },
    inspectorSignature(),
    comments(),
  ],
};

/** Buttons under a list, always with the one that takes a new position. */
export const buttons = (...items: Buttons['items']): Buttons => ({
  kind: 'buttons',
  items: [...items, ['captureGps', 'Update position']],
});

/** Saving leaves every entry on the screen, for what is still to be done with the form. */
export const staysFilled = { afterSaving: 'keep', messageMs: 3800 } as const;

export type Defect = Evidence & { description: string; priority: string } & Record<string, unknown>;

interface DefectWords {
  /** What the record calls the number of the equipment. */
  number: string;
  numberLabel: string;
  numberPlaceholder: string;
  label: string;
  placeholder: string;
  hint: string;
}

export const defectRows = (words: DefectWords): RowsBlock<Defect> =>
  rows<Defect>({
    name: 'defects',
    rowName: 'Defect',
    add: { addDefectRow: 1 },
    remove: 'removeDefectRow',
    lastRowAlert: 'At least one defect row must remain.',
    parts: [
      { name: words.number, label: words.numberLabel, placeholder: words.numberPlaceholder },
      {
        name: 'priority',
        label: 'Priority',
        type: 'choice',
        options: [
          ['low', 'Low'],
          ['medium', 'Medium'],
          ['high', 'High'],
          ['critical', 'Critical (Isolate)'],
        ],
        initial: 'medium',
        hint: words.hint,
      },
      { name: 'description', label: words.label, type: 'textarea', placeholder: words.placeholder, width: 12 },
      evidence('Photos / Docs'),
    ],
    entry: (row) => ({
      ...(row.pick(words.number, 'description', 'priority') as Pick<Defect, 'description' | 'priority'>),
      ...row.block('evidence').collect(),
    }),
  });

/** The defect rows that hold anything; a priority alone does not count. */
export const loggedDefects = (page: FormPage, number = 'equipment_no') =>
  page
    .block<BoundRows<Defect>>('defects')
    .collect()
    .filter((defect) => defect[number] || defect.description || defect.photos.length > 0 || defect.docs.length > 0);
