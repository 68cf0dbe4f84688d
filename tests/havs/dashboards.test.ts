/*
 * Checks the exposure dashboards, the pending-tool page and the sensor register against sessions
 * that expose writes straight into the records, and checks who may read or change them. Points,
 * hours and A(8) hang together in the expected figures: the sessions made here earn 200 points an
 * hour, and A(8) is 5 times the root of points / 400, so 216 points are 1h 4m and 2.60. The
 * records have to be written and the interference set before the page asks for its data.
 */
import { wearableMappings, wearableSessions } from '../../local/areas/havs/records.ts';
import { users } from '../../local/people.ts';
import { issueToken } from '../../local/tokens.ts';
import { answerDialog, expect, isReadBy, press } from '../fixtures.ts';
import { ann, ben, expose, test, toolNamed, withoutTool } from './exposed.ts';

test('an operative sees the day across its sites, the week and their own sessions', async ({
  page,
  signInAs,
  demo,
}) => {
  // 36, 72 and 108 points on three sites make the 216.00 of the day. The tags in the identifier
  // have to come out as text, which the cell count at the end checks.
  for (const site_pk of [1, 2, 3]) expose(demo, 36 * site_pk, { site_pk, device_identifier: '<i>S5</i>' });
  expose(demo, 400, { start_ts: new Date(Date.now() - 2 * 86_400_000).toISOString() });
  // Belongs to somebody else and must show up in none of the figures below.
  expose(demo, 500, { operative_email: ben });
  await signInAs('operative');
  await page.goto('/operative/operative-havs');

  await expect(page.locator('.tile > b')).toHaveText(['AMBER', '2.60', '1h 4m', '216.00']);
  await expect(page.locator('#todaySites')).toHaveText('Deansgate Basement, Trafford Wharf Drainage +1');
  await expect(page.locator('#todayNote')).toHaveText('At/above EAV (review controls).');
  // Takes the first cell after the heading of each row, oldest day first. The 400 points of two
  // days ago give 5 in the fifth place, and today's 2.60 stands last as 2.6.
  await expect(page.locator('#weekChart th + td')).toHaveText(['0', '0', '0', '0', '5', '0', '2.6']);
  await expect(page.locator('#dataPill')).toHaveText('4 shown');
  await expect(page.getByRole('cell', { name: '<i>S5</i>' })).toHaveCount(3);
});

test('each card of the operative’s dashboard fails on its own, and says so', async ({ page, signInAs, backend }) => {
  await page.goto('/operative/havs-dashboard');
  await expect(page).toHaveURL(/\/login\?next=/);

  await signInAs('operative');
  // Each interference spoils one answer, which is why 'Try again' succeeds further down without
  // anything being taken back.
  for (const path of ['havs/daily', 'havs/daily/range', 'wearables/sessions/recent']) {
    backend.interfere(`GET /api/${path}`, { status: 500, body: { message: 'Down' } });
  }
  await page.goto('/operative/havs-dashboard');
  await expect(page.locator('#todayError')).toContainText("Unable to load today's totals.");
  // A dash, not a band: a failed request must not look like a day without exposure.
  await expect(page.locator('#todayBand')).toHaveText('—');
  await expect(page.locator('#weekError')).toContainText('Down');
  await expect(page.getByText('Failed to load recent sessions: Down')).toBeVisible();
  for (const card of ['#todayError', '#sessions'])
    await page.locator(card).getByRole('button', { name: 'Try again' }).click();
  await expect(page.locator('#todayNote')).toHaveText('No A(8) estimate recorded yet.');
  await expect(page.locator('#dataPill')).toHaveText('No sessions');
});

test('a pending session gets its tool and its points, also after it was skipped', async ({
  page,
  signInAs,
  demo,
  backend,
}) => {
  // Four equal suggestions, of which the page shows three: the pattern below wants the session
  // stats directly after c.
  const tool_suggestions = ['a', 'b', 'c', 'd'].map((tool) => ({ tool, confidence: 0.25 }));
  const first = expose(demo, 200, { ...withoutTool, tool_suggestions });
  const second = expose(demo, 1, withoutTool);
  // Another operative's pending session, which must stay out of the 2 items.
  expose(demo, 1, { ...withoutTool, operative_email: ben });
  await signInAs('operative');
  await page.goto('/operative/pending-tool');
  await expect(page.locator('#countPill')).toHaveText('2 items');
  const [one, other] = [first, second].map(({ id }) => page.getByRole('article', { name: `Session #${id}` }));
  await expect(one!).toContainText(/60m 0s.*a 25%.*c 25%\s*Session stats/s);

  const assign = () => one!.getByRole('button', { name: 'Assign', exact: true }).click();
  await assign();
  await expect(page.getByText('Pick a tool first')).toBeVisible();
  await one!.getByLabel('Assign tool').selectOption('Angle grinder, 125 mm • grinder');
  // The status is 200 and only the body says no, so the page has to read success before it drops
  // the session from the list.
  backend.interfere(`POST /api/wearables/sessions/${first.id}/assign-tool`, {
    status: 200,
    body: { success: false, message: 'Locked' },
  });
  await assign();
  await expect(page.getByText('Assign failed: Locked')).toBeVisible();
  // The interference is used up and the chosen tool is still selected, so the same click now goes
  // through.
  await assign();
  await expect(page.locator('#countPill')).toHaveText('1 item');

  await other!.getByRole('button', { name: 'Skip' }).click();
  await answerDialog(page, true);
  await expect(other!).toContainText('Skipped: not in the exposure figures until it has a tool.');
  expect(wearableSessions(demo).get(second.id)).toMatchObject({ tool_id: null, tool_source: 'skipped' });
  await page.goto('/operative/havs-dashboard');
  // expose made this hour to be worth 200 points; with the grinder it is worth 50.00. The points
  // are therefore worked out anew from the tool assigned.
  await expect(page.locator('#todayPoints')).toHaveText('50.00');
  // 50 points alone would be GREEN. The skipped session still lacks a tool, so the day's true
  // total is not known.
  await expect(page.locator('#todayBand')).toHaveText('UNKNOWN');
  await page.locator('#todayWithoutTool').getByRole('link', { name: 'Pending tools' }).click();
  // Skipping does not end the matter: the session is still on the pending page and can be given
  // its tool there.
  await other!.getByLabel('Assign tool').selectOption('Angle grinder, 125 mm • grinder');
  await other!.getByRole('button', { name: 'Assign', exact: true }).click();
  await expect(page.getByText('No pending sessions found.')).toBeVisible();
  await page.goto('/operative/havs-dashboard');
  await expect(page.locator('#todayBand')).toHaveText('GREEN');
  await expect(page.locator('#todayWithoutTool')).toBeEmpty();
});

test('a tool that its wearer has named meanwhile is not taken back', async ({ page, signInAs, demo }) => {
  const { id } = expose(demo, 200, withoutTool);
  await signInAs('supervisor');
  await page.goto('/operative/pending-tool');
  await press(page, 'Skip (leave unassigned)');
  const named = { tool_id: 2, tool_source: 'manual', vibration_ms2: 11.5, needs_tool_confirm: false } as const;
  // Changed while the question is still open on the page, so the page confirms a skip on knowledge
  // that is out of date. The backend has to keep the named tool.
  wearableSessions(demo).change(id, named);
  await answerDialog(page, true);
  await expect(page.getByText('No pending sessions found.')).toBeVisible();
  expect(wearableSessions(demo).get(id)).toMatchObject(named);
});

test('tools that did not come are asked for again, and another company has its own', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('operative');
  backend.interfere('GET /api/havs/tools', { status: 503 });
  await page.goto('/operative/pending-tool');
  await expect(page.locator('#toolsState')).toContainText('failed');
  await press(page, 'Refresh');
  await expect(page.locator('#toolsState')).toContainText('loaded');
  // One body serves both requests, the tools and the pending sessions. Id 2 also exists in the
  // first company, so a list kept from there would show up under the wrong name.
  const theirs = { success: true, tools: [{ id: 2, name: 'Their poker' }], items: [{ id: 77 }] };
  await page.route('**/api/**company_id=THEIRS*', (route) => route.fulfill({ json: theirs }));
  await page.getByLabel('Company ID').fill('THEIRS');
  await press(page, 'Refresh');
  const session = page.getByRole('article', { name: 'Session #77' });
  // Exactly two options, the placeholder and their one tool; none may be left from the company
  // before.
  await expect(session.getByRole('option')).toHaveText([/Pick|Select|—/, /Their poker/]);
});

for (const [role, screen, figure] of [
  ['operative', '/operative/havs-dashboard', '#todayPoints'],
  ['supervisor', '/subcontractor/havs-dashboard', '#count-red'],
] as const) {
  test(`yesterday’s figures are not the ${role}’s today`, async ({ page, signInAs, demo }) => {
    expose(demo, 400);
    // Has to be installed before the page loads, so that the page takes its time from this clock.
    // Only the browser's clock moves, not the backend's.
    await page.clock.install();
    await signInAs(role);
    await page.goto(screen);
    await expect(page.locator(figure)).toHaveText(/^(400.00|1)$/);
    await page.clock.fastForward(86_400_000);
    // No reload: a key press is all the page gets, and it must notice by itself that the day has
    // changed.
    await page.keyboard.press('Tab');
    await expect(page.locator(figure)).toHaveText(/^0(.00)?$/);
  });
}

test('a pasted token goes before the stored one', async ({ page, signInAs, demo }) => {
  // The session belongs to the second operative, so the pill tells whose token was used: 0 items
  // with the stored one, 1 with the pasted.
  expose(demo, 1, { ...withoutTool, operative_email: ben });
  await signInAs('operative');
  await page.goto('/operative/pending-tool');
  // Keeps the browser from filling a saved password into the token field.
  await expect(page.getByLabel('Authorization')).toHaveAttribute('autocomplete', 'new-password');
  await expect(page.locator('#countPill')).toHaveText('0 items');
  await page.getByLabel('Authorization').fill(issueToken(demo.store, users(demo.store).first({ email: ben })!));
  await page.getByLabel('Authorization').press('Enter');
  await expect(page.locator('#countPill')).toHaveText('1 item');
});

test('a supervisor sees the worst first, and counts of everybody', async ({ page, signInAs, demo, backend }) => {
  // 28 people with 10 points each, and the two below with 100 and 400, make 30: 28 green, 1 amber
  // and 1 red. That is more than the table's 25 rows, so the counts cannot come from the rows
  // shown.
  for (let worker = 0; worker < 28; worker++)
    expose(demo, 10, { operative_email: `${worker}@crew.example`, site_pk: 2 });
  expose(demo, 100);
  expose(demo, 400, { operative_email: ben });
  await signInAs('supervisor');
  await page.goto('/subcontractor/havs-dashboard');
  await expect(page.locator('.counts b')).toHaveText(['30', '28', '1', '1']);
  const operatives = page.locator('#operatives tbody tr');
  await expect(operatives).toHaveCount(25);
  await expect(operatives.first().getByRole('cell')).toHaveText([
    ben,
    'Deansgate Basement',
    '5.00',
    '400.00',
    '2h 0m',
    'RED',
  ]);
  // The site adds up its people's hours and points, but not their A(8): 5.00 is that of its worst
  // operative. Worked out from all 500 points it would be 5.59, which nobody was exposed to.
  await expect(page.locator('#sites tbody tr').first().getByRole('cell')).toHaveText([
    'Deansgate Basement',
    '2',
    '2h 30m',
    '500.00',
    '5.00',
    'RED',
  ]);

  // Holds the answer for today until the page has moved on to another date, so that the older
  // request comes back last.
  const today = backend.hold('GET /api/havs/supervisor/summary');
  await page.getByRole('button', { name: 'Reload' }).click();
  await today.arrived;
  await page.getByLabel('Date').fill('2020-01-01');
  await expect(page.getByText('No operative totals for this date.')).toBeVisible();
  const late = page.waitForResponse('**/supervisor/summary?*');
  today.release();
  // Only after the page has read the late answer does the next check prove that it was ignored.
  await isReadBy(page, late);
  await expect(page.locator('#dataPill')).toHaveText('Loaded 0 sites, 0 operatives');
});

test('hours with a tool that nobody has named are not shown as harmless', async ({ page, signInAs, demo }) => {
  expose(demo, 600, withoutTool);
  expose(demo, 10, { site_pk: 2 });
  expose(demo, 150, { operative_email: ben });
  expose(demo, 200, { ...withoutTool, operative_email: ben });
  for (const [role, screen, note] of [
    ['operative', '/operative/havs-dashboard', '#todayWithoutTool'],
    ['supervisor', '/subcontractor/havs-dashboard', '#withoutTool'],
  ] as const) {
    await signInAs(role);
    await page.goto(screen);
    // The operative sees the 3 hours of the 600-point session; the supervisor also sees the other
    // operative's hour, which makes 4.
    const hours = role === 'operative' ? '3h 0m' : '4h 0m';
    await expect(page.locator(note)).toContainText(`${hours} without a tool add no points yet.`);
  }
  // Counts operative and site together, so two people make 3 entries. Only one has a band: 150
  // points are AMBER whatever the unnamed hour adds, while the 10 points beside 3 unknown hours
  // must not pass as GREEN.
  await expect(page.locator('.counts b')).toHaveText(['3', '0', '1', '0']);
  await expect(page.locator('#operatives tbody tr')).toHaveText([
    /150\.00.*AMBER/s,
    /10\.00.*UNKNOWN/s,
    /—\s*—\s*3h 0m\s*UNKNOWN/,
  ]);
});

test('a supervisor sees the band of the whole day on each of its sites', async ({ page, signInAs, demo }) => {
  expose(demo, 300);
  expose(demo, 100, { site_pk: 2 });
  await signInAs('supervisor');
  await page.goto('/subcontractor/havs-dashboard');
  // 300 and 100 points add up to 400 for the day, which is RED on both rows. The 100 by itself
  // would only be AMBER.
  await expect(page.getByRole('row', { name: ann })).toHaveText([/300\.00.*RED/s, /100\.00.*RED/s]);
});

test('a list that did not come is not shown as nobody at risk', async ({ page, signInAs, demo, backend }) => {
  expose(demo, 400);
  await signInAs('supervisor');
  backend.interfere('GET /api/havs/supervisor/summary', { status: 500 });
  await page.goto('/subcontractor/havs-dashboard');
  await expect(page.locator('#dataPill')).toHaveText('Error');
  // A dash and not 0, since 0 would tell the supervisor that nobody is over the limit.
  await expect(page.locator('#count-red')).toHaveText('—');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.locator('#count-red')).toHaveText('1');

  await page.route('**/api/auth/me', (route) => route.abort());
  await page.reload();
  await expect(page.locator('#mappingStatus')).toContainText('Load failed');
  await expect(page.getByLabel('Tool profile')).toHaveText('— Select tool —');
  // The route has to go first, or 'Try again' would meet the same aborted request.
  await page.unroute('**/api/auth/me');
  await page.locator('#mappings').getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByLabel('Tool profile')).toContainText('Plate compactor');
});

test('a sensor is registered to a tool, and its sessions then count as that tool', async ({
  page,
  signInAs,
  demo,
  request,
}) => {
  const user = await signInAs('supervisor');
  await page.goto('/subcontractor/havs-dashboard');
  const status = page.locator('#mappingStatus');
  await expect(status).toHaveText('Ready.');
  const save = () => page.getByRole('button', { name: 'Save mapping' }).click();
  // Saved empty, then with the identifier only: the page names one missing field at a time, the
  // identifier before the tool.
  await save();
  await expect(status).toHaveText('Enter a device identifier (MAC).');
  // Typed with spaces and in small letters; the saved row shows it trimmed and in capitals.
  await page.getByLabel('MSV01 identifier').fill(' aa:bb:cc:00:11:22 ');
  await save();
  await expect(status).toHaveText('Select a tool profile.');
  await page.getByLabel('Tool profile').selectOption('Plate compactor');
  await save();
  await expect(status).toHaveText('Saved.');
  await expect(page.getByRole('row', { name: 'AA:BB:CC:00:11:22' })).toContainText('Plate compactor');
  const { device_identifier } = wearableMappings(demo).all().at(-1)!;

  // The event names no tool, only the identifier as it was stored. The tool_id of the session can
  // then come from nowhere but the mapping.
  await request.post('/api/wearables/events', {
    headers: { Authorization: `Bearer ${issueToken(demo.store, user)}` },
    data: { event_type: 'havs_state', state: 'ON', start_ts: new Date().toISOString(), device_identifier },
  });
  expect(wearableSessions(demo).all()).toMatchObject([{ tool_id: toolNamed(demo, 'Plate compactor').id }]);
});

test('exposure is kept from those whom it does not concern', async ({ page, signInAs, demo, request }) => {
  const session = expose(demo, 10, withoutTool);
  const as = (email: string) => ({
    Authorization: `Bearer ${issueToken(demo.store, users(demo.store).first({ email })!)}`,
  });
  const assignment = `/api/wearables/sessions/${session.id}/assign-tool`;
  // Promise.all keeps the order of the requests, so each status below belongs to the request in
  // the same place.
  const answers = await Promise.all([
    request.get(`/api/havs/daily?operative_email=${ann}`, { headers: as(ben) }),
    request.get('/api/havs/supervisor/summary', { headers: as('buyer@demo.example') }),
    request.post(assignment, { headers: as(ben), data: { tool_id: 2 } }),
    request.post(assignment, { headers: as('manager@calder.example'), data: { tool_id: 2 } }),
    request.get('/api/wearables/sessions/recent', { headers: { 'X-Ingest-Key': 'box-relay-word' } }),
  ]);
  // Colleagues without the right get 403. The manager of another company gets 404, which does not
  // tell him that the session exists. The last request carries an ingest key but no sign-in, and
  // reading is refused with 401.
  expect(answers.map((answer) => answer.status())).toEqual([403, 403, 403, 404, 401]);

  await signInAs('buyer');
  await page.goto('/subcontractor/havs-dashboard');
  // The page turns the buyer away as well, and does not merely stay empty because the backend
  // refuses.
  await expect(page).toHaveURL(/subcontractor-dashboard/);
});
