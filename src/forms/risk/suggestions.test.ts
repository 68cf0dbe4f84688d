import { expect, test } from 'vitest';
import {
  addendumWording,
  cleanedUp,
  suggestedControls,
  suggestedMethodology,
  workpointWording,
} from './suggestions.ts';

test.each([
  [
    'in the order of the rules, not of the ticks',
    addendumWording,
    ['Hot Works', 'Buried Services'],
    '- Permit to dig if required; CAT & Genny scan; mark out\n- Trial holes/hand dig in service zones\n- Hot works permit if required; fire watch; extinguishers; post checks',
  ],
  [
    'once for two hazards of one rule',
    addendumWording,
    ['Flammable Substances', 'Hazardous Substances'],
    '- COSHH assessment briefed; correct PPE; safe storage; spill kit',
  ],
  [
    'nothing for a hazard without a rule',
    addendumWording,
    ['Hand Tools'],
    '- Tick hazards and Brontavel will suggest controls.',
  ],
  [
    'in the words of the other form',
    workpointWording,
    ['Buried Services', 'Hot Works'],
    '- Permit to dig if required; CAT & Genny scan; mark out services\n- Hand dig/trial holes in service zones\n- Hot works permit if required; fire watch; extinguishers; post checks',
  ],
])('suggests controls %s', (_, wording, ticked, text) => expect(suggestedControls(wording, ticked)).toBe(text));

test.each([
  [
    addendumWording,
    'Excavations',
    '',
    '1) Brief operatives: confirm scope for "the task", review method statement + addendum + RA.\n\n3) Excavation controls: support/batter, barriers, safe access/egress, daily checks.\n\n8) Completion: tidy area, remove waste, record evidence, close out & sign off.',
  ],
  [
    workpointWording,
    'Moving Plant',
    'Lay $& kerbs',
    '1) Brief operatives: confirm scope for "Lay $& kerbs", review RA and controls.\n\n4) Plant: banksman, exclusion zones, agreed routes, pre-start checks.\n\n8) Completion: tidy, remove waste, record evidence, close out & sign off.',
  ],
])('suggests the steps that belong to the job', (wording, hazard, task, text) =>
  expect(suggestedMethodology(wording, [hazard], task)).toBe(text),
);

test('cleaning up keeps one blank line between paragraphs', () => {
  expect(cleanedUp('\n\n First  \r\n\r\n\r\n\r\nsecond \t\n')).toBe('First\n\nsecond');
});
