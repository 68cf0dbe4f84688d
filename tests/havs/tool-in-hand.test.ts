/*
 * Drives the watch page with a simulated device and checks which tool a session is booked under
 * when the tool is missing, late, guessed or changed. Each test opens the page through wearWatch,
 * moves the wrist, and compares the backend's sessions, the captured events or the notices on the
 * page. The sessions are emptied before each test, so an expected array lists what the test itself
 * has made, in order. Routes and stored settings that the first load should meet have to be in
 * place before wearWatch is called.
 */
import type { Page } from '@playwright/test';
import { ingestKeys, wearableSessions } from '../../local/areas/havs/records.ts';
import { expect, press, pressExactly } from '../fixtures.ts';
import { ann, ben, test, toolNamed } from './exposed.ts';
import { wearWatch } from './watch.ts';

const hammerDrill = 'SDS Max hammer drill';

/**
 * The name matches any part of a button's label, and the locator is evaluated anew at each use, so
 * it follows a list that changes while the dialog stays open.
 */
const offered = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name });

test('a prompt that opened before the company’s tools were there offers them once they are', async ({
  page,
  signInAs,
}) => {
  await signInAs('operative');
  // Blocked before wearWatch loads the page, so that even the first request fails and the prompt
  // has only the built-in list.
  await page.route('**/*tools?*', (route) => route.abort());
  const watch = await wearWatch(page);
  await watch.connect();
  await expect(offered(page, 'Stihl saw')).toBeVisible();
  await page.unroute('**/*tools?*');
  await watch.skip(30);
  await expect(offered(page, 'Plate compactor')).toBeVisible();
  // The company's list replaces the built-in one; a merged list would still show the saw.
  await expect(offered(page, 'Stihl saw')).toHaveCount(0);
});

test('a tool picked from the built-in list is asked for again, and never booked as another', async ({
  page,
  signInAs,
  demo,
}) => {
  await signInAs('operative');
  let release = () => {};
  // The executor runs at once, so release is the real resolver before a request can come, and one
  // call lets go all that are held.
  const released = new Promise<void>((resolve) => (release = resolve));
  // All of them: the page asks again each half minute.
  await page.route('**/api/havs/tools*', (route) => released.then(() => route.continue()));
  const watch = await wearWatch(page);
  await watch.connect('Drill');
  await watch.work(10);
  await expect.poll(() => wearableSessions(demo).all()).toMatchObject([{ status: 'closed', tool_id: null }]);
  await expect(page.locator('#toolNotice')).toContainText('your work adds no points');

  release();
  // The button is held down for 600 ms. Were it replaced by a redrawn list in that time, mouse
  // down and mouse up would hit different elements and the pick would be lost.
  await offered(page, hammerDrill).click({ delay: 600 });
  await watch.work(600);
  const { id: tool_id, vibration_ms2 } = toolNamed(demo, hammerDrill);
  // Arrays have to match in length too: exactly two sessions, where {} accepts the first whatever
  // it holds.
  await expect
    .poll(() => wearableSessions(demo).all())
    .toMatchObject([{}, { status: 'closed', tool_id, vibration_ms2 }]);
});

test('typing the company on the crew’s phone brings its tools', async ({ page, demo }) => {
  const watch = await wearWatch(page, { bv_ingestKey: ingestKeys(demo).all()[0]!.key });
  await watch.connect('Angle grinder');
  await page.getByLabel('Company ID').fill(demo.company);
  await watch.pass(1);
  await watch.pick(hammerDrill);
  await expect(offered(page, 'Stihl saw')).toHaveCount(0);
});

test('work without a tool is not forgotten until it has one', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect();
  await pressExactly(page, 'Close');
  await watch.work(60);
  await expect(page.locator('#toolNotice')).toContainText('Choose a tool now');
  await press(page, 'Change tool');
  await watch.pick(hammerDrill);
  // The picked tool counts from now on, but the minute already worked still has none, so the
  // notice changes instead of going away.
  await expect(page.locator('#toolNotice')).not.toContainText('Choose a tool now');
  await expect(page.locator('#toolNotice')).toContainText('Pending tools');

  await page.reload();
  await watch.connect();
  await expect(page.locator('#toolNotice')).toContainText('Pending tools');
  const [session] = wearableSessions(demo).all();
  // The tool is filled in on the backend, behind the page's back, so the notice can clear only if
  // the page asks again.
  wearableSessions(demo).change(session!.id, { tool_id: 3, vibration_ms2: 9.5 });
  await watch.skip(20);
  await expect(page.locator('#toolNotice')).toBeEmpty();
});

test('work that goes on while the link comes back is logged, though nobody names the tool', async ({
  page,
  signInAs,
}) => {
  await signInAs('operative');
  const watch = await wearWatch(page);
  await watch.connect();
  await pressExactly(page, 'Close');
  await watch.loseLink();
  await expect(page.locator('#connection')).toHaveText('Not connected');
  await watch.move('breaker');
  // Not watch.connect(), which would wait for "Logging armed" and expects a still wrist; here the
  // breaker is already running.
  await press(page, 'Auto-Connect Watch');
  await expect(page.getByRole('dialog')).toContainText('we’ll log as UNASSIGNED');
  await watch.start();
  expect(watch.events).toMatchObject([{ state: 'ON', tool_id: null }]);
  await watch.pick('Breaker, 10 kg');
  await expect(page.locator('#havsState')).toHaveText('HAVS ON');
});

test('a session keeps its wearer, and the next wearer is asked for the tool', async ({ page, demo }) => {
  const watch = await wearWatch(page, { bv_ingestKey: ingestKeys(demo).all()[0]!.key });
  const wearer = page.getByLabel('Operative (email)');
  await page.getByLabel('Company ID').fill(demo.company);
  await watch.connect(hammerDrill);
  // The session starts under a half-typed address. Completing it must still give the session to
  // ann, while naming ben later, in the middle of the same session, must not.
  await wearer.fill('operative@de');
  await watch.start();
  await wearer.fill(ann);
  await wearer.blur();
  await watch.skip(120);
  await wearer.fill(ben);
  await wearer.blur();
  await watch.stop();
  await watch.start();
  // Picking needs an open dialog, so this also proves that the next wearer was asked. The same
  // goes for the last pick below.
  await watch.pick('Plate compactor');
  await watch.stop();
  await expect
    .poll(() => wearableSessions(demo).all(({ operative_email }) => [ann, ben].includes(operative_email ?? '')))
    .toMatchObject([
      { operative_email: ann, status: 'closed', vibration_ms2: 9.5 },
      { operative_email: ben, status: 'closed', vibration_ms2: 5.5 },
    ]);

  await wearer.fill(ann);
  await wearer.blur();
  await watch.pick(hammerDrill);
});

test('auto detect follows a change from one tool to another', async ({ page, signInAs, demo }) => {
  await signInAs('operative');
  const watch = await wearWatch(page, { bv_autoToolDetect: '1' });
  await watch.connect();
  for (const tool of ['grinder', 'grinder', 'breaker'] as const) await watch.work(10, tool);
  await expect
    .poll(() =>
      wearableSessions(demo)
        .all()
        .map(({ vibration_ms2 }) => vibration_ms2),
    )
    .toEqual([5, 5, 11.5]);
  // The second grinder session sends no guess of its own, yet is booked at 5 m/s² like the first;
  // only the change to the breaker brings a new guess.
  expect(watch.events.filter(({ state }) => state === 'ON').map(({ tool_guess }) => tool_guess?.category)).toEqual([
    'grinder',
    undefined,
    'breaker',
  ]);
});
