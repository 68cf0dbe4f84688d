import { formatDay } from './dates.ts';

/**
 * A field shows only as much as fits into it, and on paper nobody can scroll. So while the page is printed,
 * each field gives its place to its whole text, and each sheet says what it belongs to.
 */

const typedFields =
  'textarea, select, input:is([type="text"], [type="email"], [type="tel"], [type="url"], [type="number"], [type*="date"], [type="time"], :not([type]))';

/** Added to a form's address, it makes the form print as a blank to fill in by hand, until somebody begins to use it. */
export const asBlank = '#blank';
const isBlank = () => location.hash === asBlank;

function endBlank({ type, target }: Event) {
  const begins = type === 'input' || (target as Element).closest('button:not([data-do=print], [data-action=print])');
  if (begins && isBlank()) history.replaceState(history.state, '', location.pathname + location.search);
}

/** `sheetHeading` is asked at each printing: the form's name and its site. */
export function readyForPaper(sheetHeading: () => string = () => document.title) {
  let takeBack: (() => void) | undefined;
  addEventListener('beforeprint', () => {
    takeBack?.();
    const { title } = document;
    const heading = isBlank() ? title : sheetHeading();
    document.body.classList.toggle('bv-blank', isBlank());
    const added = [sheetStyle(heading), ...[...document.querySelectorAll<Field>(typedFields)].flatMap(writeOut)];
    // Older browsers know no page margins of ours; their own header shows the title and the page number.
    document.title = heading;
    takeBack = () => {
      for (const element of added) element.remove();
      document.body.classList.remove('bv-blank');
      document.title = title;
      takeBack = undefined;
    };
  });
  addEventListener('afterprint', () => takeBack?.());
  for (const type of ['input', 'click']) document.addEventListener(type, endBlank, { capture: true });
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** An empty field stays as it is, to be filled in by hand. */
function writeOut(field: Field): HTMLElement[] {
  if (!field.value || field.closest('.bv-noPrint') || field.hidden) return [];
  const text = document.createElement('div');
  text.className = `${field.className} bv-onPaper`;
  text.textContent = isBlank() ? '\u00a0' : wordsOf(field);
  field.after(text);
  return [text];
}

function wordsOf(field: Field) {
  if (field instanceof HTMLSelectElement) return [...field.selectedOptions].map(({ text }) => text).join(', ');
  if (!field.type.startsWith('date')) return field.value;
  const [day, ...time] = field.value.split('T');
  return [formatDay(day), ...time].join(' ');
}

function sheetStyle(heading: string) {
  const style = document.createElement('style');
  const quoted = heading.replace(/[^\p{L}\p{N} ]/gu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `);
  style.textContent = `@page { @top-left { content: "${quoted}"; font: 8pt sans-serif; } }`;
  return document.head.appendChild(style);
}
