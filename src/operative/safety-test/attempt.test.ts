import { expect, test } from 'vitest';
import { drawQuestions } from './attempt.ts';
import { CORE_SUBJECTS, TRADE_SUBJECTS } from './questions.ts';
import { OCCUPATIONS } from './topics.ts';

test.each(OCCUPATIONS)('the test for %s has twenty questions, one or two of every subject', (occupation) => {
  const subjects = { ...CORE_SUBJECTS, ...TRADE_SUBJECTS[occupation] };
  const questions = drawQuestions(occupation);
  expect(new Set(questions.map(({ text }) => text)).size).toBe(20);
  for (const [name, bank] of Object.entries(subjects)) {
    const asked = questions.filter(({ subject }) => subject === name);
    expect([1, 2]).toContain(asked.length);
    for (const { text, options, right } of asked)
      expect(options[right]).toBe(bank.find(([question]) => question === text)![1]);
  }
});

test('two attempts differ, and the right answer has no fixed place', () => {
  const [one, other] = [drawQuestions('general'), drawQuestions('general')];
  expect(one.map(({ text }) => text)).not.toEqual(other.map(({ text }) => text));
  expect(new Set([...one, ...other].map(({ right }) => right)).size).toBeGreaterThan(2);
});
