import { isUnsigned, signature } from '../blocks/signature.ts';
import { ticks } from '../blocks/ticks.ts';
import { staysFilled } from '../common.ts';
import type { Field, FormDefinition, FormPage, Gate, Section } from '../engine/definition.ts';
import type { BoundSignatureRequests } from './signatures.ts';
import { harmSentence, HAZARDS, type RiskWording, suggestedControls, suggestedMethodology } from './suggestions.ts';

/** What the risk assessments have in common: hazards with suggestions, two signatures, requests to operatives. */

export const hazards = ticks({ name: 'hazards', label: 'Hazards', items: HAZARDS });

export const howHarm: Field = {
  name: 'how_harm',
  label: 'How Might These Hazards Cause Harm?',
  type: 'textarea',
  lines: 6,
};

export const controls: Field = {
  name: 'controls',
  label: 'Hazard Control Measures',
  type: 'textarea',
  lines: 6,
};

const pad = (name: string, label: string, surface: string) =>
  signature({ name, label, surface, status: `${surface}Status`, width: 6 });

export const signatureSection = (assessorLabel: string, supervisorLabel: string): Section => ({
  heading: 'Signatures',
  parts: [
    { name: 'assessor_name', label: assessorLabel, required: true },
    pad('signature_assessor', 'Risk Assessor Signature', 'sigAssessor'),
    { name: 'supervisor_name', label: supervisorLabel, required: true },
    pad('signature_supervisor', 'Supervisor Signature', 'sigSupervisor'),
  ],
});

export const bothSigned: Gate[] = [
  { when: isUnsigned('signature_assessor'), alert: 'Risk Assessor signature required.' },
  { when: isUnsigned('signature_supervisor'), alert: 'Supervisor signature required.' },
];

export const signatures = (page: FormPage) => ({
  assessor: page.value('signature_assessor'),
  supervisor: page.value('signature_supervisor'),
});

const getCheckedHazards = (page: FormPage): string[] => page.block('hazards').collect();

const suggested = new Map<string, string>();

/** What somebody has typed or changed stays. An untouched suggestion follows the hazards and the task that come after it. */
const isOpen = (page: FormPage, field: string) => ['', suggested.get(field)].includes(page.text(field));

function suggest(page: FormPage, field: string, text: string): boolean {
  if (!isOpen(page, field)) return false;
  page.set(field, text);
  suggested.set(field, page.text(field));
  return true;
}

export function suggestions(wording: RiskWording) {
  return {
    aiSuggestControls(page: FormPage) {
      const isWritten = suggest(page, 'controls', suggestedControls(wording, getCheckedHazards(page)));
      page.toast(
        isWritten
          ? 'AI suggested control measures (edit as needed).'
          : 'Control measures already filled (AI will not overwrite).',
      );
    },
    aiSuggestMethodology(page: FormPage) {
      const text = suggestedMethodology(wording, getCheckedHazards(page), page.value('task'));
      const isWritten = suggest(page, 'methodology', text);
      suggest(page, 'how_harm', harmSentence);
      page.toast(
        isWritten
          ? 'AI suggested methodology (edit to match the job).'
          : 'Methodology already filled (AI will not overwrite).',
      );
    },
  };
}

const requests = (page: FormPage) => page.block<BoundSignatureRequests>('signatureRequests');

/** The form stays filled after it was saved: now the operatives are asked to sign it. */
export const followedBySignatures = (
  wording: RiskWording,
): Pick<FormDefinition, keyof typeof staysFilled | 'changed' | 'taken' | 'afterwards'> => ({
  ...staysFilled,
  changed(page, name, { type }) {
    if (type !== 'change') return;
    if (name === 'site') requests(page).forgetSite();
    const { aiSuggestControls, aiSuggestMethodology } = suggestions(wording);
    if (name === 'hazards' && isOpen(page, 'controls')) aiSuggestControls(page);
    const hasMethodology = page.text('methodology') !== '' && isOpen(page, 'methodology');
    if (hasMethodology && ['hazards', 'task'].includes(name)) aiSuggestMethodology(page);
  },
  taken: (page, reply) => requests(page).saved(reply),
  afterwards: (page) => requests(page).refreshSignatureTracker(),
});
