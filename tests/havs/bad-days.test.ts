/*
 * Runs the watch page in a browser through lost links, dead networks, failing uploads, changed
 * sign-ins and a full storage, and checks that work is booked once and to the right operative. A
 * test signs in, puts on a simulated watch, lets its time pass with skip, work or sleep, and then
 * compares what the page says, the uploads in watch.events and the rows of wearableSessions. Those
 * three are filled at different moments, so most checks poll. Interference, holds and routes have
 * to be in place before the step that sends.
 */
import type { Page } from '@playwright/test';
import { ingestKeys, wearableSessions } from '../../local/areas/havs/records.ts';
import { users } from '../../local/people.ts';
import type { Reach } from '../../local/store.ts';
import { issueToken } from '../../local/tokens.ts';
import { expect, isReadBy } from '../fixtures.ts';
import { ann, ben, expose, test } from './exposed.ts';
import { wearWatch } from './watch.ts';

const breaker = 'Breaker, 10 kg';
/**
 * Method and path in the form that backend.interfere and backend.hold take. Both the start and the
 * stop of a session go to it, so the moment of calling them decides which of the two is hit.
 */
const upload = 'POST /api/wearables/events';

/** Whole minutes: the detector adds some seconds to every session. */
const minutesLogged = (demo: Reach) => () =>
  wearableSessions(demo)
    .all()
    .map(({ duration_seconds }) => (duration_seconds === null ? 'open' : Math.floor(duration_seconds / 60)));

/**
 * Leaves the tool running with its start already accepted. Callers can therefore take
 * watch.events[0] as the start and expect the stop at index 1.
 */
async function atWork(page: Page) {
  const watch = await wearWatch(page);
  await watch.connect(breaker);
  await watch.start();
  // Without this wait, an interference set by the caller could strike the start of the session
  // instead of its stop.
  await expect(page.locator('#uploadState')).toHaveText('OK');
  return watch;
}

/**
 * The new page belongs to the same browser context, so it shares localStorage, and with it the
 * waiting sessions and the token.
 */
async function openSecondWindow(page: Page) {
  const second = await page.context().newPage();
  // The wait is set up before goto, since an answer that came earlier would be missed. Once it is
  // read, an empty notice in this window means something.
  const lastBeforeSending = second.waitForResponse('**/allowed-tools?*');
  await second.goto('/operative/watch-connect');
  await isReadBy(second, lastBeforeSending);
  return second;
}

/**
 * Swaps the token under a page that stays open. The token goes in as an argument because the
 * callback runs in the browser, where the test's variables do not exist.
 */
const storeToken = (page: Page, token: string) =>
  page.evaluate((token) => localStorage.setItem('firebaseIdToken', token), token);

test('a link that drops in mid-session closes the session, and the next link starts afresh', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  const watch = await atWork(page);
  await watch.skip(120);
  await watch.loseLink();
  await expect(page.locator('#connection')).toHaveText('Not connected');
  await expect(page.locator('#havsStateSub')).toHaveText('Waiting for watch');
  // 120 seconds and the detector's few extra round down to 2. An entry still 'open' would show
  // that the lost link had not closed the session.
  await expect.poll(minutesLogged(demo)).toEqual([2]);
  await expect
    .poll(() => watch.events[1])
    .toMatchObject({ state: 'OFF', reason: 'disconnect', device_identifier: 'S5 Simulated' });

  // The arm is put to rest before the new link, so that the second session comes from the 60
  // seconds of work below and not from movement left over.
  await watch.move('still');
  await watch.connect();
  await watch.work(60);
  await expect.poll(minutesLogged(demo)).toEqual([2, 1]);
});

test('an hour without a signal loses nothing, and the warning comes with the signal', async ({
  page,
  context,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect(breaker);
  // The day's figure must have arrived before the network goes, or the page would start its
  // offline hour without it.
  await expect(page.locator('#todayExposure')).toHaveText('0 pts');
  await context.setOffline(true);
  await watch.work(20 * 60);
  await watch.work(40 * 60);
  await expect(page.locator('#uploadState')).toHaveText('OFFLINE');
  // 20 and 40 minutes are kept as two sessions and add up to 1h 0m. Later they arrive in the order
  // in which they were worked.
  await expect(page.locator('#waitingNotice')).toContainText('2 sessions (1h 0m) waiting');

  await context.setOffline(false);
  await expect.poll(minutesLogged(demo)).toEqual([20, 40]);
  await expect(page.locator('#waitingNotice')).toBeEmpty();
  await expect.poll(watch.told).toContain('WARN');
});

// Each row gives the trouble, how the backend shows it, and the badge expected. A status of 200 is
// no receipt by itself: with a web page as its body it counts as OFFLINE, and the session has to
// be kept.
for (const [trouble, interference, badge] of [
  ['a failing backend', { status: 503 }, 'ERROR'],
  ['a lost answer', { loseAnswer: true }, 'OFFLINE'],
  ['the sign-in page of a wireless network', { status: 200, body: '<html>Welcome</html>' }, 'OFFLINE'],
  ['a network’s own refusal', { status: 403, body: '<html>Blocked</html>' }, 'ERROR'],
] as const) {
  test(`after ${trouble} the session is sent again unchanged, and counts once`, async ({
    page,
    signInAs,
    demo,
    backend,
  }) => {
    await signInAs('operative');
    const watch = await atWork(page);
    await watch.skip(60);
    // Set after the start was accepted, so it is the stop that meets the trouble.
    backend.interfere(upload, interference);
    await watch.stop();
    await expect(page.locator('#uploadState')).toHaveText(badge);
    // Another tool is picked while the stop still waits. The repeat must carry what was recorded
    // at the time, not what the page shows now.
    await page.getByRole('button', { name: 'Change tool' }).click();
    await watch.pick('Plate compactor');
    await watch.skip(30);
    await expect(page.locator('#uploadState')).toHaveText('OK');
    // Index 0 is the start, 1 the failed stop and 2 its repeat, so more than two events means that
    // the repeat has gone out.
    await expect.poll(() => watch.events.length).toBeGreaterThan(2);
    expect(watch.events[2]).toEqual(watch.events[1]);
    // toMatchObject also compares the length of an array, so a stop booked twice would fail here.
    // The 11.5 belongs to the breaker, not to the compactor chosen since.
    expect(wearableSessions(demo).all()).toMatchObject([{ status: 'closed', vibration_ms2: 11.5 }]);
  });
}

test('a token that runs out at noon is renewed', async ({ page, signInAs, demo }) => {
  const user = await signInAs('operative', { hosted: true });
  const watch = await atWork(page);
  await watch.skip(60);
  // Exchanged between start and stop: the start went out with a good token, and the stop is the
  // first upload to meet the one that has run out.
  await storeToken(page, issueToken(demo.store, user, -60));
  await watch.stop();
  await expect.poll(minutesLogged(demo)).toEqual([1]);
});

test('a dead token does not take the page from a working operative', async ({ page, signInAs, demo }) => {
  const user = await signInAs('operative');
  const watch = await atWork(page);
  await watch.skip(60);
  await storeToken(page, 'no.real.token');
  await watch.stop();
  await expect(page.locator('#waitingNotice')).toContainText('Sign in again');
  // Either text is right, depending on whether the page has just been refused or is already
  // waiting for its next try.
  await expect(page.locator('#uploadState')).toHaveText(/AUTH REQUIRED|BACKOFF/);
  await expect(page.locator('#connection')).toHaveText('Connected');

  // Only the stored token changes; the page is not reloaded. The next try has to read the token
  // afresh to get the session through.
  await storeToken(page, issueToken(demo.store, user));
  await watch.skip(30);
  await expect.poll(minutesLogged(demo)).toEqual([1]);
});

test('a page closed while the tool runs keeps the session for its operative alone', async ({
  page,
  signInAs,
  demo,
  backend,
}) => {
  await signInAs('operative');
  const watch = await atWork(page);
  await watch.skip(180);
  // Leaving the page with the tool running must close the session and store it, for the dashboard,
  // a different page, already reports it as waiting.
  await page.goto('/operative/havs-dashboard');
  await expect(page.locator('#waitingNotice')).toContainText('1 session waiting');

  await signInAs(users(backend.store).first({ email: ben })!);
  await page.goto('/operative/watch-connect');
  // The filled site shows that the page has loaded. Checked earlier, the notice would be empty for
  // the wrong reason.
  await expect(page.getByLabel('Site (optional')).toHaveValue('1');
  await expect(page.locator('#waitingNotice')).toBeEmpty();

  await signInAs('operative');
  await page.reload();
  await expect.poll(minutesLogged(demo)).toEqual([3]);
  // One start and one stop: the visit of the other operative in between sent nothing.
  await expect.poll(() => watch.events).toHaveLength(2);
});

test('a session waits for its operative when somebody else has signed in meanwhile', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  const watch = await atWork(page);
  // The sign-in changes beneath a page that is still measuring for the first operative, so the
  // session must keep the name it was started under.
  await signInAs(users(demo.store).first({ email: ben })!);
  await watch.skip(60);
  await watch.stop();
  await expect(page.locator('#waitingNotice')).toContainText('1 session');
  // Opened under the second operative's sign-in: this window may neither announce nor send a
  // session that is not his.
  const his = await openSecondWindow(page);
  await expect(his.locator('#uploadState')).toHaveText('—');
  await expect(his.locator('#waitingNotice')).toBeEmpty();
  await his.close();

  await signInAs('operative');
  await watch.skip(30);
  await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{ status: 'closed', operative_email: ann }]);
});

test('a session of the crew’s phone outlasts the sign-in of another company', async ({
  page,
  signInAs,
  demo,
  backend,
}) => {
  // Nobody is signed in here. The page uploads with the stored ingest key, and so company and
  // operative have to be typed in by hand.
  const watch = await wearWatch(page, { bv_ingestKey: ingestKeys(demo).all()[0]!.key });
  await page.getByLabel('Company ID').fill(demo.company);
  await page.getByLabel('Operative (email)').fill(ann);
  await watch.connect(breaker);
  backend.interfere(upload, { status: 503, times: 2 });
  await watch.work(10);
  await expect(page.locator('#waitingNotice')).toContainText('1 session');

  await signInAs(users(demo.store).first({ email: 'manager@calder.example' })!);
  await page.reload();
  // Waits until the session has really been offered under the other company's sign-in and refused.
  // A 403 must not make the page throw it away.
  await expect(page.getByRole('log')).toContainText('failed: 403');
  await signInAs('operative');
  await page.reload();
  await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{ status: 'closed', operative_email: ann }]);
});

test('a session that the backend chokes on holds up none behind it', async ({ page, context, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect(breaker);
  await context.setOffline(true);
  await watch.work(10);
  await watch.work(60);
  // Refuses the 10-second session for good and lets the 60-second one through. An event without
  // duration_seconds passes too, since undefined < 60 is false.
  await page.route('**/api/wearables/events', (route) =>
    route.request().postDataJSON().duration_seconds < 60 ? route.fulfill({ status: 500 }) : route.continue(),
  );
  await context.setOffline(false);
  await expect.poll(minutesLogged(demo)).toEqual([1]);
  await expect(page.locator('#waitingNotice')).toContainText('1 session');
});

for (const way of ['for the first time', 'again']) {
  test(`no other window repeats what is sent ${way}`, async ({ page, signInAs, demo, backend }) => {
    await signInAs('operative');
    const watch = await atWork(page);
    if (way === 'again') backend.interfere(upload, { status: 503 });
    // Holds the upload that the second window must not repeat. In the 'again' case the 503 answers
    // the first try, the badge turns to ERROR, and skip(30) brings the retry, which is then the
    // one held.
    const sending = backend.hold(upload);
    await watch.stop();
    if (way === 'again') {
      await expect(page.locator('#uploadState')).toHaveText('ERROR');
      await watch.skip(30);
    }
    await sending.arrived;

    const second = await openSecondWindow(page);
    // The second window knows of the session while the first is still sending it. Its own badge
    // has to stay at the dash to the end, as it sends nothing.
    await expect(second.locator('#waitingNotice')).toContainText('1 session');
    sending.release();
    await expect.poll(minutesLogged(demo)).toEqual([0]);
    await expect(second.locator('#waitingNotice')).toBeEmpty();
    await expect(second.locator('#uploadState')).toHaveText('—');
  });
}

test('time without frames is not booked as work, and the page keeps saying so', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await atWork(page);
  await watch.skip(60);
  // Two hours pass without frames. Booked as work they would make 121 minutes, not 1.
  await watch.sleep(7200);
  await expect(page.locator('#silenceNotice')).toContainText(/Nothing was measured from \w+ \d\d:\d\d to/);
  await expect.poll(minutesLogged(demo)).toEqual([1]);

  await watch.work(120);
  await expect.poll(minutesLogged(demo)).toEqual([1, 2]);
  // 60 and 120 seconds of work give a little over 180, three digits. With the silent 7200 there
  // would be four.
  await expect(page.locator('#localOn')).toHaveText(/Local ON: \d{3}\.\ds/);
  await watch.loseLink();
  await watch.connect();
  // The first pattern stops at "to"; this one also wants the end of the gap and a full stop, and
  // wants them to outlast a new link.
  await expect(page.locator('#silenceNotice')).toContainText(/to \w+ \d\d:\d\d\./);
});

test('a page that dies without notice loses only its last seconds', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  // Runs before the page's own scripts, so this listener comes first and keeps later pagehide
  // listeners on the window from being called. It must be added before atWork opens the page.
  await page.addInitScript(() => addEventListener('pagehide', (event) => event.stopImmediatePropagation()));
  const watch = await atWork(page);
  await watch.skip(240);
  await page.reload();
  await expect(page.getByLabel('Site (optional')).toHaveValue('1');
  // Read once, without polling: right after the reload the stop has not been sent, and the row is
  // still open.
  expect(minutesLogged(demo)()).toEqual(['open']);
  await watch.skip(120);
  // 4 comes from the 240 seconds before the reload. The 120 skipped since only give the page time
  // to send and must not be added.
  await expect.poll(minutesLogged(demo)).toEqual([4]);
});

test('a full phone holds the session in the page, and says so', async ({ page, context, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await atWork(page);
  // Storage fails only from here on and only in this document; a reload would bring the real
  // setItem back and lose the session, which now lives in memory.
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError');
    };
  });
  await context.setOffline(true);
  await watch.skip(60);
  await watch.stop();
  await expect(page.locator('#waitingNotice')).toContainText('keep this page open');
  await context.setOffline(false);
  await expect.poll(minutesLogged(demo)).toEqual([1]);
});

test('a session from before the company was known waits, and is sent when it is', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  await page.route('**/api/auth/me', (route) => route.abort());
  const watch = await wearWatch(page);
  await watch.connect('Drill');
  await watch.work(10);
  await expect(page.locator('#uploadState')).toHaveText('ERROR');
  await expect(page.locator('#waitingNotice')).toContainText('Company ID below is empty');
  // Without a company nothing may be sent at all, not even an upload that would be refused.
  expect(watch.events).toEqual([]);

  await page.unroute('**/api/auth/me');
  await watch.skip(30);
  await expect
    .poll(() => wearableSessions(demo).all())
    .toMatchObject([{ status: 'closed', operative_email: 'operative@demo.example' }]);
});

test('a network that does not answer holds up neither the chooser nor, later, the day’s figure', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  expose(demo, 40);
  await signInAs('operative');
  // Two holds, so that a second request for the same path hangs as well as the first. They are set
  // before the page opens.
  const held = [backend.hold('GET /api/auth/me'), backend.hold('GET /api/auth/me')];
  await wearWatch(page, { bv_autoToolDetect: '1' });
  await page.getByRole('button', { name: 'Auto-Connect Watch' }).click();
  await expect(page.getByText('Watch connected — logging ready')).toBeVisible();
  for (const request of held) request.release();
  await expect(page.locator('#todayExposure')).toContainText('40 pts');
});

test('connecting again hears one watch, once; a dismissed chooser disturbs nothing', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  const watch = await atWork(page);
  // Sets what the browser's chooser will return; null stands for a chooser that was dismissed.
  // void keeps the assigned value from being sent back to the test.
  const choose = (name: string | null) => page.evaluate((name) => void (window.simulatedWatch.choice = name), name);
  await choose(null);
  await page.getByRole('button', { name: 'Auto-Connect Watch' }).click();
  await expect(page.getByText('Connect failed — check watch pairing')).toBeVisible();
  // The failed choice must leave the first watch linked and its session running.
  await expect(page.locator('#havsState')).toHaveText('HAVS ON');

  await choose('S5 Second');
  await watch.connect();
  await watch.connect();
  await expect.poll(minutesLogged(demo)).toEqual([0]);
  expect(await page.evaluate(() => window.simulatedWatch.devices.get('S5 Simulated')!.gatt.connected)).toBe(false);
  // Sent once after three connections. A listener left over from an earlier one would show the
  // message again, and the count would not be 1. The tag must also appear as plain text.
  await watch.notify('20 01 01 03 00 3c 00 62 00 3e 00');
  await expect(page.getByText("Watch says: '<b>'")).toHaveCount(1);
});

test('short, long and garbage frames and a swinging arm start nothing', async ({ page, signInAs }) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  const errors: Error[] = [];
  // Listens before the first odd frame, so that an exception in the page's frame handler is caught
  // and not merely logged.
  page.on('pageerror', (error) => errors.push(error));
  await watch.connect(breaker);
  for (const frame of ['', '0e', '0e'.repeat(19), '0e'.repeat(21), 'ff'.repeat(500), '20 01 01 03 00 41'])
    await watch.notify(frame);
  await expect(page.locator('#rmsNow')).toHaveText('0.0 mg');
  await watch.move('swing');
  await watch.pass(8);
  // Between 50.0 and 99.9 mg: the swing is really measured, so the empty event list below means
  // that it was judged not to be tool work.
  await expect(page.locator('#rmsNow')).toHaveText(/^[5-9]\d\.\d mg/);
  expect([...errors, ...watch.events]).toEqual([]);
});

test('a browser without Bluetooth says so; a stranger is sent to sign in', async ({ page }) => {
  // Takes the property off the prototype before the page's scripts run, so the page finds no
  // Bluetooth when it looks.
  await page.addInitScript(() => delete (Navigator.prototype as Partial<Navigator>).bluetooth);
  await page.goto('/operative/havs-watch');
  await page.getByRole('button', { name: 'Auto-Connect Watch' }).click();
  await expect(page.getByText('Web Bluetooth not available in this browser')).toHaveCount(2);

  await wearWatch(page);
  await page.getByRole('button', { name: 'Auto-Connect Watch' }).click();
  await expect(page).toHaveURL(/\/login\?next=%2Foperative%2Fwatch-connect/);
});

test('a second window takes the watch over, and no work is counted twice', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect('Breaker, 10 kg');
  await watch.start();
  const second = await page.context().newPage();
  await (await wearWatch(second)).connect();
  await expect(page.locator('#connection')).toHaveText('Not connected');
  await expect(second.locator('#connection')).toHaveText('Connected');
  // Exactly one row, and closed: the takeover ends the first window's session.
  await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{ status: 'closed' }]);
});
