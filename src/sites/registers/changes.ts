import { asText } from '../../runtime/text.ts';
import { chooseFiles } from '../../ui/choose-files.ts';
import { askInTurn, askYesNo } from '../../ui/dialogs.ts';
import { site } from '../profile/open-site.ts';

/** What the buttons of a register change, and how the user is asked for it. */

export interface Change<Item> {
  label: string;
  /** On a phone it waits behind "More". */
  isRare?: boolean;
  /** The last part of the request's path. */
  path: string;
  /** What to ask, one question after the other. A text in their place says why nothing can be asked. */
  prompts?: (item: Item) => readonly Prompt[] | string;
  confirm?: string;
  file?: { accept: string; fromCamera?: boolean };
  /** Fields that nobody is asked for. */
  fields?: () => object;
  progress: string;
  done: string | ((reply: any) => string);
  failure: string;
  /** Told in place of the register's own text when the entry has no key. */
  missingRef?: string;
  /** What is loaded again afterwards: both unless told otherwise. */
  reloads?: readonly ('list' | 'activity')[];
}

export interface Prompt {
  field: string;
  text: string;
  answer?: string;
  /** The answer is known, so nobody is asked. */
  isGiven?: boolean;
  /** Told when nothing was entered; then nothing is sent. */
  required?: string;
  /** Makes the value to send out of the answer. Unless told otherwise that is the text, or null when it is blank. */
  read?: (answer: string) => unknown;
}

/** Ends a change with a text to show. */
export class Stop extends Error {}

interface Given {
  fields: object;
  /** As they were typed, to be offered again when the change does not get through. */
  answers: readonly string[];
}

/** What the user wants to send, or null when the user thought better of it. */
export async function askForChange<Item>(
  change: Change<Item>,
  item: Item,
  earlier?: readonly string[],
): Promise<Given | null> {
  const prompts = change.prompts?.(item) ?? [];
  if (typeof prompts === 'string') throw new Stop(prompts);
  const answers = await answersTo(prompts, earlier);
  if (!answers) return null;
  const values = readAnswers(prompts, answers);
  if (change.confirm && !(await askYesNo(change.confirm))) return null;
  const file = change.file && (await chooseFiles(change.file))[0];
  if (change.file && !file) return null;
  return { fields: { ...values, ...change.fields?.(), ...(file && { file }) }, answers };
}

function readAnswers(prompts: readonly Prompt[], answers: readonly string[]) {
  const values: Record<string, unknown> = {};
  for (const [position, { field, required, read = textOrNull }] of prompts.entries()) {
    const value = read(asText(answers[position]));
    const isBlank = value === null || (Array.isArray(value) && value.length === 0);
    if (required && isBlank) throw new Stop(required);
    values[field] = value;
  }
  return values;
}

function answersTo(prompts: readonly Prompt[], earlier: readonly string[] = []) {
  if (prompts.every(({ isGiven }) => isGiven)) return prompts.map(({ answer = '' }) => answer);
  return askInTurn(
    prompts.map(({ text, answer, required }, position) => ({
      text,
      answer: earlier[position] ?? answer,
      isRequired: Boolean(required),
    })),
  );
}

const textOrNull = (answer: string) => answer || null;

export const startsWithYes = (answer: string) => answer.toLowerCase().startsWith('y');

/** "12, abc, 7x" names the operatives 12 and 7. */
export const readIds = (answer: string) =>
  answer
    .split(',')
    .map((piece) => Number.parseInt(piece, 10))
    .filter((id) => !Number.isNaN(id));

/** Who is offered as the one who issues or reports something. */
export const ownName = () => asText(site.me?.user?.email) || asText(site.me?.user?.name);

/** A body with a file is a form; its blank fields stay away. */
export function asBody(fields: object): object {
  if (!Object.values(fields).some((value) => value instanceof File)) return fields;
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) {
    if (value !== null && value !== undefined) form.set(name, value instanceof File ? value : String(value));
  }
  return form;
}
