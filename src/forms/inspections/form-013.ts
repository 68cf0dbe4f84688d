import { localTime, utcDay } from '../../ui/dates.ts';
import { evidence } from '../blocks/evidence.ts';
import { buttons, siteField } from '../common.ts';
import type { FormDefinition, FormPage } from '../engine/definition.ts';
import {
  bothSigned,
  controls,
  followedBySignatures,
  hazards,
  howHarm,
  signatures,
  signatureSection,
  suggestions,
} from '../risk/assessment.ts';
import { signatureRequests } from '../risk/signatures.ts';
import { addendumWording, cleanedUp, sequenceStarter } from '../risk/suggestions.ts';

function aiSuggestSequence(page: FormPage) {
  if (page.text('sequence')) return page.toast('Sequence already filled (AI will not overwrite).');
  page.set('sequence', sequenceStarter);
  page.toast('AI added a clean sequence starter.');
}

function aiCleanUp(page: FormPage) {
  for (const field of ['sequence', 'plant', 'how_harm', 'controls', 'methodology']) {
    page.set(field, cleanedUp(page.value(field)));
  }
  page.toast('Cleaned up wording/spacing.');
}

export const form013: FormDefinition = {
  code: 'FORM_013',
  formName: 'FORM_013_Addendum_Sequence_of_Works_Dynamic_RA',
  element: 'form013',
  pageTitle: 'Brontavel - FORM 013 Addendum to Sequence of Works + Dynamic RA',
  title: 'FORM 013 - Addendum to Sequence of Works + Dynamic RA',
  subtitle: 'Supervisor signs → select operatives → push to Operatives Portal for signatures',
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'Use this addendum when the sequence changes or a dynamic RA is needed. Brontavel pushes it to operatives for digital signature (no re-typing names).',
        },
        { name: 'project', label: 'Project', required: true, width: 4 },
        { ...siteField('site', 'Site / Location'), width: 4 },
        { name: 'date', label: 'Date', type: 'date', required: true, width: 4 },
        { name: 'task', label: 'Task', required: true },
        { name: 'work_supervisor', label: 'Work Supervisor', required: true },
        { name: 'method_title', label: 'Method Statement Title', required: true, width: 4 },
        { name: 'addendum_date', label: 'Date of Addendum', type: 'date', required: true, width: 4 },
        { name: 'time', label: 'Time', type: 'time', required: true, width: 4 },
      ],
    },
    {
      heading: 'Sequence to be Undertaken',
      aside: 'AI helper buttons',
      parts: [
        {
          name: 'sequence',
          label: 'Sequence to be Undertaken',
          type: 'textarea',
          lines: 7,
          required: true,
          width: 12,
        },
        {
          kind: 'buttons',
          items: [
            ['aiSuggestSequence', 'AI Suggest Sequence'],
            ['aiCleanUp', 'AI Clean Up Wording'],
          ],
        },
      ],
    },
    {
      heading: 'Additional Plant, Equipment, Tools and Materials',
      aside: 'Optional',
      parts: [
        {
          name: 'plant',
          label: 'Additional Plant, Equipment, Tools and Materials',
          type: 'textarea',
          width: 12,
        },
      ],
    },
    {
      heading: 'Dynamic Risk Assessment - Hazards/Activities',
      aside: 'Tick hazards, AI suggests controls',
      parts: [
        hazards,
        {
          kind: 'buttons',
          items: [
            ['aiSuggestControls', 'AI Suggest Controls'],
            ['aiSuggestMethodology', 'AI Suggest Methodology'],
          ],
        },
        howHarm,
        controls,
        { name: 'methodology', label: 'Methodology (Key Steps)', type: 'textarea', lines: 8, width: 12 },
      ],
    },
    { heading: 'Evidence', aside: 'Photos & docs', parts: [evidence(), buttons()] },
    signatureSection('Risk Assessor Printed Name', 'Supervisor Name'),
    {
      heading: 'Operative Signatures (Streamlined)',
      aside: 'Auto-load from site operative list → push to Operatives Portal',
      parts: [
        signatureRequests({
          lines: 8,
          hint: 'Tip: CTRL to multi-select on desktop. Mobile supports tap multi.',
          trackerLabel: 'Signature Tracker',
          rule: 'Supervisor must sign first. Form must be saved to get a form_instance_id.',
        }),
      ],
    },
  ],
  dates: [
    { field: 'date', value: utcDay },
    { field: 'addendum_date', value: utcDay },
    { field: 'time', value: localTime },
  ],
  gates: bothSigned,
  members: (page) => ({
    fields: {
      ...page.pick('project', 'site', 'date', 'time', 'task', 'work_supervisor', 'method_title', 'addendum_date'),
      ...page.pick('sequence', 'plant', 'hazards', 'how_harm', 'controls', 'methodology'),
      ...page.pick('assessor_name', 'supervisor_name'),
      signatures: signatures(page),
    },
    evidence: page.answer('evidence'),
  }),
  submitLabel: 'Save / Submit FORM 013',
  saved: "FORM 013 saved successfully!\n\nNow select operatives and click 'Send for Signatures'.",
  actions: { ...suggestions(addendumWording), aiSuggestSequence, aiCleanUp },
  ...followedBySignatures(addendumWording),
};
