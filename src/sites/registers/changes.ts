import { asText } from '../../runtime/text.ts';
import { askForm, type FormField } from '../../ui/ask-form.ts';
import { whileBusy } from '../../ui/busy.ts';
import { chooseFiles } from '../../ui/choose-files.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { site } from '../profile/open-site.ts';
import { siteOperatives, tickByName } from './prompts.ts';

/** What the buttons of a register change, and how the user is asked for it. */

export interface Change<Item> {
  label: string;
  /** The last part of the request's path. */
  path: string;
  /** What to ask. A text in their place says why nothing can be asked. */
  prompts?: (item: Item) => readonly Prompt[] | string;
  confirm?: string;
  /** What the button that sends says, if not the label; `decline` where "Cancel" could be taken for it. */
  verb?: string;
  decline?: string;
  /** Sends all that the questions ask, also what nobody touched: that is read anew first. */
  isEdit?: boolean;
  /** Ends something: it stands apart in the menu. */
  isDestructive?: boolean;
  /** The kinds of file that may be chosen, if the change takes one. */
  accept?: string;
  /** Fields that nobody is asked for. */
  fields?: () => object;
  progress: string;
  done: string | ((reply: Record<string, unknown>) => string);
  failure: string;
  /** Told in place of the register's own text when the entry has no key. */
  missingRef?: string;
  /** What is loaded again afterwards: both unless told otherwise. */
  reloads?: readonly ('list' | 'activity')[];
}

export interface Prompt extends FormField {
  /** The site's operatives stand below the field, to be ticked by name. */
  namesOperatives?: boolean;
  /** Makes the value to send out of the answer. Unless told otherwise that is the text, or null when it is blank. */
  read?: (answer: string, answers: Record<string, string>) => unknown;
}

interface Making<Item> {
  item: Item;
  /** The entry's or the site's name. */
  about: string;
  button: HTMLButtonElement;
  /** The entry as it is now, if it can be found. */
  readAnew: () => Promise<Item | undefined>;
  send: (fields: object) => Promise<void>;
}

/** Asks what the change needs and sends it. False when the user thought better of it: then nothing was sent. */
export async function makeChange<Item>(change: Change<Item>, { item, about, button, readAnew, send }: Making<Item>) {
  const promptsFor = (entry: Item) => {
    const prompts = change.prompts?.(entry) ?? [];
    if (typeof prompts === 'string') throw new Error(prompts);
    return prompts;
  };
  const prompts = promptsFor(item);
  let latest: readonly Prompt[] = [];
  const { label, verb = label, confirm, decline, isDestructive, accept, progress } = change;
  const sendWith = (answers: Record<string, string>, file?: unknown) =>
    send({ ...valuesOf(prompts, latest, answers), ...change.fields?.(), ...(accept && { file }) });

  if (prompts.length > 0) {
    const fields = (await whileBusy(button, 'Loading…', () => withOperatives(prompts))) ?? [];
    if (accept) fields.push({ name: 'file', label: 'File', type: 'file', accept, required: 'Choose a file.' });
    const answers = await askForm({
      title: confirm ?? label,
      about,
      fields,
      verb,
      sending: progress,
      ...(change.isEdit && {
        async readAnew() {
          const entry = await readAnew();
          latest = entry ? promptsFor(entry) : [];
          return Object.fromEntries(latest.map(({ name, value }) => [name, value]));
        },
      }),
      send: (typed, entries) => sendWith(typed, entries.get('file')),
    });
    return answers !== null;
  }

  if (confirm && !(await askYesNo(confirm, { about, verb, isDestructive, ...(decline && { decline }) }))) return false;
  const [file] = accept ? await chooseFiles({ accept }) : [];
  if (accept && !file) return false;
  await whileBusy(button, progress, () => sendWith({}, file));
  return true;
}

/** Each question reads its answer; what the entry says already is read as the entry has it. */
const valuesOf = (prompts: readonly Prompt[], latest: readonly Prompt[], answers: Record<string, string>) =>
  Object.fromEntries(
    prompts.map((prompt) => {
      const { name } = prompt;
      const answer = asText(answers[name] ?? prompt.value);
      const { read = textOrNull } = latest.find((known) => known.name === name && known.value === answer) ?? prompt;
      return [name, read(answer, answers)];
    }),
  );

const textOrNull: NonNullable<Prompt['read']> = (answer) => answer || null;

async function withOperatives(prompts: readonly Prompt[]): Promise<FormField[]> {
  const operatives = prompts.some(({ namesOperatives }) => namesOperatives) ? await siteOperatives() : [];
  return prompts.map((prompt) => (prompt.namesOperatives ? { ...prompt, help: tickByName(operatives) } : prompt));
}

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
