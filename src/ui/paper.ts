import { formatDay } from './dates.ts';

/**
 * A field shows only as much as fits into it, and on paper nobody can scroll. So while the page is printed,
 * each field gives its place to its whole text, and each sheet says what it belongs to.
 */

const typedFields =
  'textarea, select, input:is([type="text"], [type="email"], [type="tel"], [type="url"], [type="number"], [type*="date"], [type="time"], :not([type]))';

/** `sheetHeading` is asked at each printing: the form's name and its site. */
export function readyForPaper(sheetHeading: () => string = () => document.title) {
  let takeBack: (() => void) | undefined;
  addEventListener('beforeprint', () => {
    takeBack?.();
    const { title } = document;
    const heading = sheetHeading();
    const added = [sheetStyle(heading), ...[...document.querySelectorAll<Field>(typedFields)].flatMap(writeOut)];
    // Older browsers know no page margins of ours; their own header shows the title and the page number.
    document.title = heading;
    takeBack = () => {
      for (const element of added) element.remove();
      document.title = title;
      takeBack = undefined;
    };
  });
  addEventListener('afterprint', () => takeBack?.());
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** An empty field stays as it is, to be filled in by hand. */
function writeOut(field: Field): HTMLElement[] {
  if (!field.value || field.closest('.bv-noPrint') || field.hidden) return [];
  const text = document.createElement('div');
  text.className = `${field.className} bv-onPaper`;
  text.textContent = wordsOf(field);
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
