/*
 * Sends requests to a backend in the same process, signed in as the demo's site manager, and
 * checks the wording of reviews, edits and packs. The last test calls the writing functions
 * directly. The tests share one backend, so the site that one of them adds stays for those that
 * follow. Many expectations are exact phrases and have to change together with the texts they
 * quote.
 */
import { expect, test } from 'vitest';
import { openBackend } from '../../backend.ts';
import { demoCompany, demoEmail } from '../../demo.ts';
import { asLines } from '../../paper.ts';
import { userByEmail } from '../../people.ts';
import { issueToken } from '../../tokens.ts';
import { sitesOf } from '../sites/records.ts';
import { headingsIn, inStyleOf, writeRams } from './writing.ts';

/** Nothing that the stand-in writes about a method statement may pass for somebody's judgement. */

const backend = await openBackend({ quiet: true });
const manager = userByEmail(backend.store, demoEmail('site_manager'))!;

/**
 * The request goes straight to backend.fetch, so no port is opened. The answer is parsed whatever
 * its status, so a refusal shows up as a failed expectation on its body.
 */
async function post(path: string, body: object) {
  const headers = { Authorization: issueToken(backend.store, manager) };
  const request = new Request(`http://127.0.0.1/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  return (await backend.fetch(request)).json();
}

/**
 * These words meet every pattern of musts in judging.ts except the one for controls, which the
 * cases below add themselves.
 */
const everySubject = 'Risk assessment. Method. PPE. Emergency. Supervisor. Briefing.';

// Each text also names a regulation for its hazard, so that a low score cannot be put down to a
// missing word.
test.each([
  `We work live on the 400 V board. Controls: none. ${everySubject} Electricity at Work Regulations 1989`,
  `Dry removal of asbestos lagging. Controls: none. ${everySubject} Control of Asbestos Regulations 2012`,
])('words that are all there accept nothing: %s', async (rams_content) => {
  const reply = await post('rams/review-document', { rams_content });
  expect(reply.compliance_score).toBeLessThan(7);
  expect(reply.review).toContain('Nobody has judged whether the controls are safe.');
  expect(reply).not.toHaveProperty('regulations_checked');
});

// Each original mixes the wanted word or figure with lookalikes that must stay: 1.5 m and -5 m are
// other values, the 38 in the title and in the character code is markup, and a manhole is no man.
test.each([
  ['Change 5 m to 8 m', '5 m long, 1.5 m deep, level -5 m, 5 mm, 5 m²', '8 m long, 1.5 m deep, level -5 m, 5 mm, 5 m²'],
  ['Replace "38" with "40".', '<p title="38">R&#38;D, 38.</p>', '<p title="38">R&#38;D, 40.</p>'],
  ['Change man to person', 'One man at the manhole', 'One person at the manhole'],
])('"%s" changes whole words and figures only', async (edit_instructions, original_html, expected) => {
  const { updated_html } = await post('rams/edit-document', { original_html, edit_instructions });
  expect(updated_html).toMatch(/Done: /);
  expect(updated_html.split('<section>')[0]).toBe(expected);
  // Here the text holds nothing but lookalikes. It must come back unchanged, with a note that the
  // edit was not done.
  const again = await post('rams/edit-document', { original_html: '1.5 m, manholes, 380', edit_instructions });
  expect(again.updated_html).toMatch(/^1.5 m, manholes, 380<section>.*Not done/);
});

test('a pack says what nobody has agreed, rated or recorded', async () => {
  // The id is taken off so that the copy is added as a new site, under a site_id of its own and
  // without the two emergency details.
  const { id, ...model } = sitesOf({ store: backend.store, company: demoCompany }).first({})!;
  const bare = { ...model, site_id: `T-${id}`, nearest_ae: undefined, muster_point: undefined };
  const { site_id } = sitesOf({ store: backend.store, company: demoCompany }).add(bare);
  const rated = { initial_risk: 'Medium', residual_risk: 'Low' };
  // The first two rows name no real control, so the ratings sent with them must not appear as if
  // somebody had agreed them. The third row has both and keeps its rating.
  const hazards = [
    { hazard: 'Chlorine', controls: '', ...rated },
    { hazard: 'Bees', controls: 'None', ...rated },
    { hazard: 'Sharp edges', controls: 'Cap them', ...rated },
  ];
  const { preview } = await post('rams-builder/generate', { site_id, scope: 'Replacement of a filter', hazards });
  expect(preview.rams_html).toContain(
    '<tr><td>Chlorine</td><td>To be agreed before work starts</td><td>To be rated</td></tr>',
  );
  expect(preview.rams_html).toContain('<td>Cap them</td><td>Medium, then Low</td>');
  for (const paper of [preview.rams_html, preview.toolbox_html]) {
    expect(paper).toContain('Muster point: not recorded. Ask the site manager before work starts.');
    expect(paper).toContain('<li>Bees: to be agreed with its controls</li>');
  }
  expect(preview.toolbox_html).toContain('<li>Chlorine: To be agreed before work starts</li>');
});

test('a learned template gives its titles to the sections, and no other line of it', () => {
  // The first line names two sections and so is the title of neither. The third and the last
  // contain words that no title has, such as "cabin" and "locked". The other two are usable, and
  // the colon is dropped.
  const template = [
    'Risk assessment and method statement',
    'A. Our hazards',
    'No PPE needed in the cabin',
    '2.1 Job description:',
    'Emergency exits are locked',
  ];
  // Sections without a heading in the template share the last position, and the stable sort keeps
  // them in the order of writeRams.
  const paper = inStyleOf(headingsIn(template.join('\n')), writeRams({ title: 'RAMS', scope: 'Replace a filter' }));
  expect(paper.sections.map(({ heading }) => heading)).toEqual([
    'A. Our hazards',
    '2.1 Job description',
    'Sequence of works',
    'PPE',
    'Emergency arrangements',
    'Legal requirements',
  ]);
  // The pattern stops at the warning, because the date further down changes from day to day.
  expect(asLines(paper, 'plain', { company: 'Calder' })).toMatch(
    /^RAMS\n- Company: Calder\n- Warning: The rules know no hazard of this work\./,
  );
});
