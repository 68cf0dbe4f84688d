import { laterBy, localDay, localTime } from '../../ui/dates.ts';
import type { Check, Field, Group, Note, QualityPage } from './definition.ts';

/** The words in which the forms are written. A label that ends in a star is that of a required field. */

type More = Partial<Field>;
type Option = string | readonly [value: string, text: string];

/** "Supply Voltage (V)" is `supplyVoltageV`. Kept records go by these names: a reworded label needs its old `name`. */
export const nameOf = (label: string) =>
  (label.toLowerCase().match(/[a-z\d]+/g) ?? [])
    .slice(0, 6)
    .map((word, position) => (position === 0 ? word : word[0]!.toUpperCase() + word.slice(1)))
    .join('');

const fieldOf =
  (type: Field['type'], usual: More) =>
  (label: string, more: More = {}): Field => ({
    name: nameOf(label),
    label: label.replace(/\*$/, ''),
    required: label.endsWith('*') || undefined,
    type,
    ...usual,
    ...more,
  });

export const text = fieldOf('text', { width: 4 });
export const number = fieldOf('number', { width: 4 });
export const date = fieldOf('date', { width: 4 });
export const time = fieldOf('time', { width: 4 });
export const dateAndTime = fieldOf('datetime-local', { width: 4 });
export const longText = fieldOf('textarea', { width: 12 });
export const tick = fieldOf('tick', { width: 12 });

/** Stands for no answer. */
export const select: Option = ['', 'Select...'];

export const choice = (label: string, options: readonly Option[], more?: More) =>
  fieldOf('choice', {
    width: 4,
    options: options.map((option) => (typeof option === 'string' ? [option, option] : option)),
  })(label, more);

export const passOrFail = [
  ['pass', '✅ Pass'],
  ['fail', '❌ Fail'],
] as const;

export const ticks = (label: string | undefined, labels: readonly string[], width: Field['width'] = 6): Group => ({
  kind: 'group',
  label,
  fields: labels.map((words) => tick(words, { width })),
});

export const note = (words: string, more: Partial<Note> = {}): Note => ({ kind: 'note', text: words, ...more });

export const inDays = (days: number) => (now: Date) => localDay(laterBy(days, now));
export const today = inDays(0);
export const thisMinute = (now: Date) => `${localDay(now)}T${localTime(now)}`;
/** The 29th of February gives the 1st of March. */
export const inOneYear = (now: Date) => localDay(new Date(now.getFullYear() + 1, now.getMonth(), now.getDate()));

export const allRequired: Check = {
  fails: (page) => page.missing().length > 0,
  alert: '❌ Please complete all required fields',
  leadsTo: (page) => page.missing()[0]!.id,
};

export const signed = (alert: string): Check => ({ fails: (page) => !page.isSigned(), alert, leadsTo: 'signaturePad' });

export const ticked = (name: string, alert: string): Check => ({
  fails: (page) => !page.isTicked(name),
  alert,
  leadsTo: name,
});

export const answered = (name: string, alert: string): Check => ({
  fails: (page) => !page.value(name).trim(),
  alert,
  leadsTo: name,
});

export const enoughPhotos = (least: number, alert: string): Check => ({
  fails: (page: QualityPage) => page.photos().length < least,
  alert,
  leadsTo: 'photoInput',
});

/** A record does not say that all is well beside a check that failed. */
export const noneFailed = (name: string, allWell: string, words: string): Check => ({
  fails: (page) => page.value(name) === allWell && page.root.querySelector('[value="fail"]:checked') !== null,
  alert: `❌ A check says “Fail”, and the result says “${words}”. Correct whichever is wrong.`,
  leadsTo: name,
});

export const keptHere = 'Kept on this device only. Print it or save it as PDF to file it.';

/** Paragraphs of a message. */
export const told = (...paragraphs: string[]) => paragraphs.join('\n\n');

export const listed = (title: string, ...items: string[]) => [title, ...items.map((item) => `• ${item}`)].join('\n');

export const save = { label: '💾 Save', told: '💾 Draft saved' };
export const saveDraft = { label: '💾 Save Draft', told: '💾 Draft saved locally' };
