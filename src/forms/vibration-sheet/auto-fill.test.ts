/*
 * Runs autoFill on rows of a record sheet against a library of three tools, and classifyToolByName
 * on bare names. The table lays a few fields over an empty row and compares the magnitude, the
 * toast, the profile line and the magnitude to be learned. Its cases turn on two things: what the
 * library and the device know of the tool, and who put the present magnitude there for which tool.
 */
import { expect, test } from 'vitest';
import { autoFill, type ToolUse } from './auto-fill.ts';
import { classifyToolByName } from './tools.ts';

/**
 * A magnitude, null and 0: magnitudeOf reads the last two alike as not known. The id 7 is a number
 * while a row holds '7', so the match depends on keyOf making text of it. 'needle gun' has no
 * profile of its own and takes the range of 'unknown': (2.5 + 10) / 2 = 6.25, rounded up to 6.3.
 */
const tools = [
  { id: 'saw', name: 'Cut Off Saw', category: 'cutoff_saw', vibration_ms2: 3.3 },
  { id: 'breaker', name: 'Breaker', category: 'breaker', vibration_ms2: null },
  { id: 7, name: 'Scabbler', category: 'needle gun', vibration_ms2: 0 },
];
/**
 * Without a tool, autoFill classifies this label instead, and 'Select tool...' matches no
 * category.
 */
const empty: ToolUse = { toolKey: '', toolLabel: 'Select tool...', magnitude: '', controls: '', rotation: '' };
const filled = 'AI: filled magnitude from tool library.';
const suggested = 'AI: suggested magnitude based on tool type (edit if needed).';

// The columns after the title: fields of the row, what was learned, then the expected magnitude,
// toast, profile line and lesson. An undefined lesson means that nothing may be remembered, as for
// '0.0': it is not the unset '0', so it stays, but it is not above zero either.
test.each<
  [string, Partial<ToolUse>, Parameters<typeof autoFill>[2], string, string | undefined, string, number | undefined]
>([
  ['a tool of the library', { toolKey: 'saw' }, {}, '3.3', filled, 'AI profile: CUTOFF_SAW | magnitude: 3.3 m/s²', 3.3],
  [
    'a tool without a magnitude',
    { toolKey: 'breaker' },
    {},
    '13',
    suggested,
    'AI profile: BREAKER | magnitude: 13 m/s²',
    13,
  ],
  [
    'a learned tool',
    { toolKey: 'breaker' },
    { breaker: { vibration_ms2: 9.5 } },
    '9.5',
    filled,
    'AI profile: BREAKER | magnitude: 9.5 m/s² | learned',
    9.5,
  ],
  [
    'a tool that the company has measured anew since',
    { toolKey: 'saw' },
    { saw: { vibration_ms2: 2.1, library_ms2: 2.1 } },
    '3.3',
    filled,
    'AI profile: CUTOFF_SAW | magnitude: 3.3 m/s²',
    3.3,
  ],
  [
    'a category of the company',
    { toolKey: '7' },
    {},
    '6.3',
    suggested,
    'AI profile: NEEDLE GUN | magnitude: 6.3 m/s²',
    6.3,
  ],
  ['no tool', {}, {}, '6.3', suggested, 'AI profile: UNKNOWN | magnitude: 6.3 m/s²', undefined],
  [
    'a typed value',
    { toolKey: 'saw', magnitude: '4.1', origin: { by: 'person', toolKey: 'saw' } },
    {},
    '4.1',
    undefined,
    'AI profile: CUTOFF_SAW | magnitude: 4.1 m/s²',
    4.1,
  ],
  [
    'a value typed before the tool was chosen',
    { toolKey: 'saw', magnitude: '4.1', origin: { by: 'person', toolKey: '' } },
    {},
    '4.1',
    undefined,
    'AI profile: CUTOFF_SAW | magnitude: 4.1 m/s²',
    4.1,
  ],
  [
    'a value typed for another tool',
    { toolKey: 'breaker', magnitude: '4.1', origin: { by: 'person', toolKey: 'saw' } },
    {},
    '4.1',
    'Check the magnitude: it was typed for another tool.',
    'AI profile: BREAKER | magnitude: 4.1 m/s²',
    undefined,
  ],
  [
    'a value filled in for another tool',
    { toolKey: 'breaker', magnitude: '3.3', origin: { by: 'library', toolKey: 'saw', libraryMagnitude: 3.3 } },
    {},
    '13',
    suggested,
    'AI profile: BREAKER | magnitude: 13 m/s²',
    13,
  ],
  [
    'a value filled in before the library had a newer one',
    { toolKey: 'saw', magnitude: '2.1', origin: { by: 'library', toolKey: 'saw', libraryMagnitude: 2.1 } },
    { saw: { vibration_ms2: 2.1, library_ms2: 2.1 } },
    '3.3',
    filled,
    'AI profile: CUTOFF_SAW | magnitude: 3.3 m/s²',
    3.3,
  ],
  [
    'a typed zero',
    { toolKey: 'saw', magnitude: '0.0', origin: { by: 'person', toolKey: 'saw' } },
    {},
    '0.0',
    undefined,
    'AI profile: CUTOFF_SAW | magnitude: 0.0 m/s²',
    undefined,
  ],
])('fills %s', (_, given, learned, magnitude, toast, profileLine, lesson) => {
  const result = autoFill({ ...empty, ...given }, tools, learned);
  expect([result.use.magnitude, result.toast, result.profileLine, result.lesson?.magnitude]).toEqual([
    magnitude,
    toast,
    profileLine,
    lesson,
  ]);
});

// The first call fills the empty controls with the breaker's advice. The second finds that text
// among the profiles and replaces it, while the sentence about Ann equals no profile's rotation.
test('advice that a person wrote is kept, suggested advice follows the tool', () => {
  const breaking = autoFill({ ...empty, toolKey: 'breaker', rotation: 'Swap with Ann at ten' }, tools, {}).use;
  const { use } = autoFill({ ...breaking, toolKey: 'saw' }, tools, {});
  expect(use.rotation).toBe('Swap with Ann at ten');
  expect(use.controls).toBe(
    '- Correct blade selection and RPM\n- Keep blades sharp and avoid binding\n' +
      '- Use wet cutting where possible to reduce effort\n- Rotate tasks, micro-breaks',
  );
});

// Several names fit two categories, so these rows pin the order of the checks: 'SDS breaker' is a
// breaker before it is an SDS, and 'angle' wins over 'cut' with 'saw'.
test.each([
  ['SDS breaker', 'breaker'],
  ['Angle cutting saw', 'grinder'],
  ['SDS Combi (general)', 'sds'],
  ['Makita circular saw, cutter', 'cutoff_saw'],
  ['STIHL TS 420', 'cutoff_saw'],
  ['Stihl leaf blower', 'unknown'],
  ['57mm HF unit', 'poker'],
  ['Wheelbarrow', 'unknown'],
])('%s is a %s', (name, category) => expect(classifyToolByName(name)).toBe(category));
