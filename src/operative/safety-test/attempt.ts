import { type BankQuestion, CORE_SUBJECTS, type Subjects, TRADE_SUBJECTS } from './questions.ts';
import { type Question, QUESTIONS_IN_A_TEST } from './records.ts';

/** Drawing the questions of one attempt. */

function shuffled<T>(items: T[]): T[] {
  const left = [...items];
  return items.map(() => left.splice(Math.floor(Math.random() * left.length), 1)[0]!);
}

function asked(subject: string, [text, ...answers]: BankQuestion): Question {
  const options = shuffled(answers);
  return { subject, text, options, right: options.indexOf(answers[0]) };
}

const twoOfEach = (subjects: Subjects) =>
  Object.entries(subjects).map(([subject, bank]) =>
    shuffled(bank)
      .slice(0, 2)
      .map((question) => asked(subject, question)),
  );

/** Two of each trade subject and one of each core subject; second core questions fill the rest. */
export function drawQuestions(occupation: string): Question[] {
  const trade = twoOfEach(TRADE_SUBJECTS[occupation] ?? {}).flat();
  const core = twoOfEach(CORE_SUBJECTS);
  const firsts = core.flatMap((pair) => pair.slice(0, 1));
  const seconds = shuffled(core.flatMap((pair) => pair.slice(1)));
  return shuffled([...trade, ...firsts, ...seconds].slice(0, QUESTIONS_IN_A_TEST));
}
