/*
 * Checks that the wrist and the page tell each wearer of a crossed limit, and do so for the right
 * person, the right day and only once, even if links, requests or pages are lost in between. The
 * tests share one pattern: expose puts a wearer just below or above a limit, a short piece of work
 * with the breaker adds the rest, and watch.told shows what reached the wrist. WARN belongs to 100
 * points and STOP to 400. At 11.5 m/s² the breaker makes one point in about 13.6 seconds, so two
 * minutes add almost 9. The browser's clock is the test's own, whereas the backend keeps the real
 * day.
 */
import type { Page } from '@playwright/test';
import type { Backend } from '../../local/backend.ts';
import { ingestKeys, wearableSessions } from '../../local/areas/havs/records.ts';
import type { Reach } from '../../local/store.ts';
import { localDay } from '../../src/ui/dates.ts';
import { expect, isReadBy, press } from '../fixtures.ts';
import { ann, ben, expose, test } from './exposed.ts';
import { type Watch, wearWatch } from './watch.ts';

const breaker = 'Breaker, 10 kg';

/**
 * Going back 36 hours leaves today at whatever hour the test runs: from 23:00 it lands on 11:00
 * yesterday, from 10:00 on 22:00 the day before that. Only the start moves, since a session counts
 * for the day that it began.
 */
function moveToYesterday(demo: Reach) {
  const sessions = wearableSessions(demo);
  const start_ts = new Date(Date.now() - 36 * 3_600_000).toISOString();
  for (const { id } of sessions.all()) sessions.change(id, { start_ts });
}

/**
 * Filling alone leaves the cursor in the field; the blur tells the page that the address is
 * complete.
 */
async function name(page: Page, wearer: string) {
  await page.getByLabel('Operative (email)').fill(wearer);
  await page.getByLabel('Operative (email)').blur();
}

/**
 * Nobody is signed in: the key is stored before the page loads and the company is typed
 * afterwards. The wearer stays empty, so each test decides when he is named.
 */
async function onCrewPhone(page: Page, demo: Reach) {
  const watch = await wearWatch(page, { bv_ingestKey: ingestKeys(demo).all()[0]!.key });
  await page.getByLabel('Company ID').fill(demo.company);
  return watch;
}

for (const night of ['lost', 'kept']) {
  test(`the second day warns anew when the link was ${night} overnight`, async ({ page, signInAs, demo }) => {
    expose(demo, 420);
    await signInAs('operative');
    const watch = await wearWatch(page);
    await watch.connect(breaker);
    if (night === 'lost') {
      await watch.start();
      await watch.loseLink();
      await watch.move('still');
      // The session has to be closed before everything is moved to yesterday, or its points could
      // still arrive on the new day. Two are expected: the exposed one and this one.
      await expect.poll(() => wearableSessions(demo).all({ status: 'closed' })).toHaveLength(2);
    }
    await expect(page.locator('#exposureNotice')).toHaveText('STOP — ELV exceeded');

    moveToYesterday(demo);
    // A kept link sleeps through 86,400 seconds, one whole day on the browser's clock, without
    // connecting again.
    await (night === 'lost' ? watch.connect() : watch.sleep(86_400));
    await expect(page.locator('#todayExposure')).toHaveText('0 pts');
    await expect(page.locator('#exposureNotice')).toBeEmpty();
    expose(demo, 150);
    // Each attempt passes another 20 seconds, so the page gets to ask for the new figure. 150
    // points lie over 100 and under 400, which calls for WARN and not for STOP.
    await expect.poll(() => watch.skip(20).then(watch.told)).toContain('WARN');
  });
}

for (const link of ['his own', 'hers']) {
  test(`a late answer about the last wearer does not silence the next, on a link that is ${link}`, async ({
    page,
    demo,
    backend,
  }) => {
    expose(demo, 133);
    expose(demo, 40, { operative_email: ben });
    const watch = await onCrewPhone(page, demo);
    await page.getByLabel('Operative (email)').fill(ann);
    await watch.connect(breaker);
    await watch.start();
    // The ON event must be answered before the hold below is set, or the hold would catch it
    // instead of the OFF event.
    await expect(page.locator('#uploadState')).toHaveText('OK');
    const hers = backend.hold('POST /api/wearables/events');
    await (link === 'hers' ? watch.stop() : watch.loseLink());
    await watch.move('still');
    // The closing event has reached the backend under the first wearer before the second is named;
    // only its answer is late.
    await hers.arrived;

    await page.getByLabel('Operative (email)').fill(ben);
    await (link === 'hers' ? watch.skip(20) : watch.connect());
    await expect(page.locator('#todayExposure')).toContainText('40 pts');
    const late = page.waitForResponse('**/api/wearables/events');
    hers.release();
    // That the log lacks the message proves something only once the page has read the late answer.
    await isReadBy(page, late);
    await expect(page.getByRole('log')).not.toContainText('EAV reached');

    // 40 and 70 make 110 points. The warning would stay out if the answer about the other wearer
    // had marked it as given.
    expose(demo, 70, { operative_email: ben });
    await expect.poll(() => watch.skip(20).then(watch.told)).toContain('WARN');
  });
}

for (const worked of ['on this link', 'on the link before']) {
  test(`a first figure warns when it holds work that waited, done ${worked}`, async ({
    page,
    context,
    signInAs,
    demo,
  }) => {
    expose(demo, 397);
    await signInAs('operative');
    const watch = await wearWatch(page);
    await watch.connect(breaker);
    // Only the network is cut; the simulated watch stays linked, so the work is recorded and its
    // events have to wait.
    await context.setOffline(true);
    if (worked === 'on the link before') await watch.work(60);
    await watch.loseLink();
    await watch.connect();
    if (worked === 'on this link') await watch.work(60);
    // The waiting minute adds about 4.4 points to 397. The first figure on this link may thus be
    // over 400 already, with no lower one before it to compare.
    await context.setOffline(false);
    await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
  });
}

for (const [occasion, lose] of [
  ['the next wearer has the phone', (page: Page) => name(page, ben)],
  ['the crew’s phone is reloaded', (page: Page) => page.reload()],
] as const) {
  test(`a limit that is crossed when ${occasion} is told when its wearer is named again`, async ({ page, demo }) => {
    expose(demo, 395);
    const watch = await onCrewPhone(page, demo);
    await name(page, ann);
    await watch.connect(breaker);
    await expect(page.locator('#todayExposure')).toContainText('395 pts');
    await watch.start();
    await watch.skip(120);
    await lose(page);
    // With the next wearer the link still stands, so the wrist only has to keep still. A reload
    // has cut the link, and a new one is needed.
    if (occasion === 'the next wearer has the phone') await watch.stop();
    else await watch.connect();
    await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{}, { status: 'closed' }]);
    await watch.skip(20);
    // 395 and almost 9 points are over the limit, but whoever holds the phone now is not known to
    // be the one who worked.
    expect(await watch.told()).not.toContain('STOP');

    await page.getByLabel('Company ID').fill(demo.company);
    await name(page, ann);
    await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
    await expect(page.locator('#exposureNotice')).toHaveText('STOP — ELV exceeded');
  });
}

test('the crew’s phone says that it cannot warn until it knows the wearer', async ({ page, demo }) => {
  // A tenth of a point is missing, which the breaker makes in under two seconds, so the short
  // session below is enough.
  expose(demo, 99.9);
  const watch = await onCrewPhone(page, demo);
  await watch.connect(breaker);
  await watch.start();
  await expect(page.locator('#uploadState')).toHaveText('OK');
  await expect(page.locator('#wearerNotice')).toContainText('cannot warn you');
  await page.getByLabel('Operative (email)').fill(ann);
  await expect(page.locator('#wearerNotice')).toBeEmpty();
  await watch.stop();
  await expect.poll(watch.told).toContain('WARN');
});

for (const profile of ['s5', 'wristband']) {
  test(`"Disconnect" lets the ${profile} tell the STOP that it causes`, async ({ page, signInAs, demo }) => {
    expose(demo, 395);
    await signInAs('operative');
    const watch = await wearWatch(page, { bv_deviceProfile: profile });
    await watch.connect(breaker);
    await expect(page.locator('#todayExposure')).toContainText('395 pts');
    await watch.start();
    await watch.skip(120);
    // The session is still open here. Disconnecting closes it, and the answer to that has to reach
    // the wrist before the link goes.
    await press(page, 'Disconnect');
    await expect(page.locator('#connection')).toHaveText('Not connected');
    // The wristband shows no text, so its last writes are compared: the two of a vibration come
    // before the 3d 00 that ends the connection.
    if (profile === 's5') expect(await watch.told()).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
    else expect((await watch.writes()).slice(-3)).toEqual(['53 00 01', '53 00 00', '3d 00']);
  });
}

for (const [loss, lose] of [
  ['the link drops', (watch: Watch) => watch.loseLink()],
  ['the page is reloaded', (_: Watch, page: Page) => page.reload()],
  [
    '"Disconnect" does not wait for the late answer',
    async (_: Watch, page: Page, backend: Backend) => {
      // Held until the page shows "Not connected", so the answer that crosses the limit finds no
      // link to tell it on.
      const late = backend.hold('POST /api/wearables/events');
      await press(page, 'Disconnect');
      await expect(page.locator('#connection')).toHaveText('Not connected');
      late.release();
    },
  ],
  [
    'the link drops and the page is reloaded later',
    async (watch: Watch, page: Page) => {
      await watch.loseLink();
      // The page already knows of the limit before it is reloaded, but the wrist does not. Showing
      // the notice must not count as telling the wearer.
      await expect(page.locator('#exposureNotice')).toHaveText('STOP — ELV exceeded');
      await page.reload();
    },
  ],
] as const) {
  test(`a limit that is crossed when ${loss} is told on the next link, once`, async ({
    page,
    signInAs,
    demo,
    backend,
  }) => {
    expose(demo, 395);
    await signInAs('operative');
    const watch = await wearWatch(page);
    await watch.connect(breaker);
    await expect(page.locator('#todayExposure')).toContainText('395 pts');
    await watch.start();
    await watch.skip(120);
    await lose(watch, page, backend);
    // After a reload there may be no device to move yet, and the call then throws. That is fine
    // here, as nothing is left to keep still.
    await watch.move('still').catch(() => {});
    await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{}, { status: 'closed' }]);

    await watch.connect();
    await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
    await watch.loseLink();
    await watch.connect();
    await watch.skip(20);
    // The list still holds the STOP of the link before, so telling it again would make two.
    expect((await watch.told()).filter((news) => news === 'STOP')).toHaveLength(1);
  });
}

test('a session over midnight warns by the day that it began, and leaves the new day its warnings', async ({
  page,
  signInAs,
  demo,
}) => {
  const midnight = new Date().setHours(0, 0, 0, 0);
  expose(demo, 395, { start_ts: new Date(midnight - 8 * 3_600_000).toISOString() });
  await signInAs('operative');
  const watch = await wearWatch(page, {}, midnight - 20 * 60_000);
  // The backend's today is the real one, so the day is added to each daily request instead. The
  // route reads this variable when a request comes, which lets the test turn the day at midnight.
  let today = localDay(new Date(midnight - 1));
  await page.route('**/api/havs/daily?*', (route) =>
    route.continue({ url: `${route.request().url()}&work_date=${today}` }),
  );
  await watch.connect(breaker);
  await expect(page.locator('#todayExposure')).toContainText('395 pts');
  await watch.start();
  await watch.skip(20 * 60);
  today = localDay(new Date(midnight));
  await watch.skip(10 * 60);
  await expect(page.locator('#todayExposure')).toHaveText('0 pts');
  // Half an hour makes about 132 points, all for the day before: 395 and 132 are over 400,
  // although today's figure stays at 0.
  await watch.stop();
  await expect.poll(watch.told).toEqual(expect.arrayContaining(['buzz 220', 'STOP', 'ELV']));
  await watch.skip(20);
  await expect(page.locator('#exposureNotice')).toHaveText('STOP — ELV exceeded');

  expose(demo, 150, { start_ts: new Date(midnight + 1).toISOString() });
  await expect.poll(() => watch.skip(20).then(watch.told)).toContain('WARN');
});

for (const [delay, seconds, isWarned] of [
  ['after midnight', 15 * 60, true],
  ['days late', 3 * 86_400, false],
] as const) {
  test(`work of the evening that arrives ${delay} ${isWarned ? 'warns' : 'does not warn'}`, async ({
    page,
    context,
    signInAs,
    demo,
  }) => {
    // Minute -20 of today is 23:40 yesterday. Ten minutes of work and 15 of sleep end at about
    // 00:05 today; the other case starts three days earlier.
    const evening = new Date().setHours(0, -20, 0, 0) - (isWarned ? 0 : seconds * 1000);
    expose(demo, 395, { start_ts: new Date(evening - 8 * 3_600_000).toISOString() });
    await signInAs('operative');
    const watch = await wearWatch(page, {}, evening);
    await watch.connect(breaker);
    await context.setOffline(true);
    await watch.work(10 * 60);
    await watch.loseLink();
    await watch.sleep(seconds);
    await context.setOffline(false);
    await watch.connect();
    await expect.poll(() => wearableSessions(demo).all({ status: 'closed' })).toHaveLength(2);
    // Nothing runs until a matcher is awaited below. Even the first reading comes after 20
    // seconds, so the page has had its chance to warn.
    const news = expect.poll(() => watch.skip(20).then(watch.told));
    if (isWarned) await news.toContain('STOP');
    else await news.not.toContain('STOP');
  });
}
