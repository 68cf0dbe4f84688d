/** A document that the stand-in writes in place of an AI service, and the forms in which screens ask for it. */

export interface Paper {
  title: string;
  /** Names and values under the title. One without a value is left out. */
  facts?: Record<string, string | undefined>;
  sections: readonly PaperSection[];
}

/** Whose document it is. */
export interface Letterhead {
  company: string;
  /** A data URL: the document is complete without a network. */
  logo?: string;
}

/**
 * Every part but the heading may be absent, and both forms write those present in the order text,
 * items, steps, table.
 */
export interface PaperSection {
  heading: string;
  text?: string;
  items?: readonly string[];
  steps?: readonly string[];
  /** The first row holds the headings. */
  table?: readonly (readonly string[])[];
}

export const standInNotice =
  'Made by the local stand-in from fixed rules, not by an AI. A competent person must check it before it is used.';

/**
 * Numeric references serve in text and in quoted attributes alike: "<" becomes "&#60;". One pass
 * over the text means that the ampersands it adds are not escaped again.
 */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * Shared by both forms. An empty value is dropped just as a missing one is.
 */
const factsOf = ({ facts = {} }: Paper) =>
  Object.entries(facts).flatMap(([name, value]) => (value ? [`${name}: ${value}`] : []));

/**
 * Takes the name first, so that the result can be handed straight to map. The text is escaped here
 * and must arrive unescaped, or its entities would show; the name is written as it is.
 */
const tag = (name: string) => (text: string) => `<${name}>${escapeHtml(text)}</${name}>`;

/**
 * Without a table the default leaves headings undefined, which also keeps the table element out.
 * The filter then removes the absent parts, so that they leave no "undefined" in the page.
 */
function sectionAsHtml({ heading, text, items, steps, table: [headings, ...rows] = [] }: PaperSection) {
  const row = (cells: readonly string[], name: string) => `<tr>${cells.map(tag(name)).join('')}</tr>`;
  return [
    tag('h2')(heading),
    text && tag('p')(text),
    items && `<ul>${items.map(tag('li')).join('')}</ul>`,
    steps && `<ol>${steps.map(tag('li')).join('')}</ol>`,
    headings && `<table>${row(headings, 'th')}${rows.map((cells) => row(cells, 'td')).join('')}</table>`,
  ].filter(Boolean);
}

/**
 * The pre-line rule matters to asHtml: it puts all facts into one paragraph, parted by line breaks
 * that would otherwise collapse into spaces.
 */
const style = `body { max-width: 52em; margin: 0 auto; padding: 16px; font: 15px/1.5 system-ui, sans-serif; color: #17202e }
header { display: flex; gap: 16px; align-items: center; font-size: 17px }
h1 { font-size: 22px; line-height: 1.25; border-bottom: 3px solid #ff7a00; padding-bottom: 8px } h2 { font-size: 17px; break-after: avoid }
p { white-space: pre-line } table { width: 100%; border-collapse: collapse; font-size: 14px } tr { break-inside: avoid }
th, td { padding: 8px 6px; border: 1px solid #b9c1ce; text-align: left; vertical-align: top } th { background: #f1f3f7 }`;

export const asHtml = (paper: Paper, { company, logo }: Letterhead) =>
  [
    '<!doctype html><html lang="en-GB"><meta charset="utf-8"><meta name="viewport" content="width=device-width">',
    `${tag('title')(paper.title)}<style>${style}</style>`,
    `<header>${logo ? `<img src="${escapeHtml(logo)}" alt="" height="56">` : ''}${tag('b')(company)}</header>`,
    tag('h1')(paper.title),
    tag('p')(factsOf(paper).join('\n')),
    tag('em')(standInNotice),
    ...paper.sections.flatMap(sectionAsHtml),
    '</html>',
  ].join('\n');

/**
 * Only markdown uses the level: "Risks" at level 2 becomes "## Risks". Its extra line break leaves
 * an empty line between heading and content once the lines are joined.
 */
const headingStyles = {
  plain: (heading: string) => heading.toUpperCase(),
  bold: (heading: string) => `**${heading}**`,
  markdown: (heading: string, level: number) => `${'#'.repeat(level)} ${heading}\n`,
};

/** A table's rows become lines, which a phone can show whatever its width. */
export function asLines(paper: Paper, headings: keyof typeof headingStyles, { company }: Letterhead) {
  const heading = headingStyles[headings];
  const bullet = (line: string) => `- ${line}`;
  // The first cell leads and the others carry their column's heading: under Hazard, Risk, Control,
  // the row Dust, High, Mask becomes "- Dust. Risk: High. Control: Mask". The index is moved by
  // one because the first cell has been taken off. Rows with nothing in any cell are skipped.
  const section = ({ text, items = [], steps = [], table: [names = [], ...rows] = [], ...part }: PaperSection) => [
    heading(part.heading, 2),
    ...(text ? [text] : []),
    ...items.map(bullet),
    ...steps.map((step, position) => `${position + 1}. ${step}`),
    ...rows
      .filter((cells) => cells.some(Boolean))
      .map(([first, ...cells]) => bullet([first, ...cells.map((cell, at) => `${names[at + 1]}: ${cell}`)].join('. '))),
  ];
  // Title, company and facts form one block, the notice the next, and each section one more. An
  // empty line parts the blocks.
  const blocks = [
    [heading(paper.title, 1), ...[`Company: ${company}`, ...factsOf(paper)].map(bullet)],
    [standInNotice],
    ...paper.sections.map(section),
  ];
  return blocks.map((lines) => lines.join('\n')).join('\n\n');
}
