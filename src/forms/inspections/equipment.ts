import { localTime, utcDay } from '../../ui/dates.ts';
import { aiNotes } from '../blocks/ai-notes.ts';
import { answers, type CheckResult } from '../blocks/answers.ts';
import type { BoundRows } from '../blocks/rows.ts';
import {
  buttons,
  comments,
  type Defect,
  defectRows,
  inspectedBy,
  inspectorSignature,
  loggedDefects,
  roles,
  signed,
  siteField,
} from '../common.ts';
import type { Field, FormDefinition, FormPage, HelpLine, Note } from '../engine/definition.ts';

/** Inspections of access equipment that are opened from a code on the equipment: towers and scaffolds. */
interface Equipment {
  code: string;
  formName: string;
  element: string;
  pageTitle: string;
  title: string;
  refPrefix: string;
  checks: readonly string[];
  checksAside: string;
  checksHint: string;
  machine?: FormDefinition['machine'];
  refHint?: string;
  /** Fields that only this kind of equipment has, after the common ones. */
  ownFields?: readonly Field[];
  headerNote?: Note;
  defects: { heading: string; label: string; numberPlaceholder: string; placeholder: string };
  commentsPlaceholder: string;
}

const help: HelpLine[] = [
  { topic: 'Save as PDF:', text: 'Print/PDF button.' },
  { topic: 'Offline Ready:', text: 'Save draft offline, auto-sync when online.' },
  { text: 'Photo evidence can be added per check and per defect.' },
  { text: 'Documents can be attached per check and per defect.' },
  { topic: 'Signature:', text: 'Sign with finger/stylus (required to submit).' },
  { topic: 'AI Notes:', text: 'Generates summary if AI endpoint is enabled.' },
  { text: 'The position works best on a secure or local address, and not from a file opened directly.' },
];

export function equipmentInspection(equipment: Equipment): FormDefinition {
  const ownFields = equipment.ownFields ?? [];
  return {
    code: equipment.code,
    codeFromLink: true,
    formName: equipment.formName,
    element: equipment.element,
    pageTitle: equipment.pageTitle,
    title: equipment.title,
    subtitle: 'Offline-ready | Photos | Signature | AI Notes',
    help,
    themed: true,
    refPrefix: equipment.refPrefix,
    machine: equipment.machine,
    sections: [
      {
        parts: [
          {
            kind: 'note',
            id: 'codeMissing',
            hidden: true,
            tone: 'warn',
            text: 'This form was opened without the code on the equipment, so it can only be saved as a draft. To submit an inspection, scan that code.',
          },
          siteField('location'),
          { name: 'date', label: 'Date', type: 'date', required: true, width: 3 },
          { name: 'time', label: 'Time', type: 'time', required: true, width: 3 },
          inspectedBy,
          { name: 'company', label: 'Company', placeholder: 'e.g. Northgate, Calder Roofing' },
          {
            name: 'ref_no',
            label: 'Inspection Ref',
            spoken: 'Inspection Reference',
            placeholder: 'Auto-generated if blank',
            hint: equipment.refHint,
          },
          ...ownFields,
          ...(equipment.headerNote ? [equipment.headerNote] : []),
        ],
      },
      {
        heading: 'Checks',
        aside: equipment.checksAside,
        parts: [
          answers({
            name: 'checks',
            items: equipment.checks,
            reason: 'explanation',
            reasonLabel: 'Explanation (optional)',
            placeholder: 'Reason / action (optional)',
          }),
          { kind: 'note', text: equipment.checksHint },
        ],
      },
      {
        heading: equipment.defects.heading,
        aside: 'Add defects with photos/docs',
        parts: [
          defectRows({
            number: 'equipment_no',
            numberLabel: 'Equipment No',
            hint: 'Critical = isolate/tag out & inform supervisor.',
            ...equipment.defects,
          }),
          buttons(['addDefectRow', 'Add Defect'], ['generateAiSummary', 'AI Notes']),
          aiNotes({
            toggle: true,
            offline: 'Offline: AI needs internet/backend. You can type notes manually.',
            ask: summaryRequest,
          }),
        ],
      },
      {
        heading: 'Declaration',
        aside: 'Finger/stylus signature',
        parts: [
          { name: 'inspection_date', label: 'Inspection Date', type: 'date', required: true },
          { name: 'signature_name', label: 'Signer Full Name', placeholder: 'Type full name', required: true },
          { name: 'signature_role', label: 'Role', type: 'choice', options: roles, required: true },
          inspectorSignature(),
          comments(equipment.commentsPlaceholder),
        ],
      },
    ],
    dates: [
      { field: 'date', value: utcDay },
      { field: 'inspection_date', value: utcDay },
      { field: 'time', value: localTime },
    ],
    gates: [
      {
        when: (page) => !page.value('assignment_id'),
        alert: 'This form should be opened via an assigned QR link (assignment_id missing).',
      },
      signed,
    ],
    members(page) {
      const checks = page.block('checks').collect() as CheckResult[];
      const defects = loggedDefects(page);
      return {
        fields: page.pick(
          'location',
          'date',
          'time',
          'inspected_by',
          'company',
          ...ownFields.map(({ name }) => name),
          'inspection_date',
          'signature_name',
          'signature_role',
          'signature_dataurl',
          'comments',
          'ai_summary',
        ),
        checks,
        defects,
        flags: {
          any_fail: checks.some(({ result }) => result === 'fail'),
          any_critical_defect: defects.some(({ priority }) => priority === 'critical'),
        },
      };
    },
    submitLabel: 'Submit Inspection',
    saved: 'Form submitted successfully!',
    afterSaving: 'reset',
    messageMs: 3500,
    start: (page) => page.show('codeMissing', !page.value('assignment_id')),
  };
}

const summaryRequest = (page: FormPage) => ({
  defects: page
    .block<BoundRows<Defect>>('defects')
    .collect()
    .filter(({ equipment_no, description }) => equipment_no || description)
    .map(({ equipment_no, description, priority }) => ({ equipment_no, description, priority })),
  checks: (page.block('checks').collect() as CheckResult[]).map(({ check, result, explanation }) => ({
    check,
    result,
    explanation,
  })),
});
