import { asText } from '../../../src/runtime/text.ts';
import { groupByCategory, type ToolboxTemplate } from '../../../src/toolbox/records.ts';
import { area, type AskedByUser, forStaff, forUsers, found, refuse } from '../../area.ts';
import { asLines } from '../../paper.ts';
import { isOperative, users } from '../../people.ts';
import { letterheadOf } from '../company/records.ts';
import { fileDocument } from '../drive/records.ts';
import { sitesOf } from '../sites/records.ts';
import { templateUses, writeTalk } from './records.ts';
import { allOf, regulationsOf, topics, topicsFor, warningFor } from './topics.ts';

function catalogue(asked: AskedByUser) {
  const uses = templateUses(asked).all();
  const templates = topics.map((topic, position): ToolboxTemplate => ({
    id: position + 1,
    title: topic.title,
    category: topic.category,
    trade: topic.trades[0] ?? '',
    duration_minutes: 5 * topic.hazards.length,
    usage_count: uses.filter(({ template_id }) => template_id === position + 1).length,
    introduction: topic.introduction,
    key_points: [topic.controls[0]!, 'If the job is not as briefed, stop and tell your supervisor'],
    hazards: [...topic.hazards],
    controls: [...topic.controls],
    ppe_required: [...topic.ppe],
    legal_requirements: regulationsOf([topic]).join('; '),
    discussion_questions: [...topic.questions],
  }));
  const by_category = Object.fromEntries(groupByCategory(templates));
  return { ok: true, templates, count: templates.length, categories: Object.keys(by_category), by_category };
}

function countUse(asked: AskedByUser) {
  const template_id = Number(asked.params.id);
  found(topics[template_id - 1], 'Template');
  templateUses(asked).add({ template_id });
}

const cardName = (card: unknown) => (card === 'red' ? 'Red card, serious breach' : 'Yellow card, warning');

function talkFromWords(asked: AskedByUser) {
  const { body } = asked;
  const risk = asText(body.risk_explanation);
  const facts = { Warning: warningFor(risk), Card: cardName(body.card_type) };
  const talk = writeTalk('Toolbox talk', risk, topicsFor(risk), facts);
  return { ok: true, toolbox_talk: asLines(talk, 'plain', letterheadOf(asked)) };
}

const photoNote = (picture: unknown) => (picture ? 'received, but the stand-in cannot see what it shows' : '');

function talkFromPhoto(asked: AskedByUser) {
  const { body } = asked;
  if (!asText(body.image_data).startsWith('data:image/')) throw refuse(400, 'The photo is missing');
  const [risk, trade_type, code] = [asText(body.risk_explanation), asText(body.trade_type), asText(body.site_id)];
  const site = ['', 'default'].includes(code) ? undefined : found(sitesOf(asked).first({ site_id: code }), 'Site');
  const named = topicsFor(risk, trade_type);
  const talk = writeTalk(`Toolbox talk: ${named[0]!.title}`, risk, named, {
    Warning: warningFor(risk, trade_type),
    Card: cardName(body.card_type),
    Site: [site?.site_name, asText(body.site_address), asText(body.postcode).toUpperCase()].filter(Boolean).join(', '),
    'Nearest A&E': site?.nearest_ae || 'not known to the stand-in, ask the site manager',
    Photo: photoNote(body.image_data),
  });
  const letterhead = letterheadOf(asked);
  const paper = { site: site?.site_id, docType: 'toolbox', name: `Toolbox talk - ${named[0]!.title}.txt` };
  const path =
    body.save_to_iso === true ? fileDocument(asked, { ...paper, content: asLines(talk, 'plain', letterhead) }) : '';
  const ai_analysis = asLines({ ...talk, facts: { ...talk.facts, 'Filed as': path } }, 'bold', letterhead);
  return { ok: true, ai_analysis, trade_type };
}

function briefing(asked: AskedByUser) {
  const { body } = asked;
  const [activity, trade_type] = [asText(body.activity), asText(body.trade_type)];
  if (!activity) throw refuse(400, 'The task is missing');
  const work = `${activity} ${asText(body.location)}`;
  const named = topicsFor(work, trade_type);
  const facts = {
    Warning: warningFor(work, trade_type),
    Duration: asText(body.duration),
    Team: asText(body.team_size),
    Location: asText(body.location),
    Photo: photoNote(body.image_data),
  };
  const sections = [
    { heading: 'Look out for', items: allOf(named, 'hazards') },
    { heading: 'How we work', items: allOf(named, 'controls') },
    { heading: 'Wear', items: allOf(named, 'ppe') },
  ];
  const briefing = asLines({ title: `Safety briefing: ${activity}`, facts, sections }, 'bold', letterheadOf(asked));
  return { ok: true, briefing, trade_type };
}

function sendToOperatives({ body, store, company, send }: AskedByUser) {
  const text = asText(body.talk_text);
  if (!text) throw refuse(400, 'There is nothing to send');
  const operatives = users(store, company).all(isOperative);
  if (operatives.length === 0) throw refuse(409, 'Your company has no operatives yet');
  for (const { email } of operatives) send(email, `${cardName(body.card_type)}\n${text}`);
  return {
    ok: true,
    message: `The stand-in has printed the message for ${operatives.length} operatives. It sends nothing.`,
  };
}

export default area({
  routes: {
    'GET /api/toolbox-library/templates': forUsers(catalogue),
    'POST /api/toolbox-library/templates/:id/use': forUsers(countUse),
    'POST /toolbox/ai-generate': forUsers(talkFromWords),
    'POST /api/toolbox/ai-vision-generate': forStaff(talkFromPhoto),
    'POST /api/safety/generate-briefing': forStaff(briefing),
    'POST /api/toolbox/send': forStaff(sendToOperatives),
  },
});
