import { PASS_MARK, type Question } from './records.ts';

/** `answers` holds the chosen option of each question. One that was left open is wrong. */
export function mark(questions: Question[], answers: (number | undefined)[]) {
  const marked = questions.map((question, index) => ({ ...question, given: answers[index] }));
  const subjects = [...new Set(marked.map(({ subject }) => subject))].map((name) => {
    const own = marked.filter(({ subject }) => subject === name);
    return { name, asked: own.length, missed: own.filter(({ given, right }) => given !== right) };
  });
  const score = marked.filter(({ given, right }) => given === right).length;
  return { score, passed: score >= PASS_MARK, subjects };
}

export type Result = ReturnType<typeof mark>;
