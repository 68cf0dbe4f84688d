/*
 * Builds a safety text, checks and kit for a job from fixed lists, without a request. Keywords are
 * looked for in the work type regardless of case, so its wording decides the outcome. The results
 * are plain lists that merge can add to what the job already has.
 */
import type { JobOrder, WorksPack } from './records.ts';

/** Starters by rule, from the type of work. */

export function starterRams({ workType, locationText }: Pick<JobOrder, 'workType' | 'locationText'>) {
  // The empty first entry becomes a blank line before the cable note.
  const cableWorks = ['', 'Cable works: confirm service scan, isolation, safe digging, test records.'];
  return [
    `Work Type: ${workType}`,
    `Location: ${locationText}`,
    '',
    'Controls (starter):',
    '- Briefing before start',
    '- Check permits / TM as required',
    '- Confirm isolation where applicable',
    '- PPE + safe systems',
    '- Before photos',
    '- QA checks',
    '- After photos',
    '- Leave safe',
    ...(workType.toLowerCase().includes('cable') ? cableWorks : []),
    '',
  ].join('\n');
}

export const defaultChecks = {
  pre: [
    'Briefed crew & confirmed scope',
    'Checked drawings / location confirmed',
    'Service scan / hazards reviewed',
    'TM requirement confirmed',
  ],
  post: ['Work completed to spec', 'Reinstatement checked', 'Before/after photos captured', 'Left safe and clear'],
};

const kitByKeyword: Record<string, WorksPack['kit']> = {
  lighting: {
    tools: ['Insulated hand tools', 'Lamp tester / meter', 'Steps/ladder (if suitable)'],
    plant: ['Van'],
    materials: ['Lamp / LED unit', 'Fixings', 'Connector blocks'],
  },
  sign: {
    tools: ['Hand tools', 'Drill', 'Fixings kit'],
    plant: ['Van'],
    materials: ['Sign face / plate', 'Bolts & brackets'],
  },
  cable: {
    tools: ['Cable cutters', 'Crimp kit', 'Test meter'],
    plant: ['Van', 'Generator (if required)'],
    materials: ['Cable', 'Glands', 'Lugs', 'Heat shrink'],
  },
};
const generalKit = { tools: ['Hand tools', 'Test meter'], plant: ['Van'], materials: ['Consumables'] };

/**
 * The first keyword found wins: 'Lighting fault repair' gets the lighting kit, while 'Column
 * installation' matches none and gets generalKit. The result is a shared object, so copy from it
 * and do not change it.
 */
export const kitFor = (workType: string) =>
  Object.entries(kitByKeyword).find(([keyword]) => workType.toLowerCase().includes(keyword))?.[1] ?? generalKit;

/** Adds the suggestions to each list of the same name, once. */
export function merge<List extends string>(lists: Record<NoInfer<List>, string[]>, suggested: Record<List, string[]>) {
  // A Set keeps first occurrences in order, so existing entries stay ahead of new ones. ['Van']
  // with ['Van', 'Generator (if required)'] gives two entries.
  for (const name of Object.keys(suggested) as List[]) lists[name] = [...new Set([...lists[name], ...suggested[name]])];
}
