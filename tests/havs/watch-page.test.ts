/*
 * Follows the watch page through its whole use: connecting, working, warning, choosing and
 * detecting tools, and exporting frames. The tests act through wearWatch and compare four views of
 * the same work: what the wrist was told, the raw writes to the device, the events that the page
 * sent and the sessions that the backend stored. Settings and backend failures that the page
 * should meet while loading are set up before wearWatch opens it. Waiting goes by the browser's
 * own clock, so an hour and a half of work passes in moments.
 */
import { readFile } from 'node:fs/promises';
import { ingestKeys, toolsOf, wearableSessions } from '../../local/areas/havs/records.ts';
import { expect } from '../fixtures.ts';
import { ann, expose, test, toolNamed } from './exposed.ts';
import { wearWatch } from './watch.ts';

const breaker = 'Breaker, 10 kg';
const grinder = 'Angle grinder, 125 mm';

// A breaker at 11.5 m/s² makes about 4.4 points in a minute, so 97 points become about 101 and
// cross the 100 of the EAV.
test('a minute with a breaker warns the wrist and shows on both dashboards', async ({ page, signInAs, demo }) => {
  expose(demo, 97);
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect(breaker);
  // A(8) follows from the points: 2.5 × √(97 / 100) is 2.46.
  await expect(page.locator('#todayExposure')).toHaveText('97 pts (A(8) 2.46)');
  await watch.work(60);

  await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 140', 'EAV', 'WARN']));
  await expect(page.locator('#exposureNotice')).toHaveText('EAV warning');
  // More than the 60 seconds of work, because the detector needs a few more to believe that it is
  // over.
  await expect(page.locator('#localOn')).toHaveText(/Local ON: [67]\d\.\ds/);
  const tool = { tool_id: toolNamed(demo, breaker).id, tool_source: 'manual', vibration_ms2: 11.5 };
  const common = {
    ...tool,
    operative_email: ann,
    company_id: demo.company,
    site_pk: 1,
    device_identifier: 'S5 Simulated',
  };
  // Waits for both events before they are compared, since the closing one may still be under way
  // when the notice appears.
  await expect.poll(() => watch.events).toHaveLength(2);
  // OFF repeats the start_ts of ON, which ties the two to one session.
  expect(watch.events).toMatchObject([
    { ...common, state: 'ON', needs_tool_confirm: false },
    { ...common, state: 'OFF', start_ts: watch.events[0]!.start_ts },
  ]);

  await page.getByRole('button', { name: 'Disconnect' }).click();
  await expect(page.locator('#connection')).toHaveText('Not connected');
  expect((await watch.writes()).at(-1)).toBe('3d 00');
  await page.goto('/operative/havs-dashboard');
  await expect(page.locator('#todayBand')).toHaveText('AMBER');
  await signInAs('site_manager');
  await page.goto('/subcontractor/havs-dashboard');
  await expect(page.getByRole('row', { name: ann })).toContainText('AMBER');
});

// The wrist gets at most seven characters of a word here, hence "OPERATI" and "HAVS OF".
test('connecting writes the preamble, the stream start, the card and the state, also to a busy watch', async ({
  page,
  signInAs,
}) => {
  await signInAs('operative');
  const watch = await wearWatch(page, { bv_autoToolDetect: '1' });
  await watch.connect();
  await expect.poll(watch.told).toEqual(['BRONT', 'OPERATI', 'S1', '(AUTO)', 'HAVS OF']);
  const bront = '20 01 01 03 00 42 00 52 00 4f 00 4e 00 54 00 00 00 00 00 00';
  // Only the first six writes are fixed: the opening pair comes again after 3d 02, and the first
  // text follows it.
  expect((await watch.writes()).slice(0, 6)).toEqual(['30', '57 01', '3d 02', '30', '57 01', bront]);

  // Two errors are queued on the device, as from a watch that is still busy. The buzz can arrive
  // only if the page tries again after them.
  await page.evaluate(() =>
    window.simulatedWatch.device!.gatt.failures.push(...Array(2).fill('GATT operation already in progress.')),
  );
  await page.getByRole('button', { name: 'Test Watch Vibration' }).click();
  await expect.poll(watch.told).toContain('buzz 120');
});

for (const [situation, before] of [
  ['points of two sites add up', [300, 95]],
  ['the very first session of the day goes straight over it', []],
] as const) {
  test(`the wrist is told STOP at the limit when ${situation}`, async ({ page, signInAs, demo }) => {
    // Each figure goes to a site of its own, 1 and 2, and the limit is for the person: 300 and 95
    // make 395. With an empty list nothing is exposed.
    before.forEach((points, site) => expose(demo, points, { site_pk: site + 1 }));
    await signInAs('operative');
    const watch = await wearWatch(page);
    await watch.connect(breaker);
    await expect(page.locator('#todayExposure')).toContainText(before.length > 0 ? '395 pts' : '0 pts');
    // 90 seconds add about 6.6 points to 395. From nothing, 5600 seconds make about 411, past both
    // limits in one session.
    await watch.work(before.length > 0 ? 90 : 5600);
    await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
    await expect(page.locator('#exposureNotice')).toHaveText('STOP — ELV exceeded');
    // Scrolling down to the log shows that the notice stays in sight wherever the wearer reads.
    await page.getByRole('log').scrollIntoViewIfNeeded();
    await expect(page.locator('#exposureNotice')).toBeInViewport();
    // Going over both limits at once tells only the graver one.
    expect(await watch.told()).not.toContain('WARN');
  });
}

test('a tool picked now corrects the open session and never an earlier one', async ({ page, signInAs, demo }) => {
  const earlier = expose(demo, 20);
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect(breaker);
  await watch.work(30);
  // 30 seconds and the detector's few more make 2 to 3 points on top of 20.
  await expect(page.locator('#todayExposure')).toContainText(/2[23] pts/);
  await page.getByRole('button', { name: 'Change tool' }).click();
  // No session is open now, so the grinder is for the next one; the closed session has to keep its
  // 11.5.
  await watch.pick(grinder);

  await watch.start();
  // The second start has to be logged first, or the next pick could still count as made between
  // sessions.
  await expect(page.getByText('Session start:')).toHaveCount(2);
  await page.getByRole('button', { name: 'Change tool' }).click();
  // Closing this keeps the grinder: nothing may promise "UNASSIGNED" here.
  await expect(page.getByRole('dialog').locator('p').first()).toContainText('This choice is stored');
  await watch.pick('Plate compactor');
  // The exposed session must come back just as it was added, though it too is the wearer's and of
  // today.
  await expect
    .poll(() => wearableSessions(demo).all())
    .toMatchObject([earlier, { vibration_ms2: 11.5 }, { vibration_ms2: 5.5, tool_source: 'manual_override' }]);
});

test('the last tool is dropped unless it is confirmed, and the screen says that nothing counts', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  // One minute before the browser's clock starts, which is now or noon, whichever is earlier. The
  // stored tool is then recent and of the same day.
  const ts = Math.min(Date.now(), new Date().setHours(12, 0, 0, 0)) - 60_000;
  const watch = await wearWatch(page, { bv_lastTool: JSON.stringify({ id: 2, name: breaker, ts }) });
  await watch.connect();
  // A remembered tool keeps the prompt away while connecting; the question comes only when work
  // starts.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await watch.start();
  await expect(page.getByRole('dialog')).toContainText('What tool are you using?');
  // Nobody answers for 12 seconds, so the tool that ON still named is gone from OFF and the
  // session counts for nothing.
  await watch.skip(12);
  await expect(page.locator('#toolNotice')).toContainText('No tool is set');
  await watch.stop();
  await expect
    .poll(() => watch.events)
    .toMatchObject([
      { tool_id: 2, tool_source: 'last_used_unconfirmed', needs_tool_confirm: true },
      { tool_id: null, vibration_ms2: null, needs_tool_confirm: true },
    ]);
  await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{ status: 'closed', needs_tool_confirm: true }]);
});

test('connecting asks for the active site anew, unless somebody typed one', async ({ page, signInAs, backend }) => {
  await signInAs('operative');
  // Set before the page loads, so that its first question fails and the stored 3 stays in the
  // field. Connecting asks again and gets 1.
  backend.interfere('GET /api/sites/active', { status: 500 });
  const watch = await wearWatch(page, { bv_lastSitePk: '3' });
  const site = page.getByLabel('Site (optional');
  await expect(site).toHaveValue('3');
  await watch.connect(breaker);
  await expect(site).toHaveValue('1');
  await site.fill('2');
  // Connecting again would bring 1 back if the typed 2 were not respected.
  await watch.connect();
  await expect(site).toHaveValue('2');
});

test('auto detect names an allowed tool, and warns of one that the site does not allow', async ({
  page,
  signInAs,
  demo,
}) => {
  // An empty list of sites leaves the breaker in the company's tools but allows it on no site, so
  // the movement is recognised and matches nothing.
  toolsOf(demo).change(toolNamed(demo, breaker).id, { site_pks: [] });
  await signInAs('operative');
  const watch = await wearWatch(page, { bv_autoToolDetect: '1' });
  await watch.connect();
  await watch.work(10, 'breaker');
  await expect(page.locator('#detectedTool')).toHaveText('breaker (unmatched)');
  await expect(page.locator('#approvedTool')).toHaveText('NO');
  await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'NOT', 'APPROVE']));

  await watch.start('grinder');
  await expect(page.locator('#detectedTool')).toHaveText(`grinder → ${grinder}`);
  // The latest event is the ON of the second session; by then the guess has a tool and is
  // approved.
  await expect
    .poll(() => watch.events.at(-1))
    .toMatchObject({
      tool_source: 'auto_detect',
      vibration_ms2: 5,
      tool_guess: { category: 'grinder', confidence: 0.65, approved: true, tool_name: grinder },
    });
});

test('a shared phone takes the backend’s hint for the tool, but not for the next wearer', async ({
  page,
  demo,
  backend,
}) => {
  const watch = await wearWatch(page, { bv_ingestKey: ingestKeys(demo).all()[0]!.key });
  await page.getByLabel('Company ID').fill(demo.company);
  await page.getByLabel('Operative (email)').fill('ben.ashworth@demo.example');
  await page.getByLabel('Site (optional').fill('Deansgate Basement');
  await watch.connect();
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await watch.start();
  // The frames of all 22 seconds run, where skip would jump over nearly all of them.
  await watch.pass(22);
  const hint = backend.hold('POST /api/wearables/events');
  await watch.stop();
  await hint.arrived;
  // The wearer changes while the answer with the hint is held. The hint still belongs to the
  // session that asked for it, and so to the one who did the work.
  await page.getByLabel('Operative (email)').fill('operative@demo.example');
  hint.release();
  await expect(page.getByLabel('Tool (prompted automatically)')).toHaveValue(breaker);
  await expect
    .poll(() => wearableSessions(demo).all())
    .toMatchObject([
      { operative_email: 'ben.ashworth@demo.example', tool_source: 'auto_suggest', vibration_ms2: 11.5 },
    ]);
  // The field shows the breaker, but it was suggested for someone else's work, so the next session
  // asks anew.
  await watch.start();
  await expect(page.getByRole('dialog')).toContainText('What tool are you using?');
});

test('a wristband answers its queries, is tuned and calibrated, and its frames can be downloaded', async ({
  page,
  signInAs,
}) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  const press = (name: string) => page.getByRole('button', { name }).click();
  await press('Advanced');
  await page.getByLabel('Device profile').selectOption('wristband');
  await page.getByLabel('Hold ON (ms)').fill('2000');
  await press('Apply tuning');
  // Started before the link, so that the very first frame is in the file.
  await press('Start wrist log');
  await watch.connect(breaker);
  await expect(page.locator('#debounceTxt')).toHaveText('ON 2s / OFF 3s');
  await expect(page.getByRole('button', { name: 'Test Watch Message' })).toBeDisabled();

  await press('Get battery (30)');
  await expect(page.locator('#battery')).toHaveText('85%');
  await press('Test Watch Vibration');
  // The whole list is compared: this profile opens with 3d 02 alone, then come the battery query
  // and the vibration, on and off.
  await expect.poll(watch.writes).toEqual(['3d 02', '30', '53 00 01', '53 00 00']);
  // The watch is still, so gravity alone is measured: 1 g is 1000 mg, and 1000 mg over a median of
  // 1000 LSB gives 1.0000.
  await press('Calibrate (assume 1g)');
  await expect(page.getByRole('log')).toContainText('Calibrated scale: mg/LSB ≈ 1.0000 (median mag ≈ 1000.0 LSB)');

  // The wait has to begin before the click, or a quick download would be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), press('Stop + download log')]);
  expect(download.suggestedFilename()).toMatch(/^wrist-log_Simulated-band_wristband_[\dT-]+Z\.json$/);
  const { events, ...file } = JSON.parse(await readFile(await download.path(), 'utf8'));
  expect(file).toMatchObject({ kind: 'brontavel_wrist_log', mg_per_lsb: 1, accel_format: 'wristband@5/le' });
  // A raw frame comes first and then what was read from it: at rest the whole 1000 mg lie on the z
  // axis.
  expect(events.slice(0, 2)).toMatchObject([
    { type: 'notify', len: 20 },
    { type: 'acc', axMg: 0, ayMg: 0, azMg: 1000 },
  ]);
  expect(events).toContainEqual(expect.objectContaining({ type: 'metric', seq: 25 }));
});

test('credentials go to no backend that somebody merely typed, and a site cannot change the path', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('operative');
  await wearWatch(page, { bv_ingestKey: 'secret' });
  await page.getByLabel('Company ID').fill('NORTHGATE');
  const asked = page.waitForResponse('**/api/havs/tools?*');
  // As a part of a path, ".." would take away the part before it: /api/x/../allowed-tools becomes
  // /api/allowed-tools, which must not be asked for at the end.
  await page.getByLabel('Site (optional').fill('..');
  await asked;

  // The request is aborted before it leaves the browser, but waitForRequest still sees it with its
  // headers.
  await page.route('https://elsewhere.example/**', (route) => route.abort());
  await page.getByLabel('Backend base URL').fill('https://elsewhere.example/');
  await page.getByRole('button', { name: 'Advanced' }).click();
  const sent = page.waitForRequest('https://elsewhere.example/api/wearables/events');
  // Sends an event without a watch. Both a signed-in user and a stored key are at hand, and
  // neither may appear among the headers.
  await page.getByRole('button', { name: 'Test: Force HAVS ON' }).click();
  expect(Object.keys((await sent).headers()).filter((name) => /authorization|ingest/.test(name))).toEqual([]);
  expect(backend.requests).not.toContain('GET /api/allowed-tools');
});
