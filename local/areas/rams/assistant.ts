/*
 * Writes, reviews and edits RAMS documents and learns a company's headings from an existing one.
 * Writing cuts the request's single text into parts, builds a Work from them and lays it out under
 * the headings of a chosen template. Those templates come from the learning route, which keeps a
 * text's headings and not the text. Editing works on the HTML it is sent and returns the changed
 * HTML without storing it.
 */
import { parseHazards, parseSequence } from '../../../src/rams/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forStaff, found, refuse } from '../../area.ts';
import { asLines, escapeHtml, standInNotice } from '../../paper.ts';
import { textIn } from '../../reading.ts';
import { letterheadOf } from '../company/records.ts';
import { judge } from './judging.ts';
import { learnedTemplates } from './records.ts';
import { headingsIn, inStyleOf, type Work, writeRams } from './writing.ts';

/** What the AI safety hub asks about RAMS: write one, review one, learn a company's style, change a document. */

function generate(asked: AskedByUser) {
  const { body } = asked;
  // "Activity: Fit pipes", then a blank line and "Sequence: ...", then a blank line and "Hazards:
  // ..." gives three pieces. They are told apart by position and not by label, so Sequence has to
  // come before Hazards.
  const [scope = '', sequence = '', hazards = ''] = asText(body.risk_explanation)
    .replace(/^Activity:/, '')
    .split(/\n\n(?:Sequence|Hazards):/)
    .map(asText);
  if (!scope) throw refuse(400, 'The activity is missing');
  const trade = asText(body.trade_type);
  const template = body.template_id ? found(learnedTemplates(asked).get(body.template_id), 'Template') : undefined;
  // The use is counted after the check for a missing activity, so a request refused for that
  // reason does not raise it.
  if (template) learnedTemplates(asked).change(template.id, { use_count: template.use_count + 1 });
  const work: Work = {
    title: 'Risk Assessment and Method Statement',
    facts: { Template: template?.template_name },
    trade,
    scope,
    steps: parseSequence(sequence).map(({ title }) => title),
    hazards: parseHazards(hazards, trade).map(({ hazard, controls }) => ({ hazard, controls })),
  };
  const ai_analysis = asLines(inStyleOf(template?.headings ?? [], writeRams(work)), 'bold', letterheadOf(asked));
  return { ok: true, ai_analysis, trade_type: trade };
}

const cannotSee = 'The stand-in cannot read pictures. Paste the text instead.';

function review({ body }: AskedByUser) {
  const [text, trade_type] = [asText(body.rams_content), asText(body.trade_type)];
  if (!text) throw refuse(422, cannotSee);
  const { score, summary_text, findings } = judge(text);
  const gaps = findings.map(
    ({ severity, title, recommendation_text }) => `**${title}** (${severity})\n${recommendation_text}`,
  );
  // The score is divided by ten for the page: 85 from judge becomes 8.5.
  return {
    ok: true,
    compliance_score: score / 10,
    review: [summary_text, ...gaps].join('\n\n'),
    trade_type,
  };
}

async function learn(asked: AskedByUser) {
  const { file, rams_text, template_name } = asked.body;
  // An uploaded file wins over pasted text. If neither yields text, the request is refused before
  // a template is stored.
  const text = file instanceof File ? textIn(file.name, await file.bytes()) : asText(rams_text);
  if (!text) throw refuse(422, cannotSee);
  const { id } = learnedTemplates(asked).add({
    template_name: asText(template_name),
    headings: headingsIn(text),
    use_count: 0,
  });
  return { ok: true, template_id: String(id) };
}

/**
 * The quotes and a final full stop are optional and are left out of what is captured: Change "5 m"
 * to "6 m". gives 5 m and 6 m. The first part is as short as possible, so the line is cut at its
 * first "to" or "with".
 */
const replacement = /^(?:change|replace)\s+["“]?(.+?)["”]?\s+(?:to|with)\s+["“]?(.+?)["”]?\.?$/i;

/** "5 m" is no part of "1.5 m", "15 m", "-5 m", "5 mm" or "5 m²", and a figure none of a sign's code such as "&#38;". */
const standsAlone = (before: string, after: string) =>
  !/([\p{L}\p{N}−–-]|\d[.,:/]|&#?)$/u.test(before) && !/^([\p{L}\p{N}]|[.,:/–-]\d)/u.test(after);

/** Follows "Change A to B" in the text between the tags. What it cannot follow it says, and never pretends to have done. */
function follow(instructions: string, original: string) {
  // Each instruction works on the result of the one before. "Change A to B" followed by "Change B
  // to C" therefore turns A into C.
  let markup = original;
  const notes = instructions.split(/\s*\n\s*/).map((line) => {
    const [, old, wanted = ''] = replacement.exec(line) ?? [];
    const before = markup;
    // Splitting with a captured group leaves text at even positions and tags at odd ones: "<p>5
    // m</p>" gives "", "<p>", "5 m", "</p>", "". Tags and their attributes thus stay as they are.
    // The replacement is a function, so a "$" in the new text has no special meaning. A line that
    // does not fit the pattern has no old text and changes nothing.
    const inText = (piece: string, position: number) =>
      old && position % 2 === 0
        ? piece.replaceAll(old, (found, at: number) =>
            standsAlone(piece.slice(0, at), piece.slice(at + old.length)) ? escapeHtml(wanted) : found,
          )
        : piece;
    markup = markup
      .split(/(<[^<>]*>)/)
      .map(inText)
      .join('');
    // The note depends on whether the markup really changed, so an instruction that was understood
    // but found nothing is reported as not done.
    return markup === before
      ? `Not done, the stand-in follows only "Change A to B" for whole words and figures: ${line}`
      : `Done: ${line}`;
  });
  return { markup, heading: 'Revision', text: notes.join('\n') };
}

function edit({ body }: AskedByUser) {
  const [original, instructions, addendum = ''] = [body.original_html, body.edit_instructions, body.addendum_text].map(
    asText,
  );
  if (!original) throw refuse(400, 'The document is missing');
  if (!instructions && !addendum) throw refuse(400, 'There is nothing to change');
  // Instructions decide what the added section holds: with them it lists what was done and what
  // was not, and without them it carries the addendum over an unchanged document.
  const { markup, heading, text } = instructions
    ? follow(instructions, original)
    : { markup: original, heading: 'Addendum', text: addendum };
  const signed = `${asText(body.editor_name)}, ${new Date().toLocaleDateString('en-GB')}. ${standInNotice}`;
  // The notes repeat the editor's own lines, so they are escaped like the addendum and the name.
  const section = `<section><h2>${heading}</h2><p>${escapeHtml(text)}</p><p><em>${escapeHtml(signed)}</em></p></section>`;
  // The section goes in front of the first closing body tag, or at the very end when there is
  // none, where the match is an empty string. A function is used so that a "$" in the section is
  // taken literally.
  return { ok: true, updated_html: markup.replace(/<\/body>|$/i, (end) => section + end) };
}

export default area({
  routes: {
    'POST /api/toolbox/generate-professional': forStaff(generate),
    'POST /api/rams/review-document': forStaff(review),
    'POST /api/rams/learn-template': forStaff(learn),
    'GET /api/rams/list-templates': forStaff((asked) => ({
      ok: true,
      templates: learnedTemplates(asked)
        .all()
        .map(({ id, template_name, use_count }) => ({ template_id: String(id), template_name, use_count })),
    })),
    'POST /api/rams/edit-document': forStaff(edit),
  },
});
