import { utcDay } from '../../ui/dates.ts';
import { buttons, siteField } from '../common.ts';
import type { FormDefinition } from '../engine/definition.ts';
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
import { attendees } from '../risk/attendees.ts';
import { signatureRequests } from '../risk/signatures.ts';
import { workpointWording } from '../risk/suggestions.ts';

export const form014: FormDefinition = {
  code: 'FORM_014',
  formName: 'FORM_014_Workpoint_Risk_Assessment',
  element: 'form014',
  pageTitle: 'Brontavel - FORM 014 Workpoint Risk Assessment',
  title: 'FORM 014 - Workpoint Risk Assessment',
  subtitle: 'Supervisor signs → select operatives → send to Operatives Portal → tracker shows signed/pending',
  sections: [
    {
      parts: [
        {
          kind: 'note',
          text: 'Brontavel will auto-capture date/time + GPS. Use the hazard ticks to speed up RA. Once the supervisor signs, you can select operatives and push signatures to their portal.',
        },
        { name: 'project', label: 'Project', required: true, width: 4 },
        { name: 'date', label: 'Date', type: 'date', required: true, width: 4 },
        { name: 'task', label: 'Task', required: true, width: 4 },
        { name: 'work_supervisor', label: 'Work Supervisor', required: true },
        {
          ...siteField('site', 'Site / Location'),
          hint: 'From the site list kept on this device. It also decides which operatives can be asked to sign.',
        },
      ],
    },
    {
      heading: 'Mark Each Hazard / Activity as Appropriate',
      aside: 'Tick hazards → AI can suggest controls/methodology',
      parts: [
        hazards,
        buttons(['aiSuggestControls', 'AI Suggest Controls'], ['aiSuggestMethodology', 'AI Suggest Methodology']),
        howHarm,
        controls,
        { name: 'methodology', label: 'Methodology (key steps to take)', type: 'textarea', lines: 8, width: 12 },
      ],
    },
    signatureSection("Risk Assessor's Printed Name", 'Supervisor Printed Name'),
    {
      heading: 'Attendees - Operative Signatures (Streamlined)',
      aside: 'Select names → send to portal → tracker updates (no typing)',
      parts: [
        signatureRequests({
          lines: 9,
          hint: 'Loads from site operative list. Operatives sign in their portal with finger.',
          trackerLabel: 'Signature Tracker (Live)',
          rule: 'Rule: supervisor must sign first, and you must save once to get a **form_instance_id**.',
          printed: 'attendees',
        }),
      ],
    },
    {
      heading: 'Attendees (Print View)',
      aside: 'Auto-generated from tracker later',
      parts: [attendees('attendees', 9)],
    },
  ],
  dates: [{ field: 'date', value: utcDay }],
  gates: bothSigned,
  members: (page) => ({
    fields: {
      ...page.pick('project', 'date', 'task', 'work_supervisor', 'site'),
      ...page.pick('hazards', 'how_harm', 'controls', 'methodology', 'assessor_name', 'supervisor_name'),
      signatures: signatures(page),
    },
  }),
  submitLabel: 'Save / Submit FORM 014',
  saved: "FORM 014 saved successfully!\n\nNow select operatives and click 'Send for Signatures'.",
  actions: suggestions(workpointWording),
  ...followedBySignatures(workpointWording),
};
