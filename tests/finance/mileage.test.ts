/*
 * Plays whole journeys on the mileage screen by feeding it made-up positions, or by pressing its
 * buttons and typing the miles. Trips are followed through reloads, lost answers, a second window
 * and a change of user, then compared with the trips and claims in the demo records. Position
 * tests call takeTheWheel before the page is opened and then steer with the function it returns;
 * the others begin with startByHand or press Start Trip themselves.
 */
import type { Page } from '@playwright/test';
import { claimsOf } from '../../local/areas/finance/claims.ts';
import { tripsOf } from '../../local/areas/finance/trips.ts';
import { answerDialog, expect, expectTold, press, test } from '../fixtures.ts';

const screen = '/field/mileage';

test.use({ permissions: ['geolocation'], geolocation: { latitude: 53, longitude: -2 } });

/** Lets the test be the device's position watch, with a clock of its own. */
async function takeTheWheel(page: Page) {
  await page.addInitScript(() => {
    navigator.geolocation.watchPosition = (moved) => {
      addEventListener('moved', (event) => moved((event as CustomEvent).detail));
      return 1;
    };
  });
  // Kept in the test and not in the page, so seconds go on counting from the same moment across a
  // reload.
  const setOff = Date.now();
  // Speed is in metres a second, as the browser gives it, and miles run due north: mile 15 lies 15
  // / 69.0934, about 0.217 degrees, above latitude 53.
  return (second: number, speed: number, mile = 0) =>
    page.evaluate((detail) => dispatchEvent(new CustomEvent('moved', { detail })), {
      timestamp: setOff + second * 1000,
      coords: { latitude: 53 + mile / 69.0934, longitude: -2, speed },
    });
}

/**
 * Returns only once the trip is running, so callers can take it from the records at once.
 */
async function startByHand(page: Page) {
  await page.goto(screen);
  await page.getByLabel('Trip type').selectOption('business');
  await press(page, 'Start Trip');
  await expect(page.locator('#status')).toHaveText('Trip running');
}

test('a round trip starts by itself, survives a reload and claims its miles', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  const { id: user } = await signInAs('supervisor');
  const drive = await takeTheWheel(page);
  await page.goto(screen);
  await page.getByLabel('Purpose').fill('Yard and back');
  await page.getByLabel('Trip type').selectOption('business');
  await press(page, 'Auto: OFF');
  backend.interfere('POST /api/mileage/trips/start', { cut: true });
  await drive(0, 15);
  await drive(15, 15);
  await expect(page.locator('#status')).toHaveText('Start failed');
  // Auto tried this start, not a person, so the failure belongs in the status line and must not
  // open a dialog.
  await expect(page.getByRole('dialog')).toBeHidden();
  // Two more fast readings, again fifteen seconds apart, are enough for a fresh attempt.
  await drive(20, 15);
  await drive(35, 15);
  await expect(page.locator('#status')).toHaveText('Trip running (auto)');
  await drive(1000, 15, 15);

  await page.reload();
  await expect(page.locator('#status')).toHaveText('Trip running (auto)');
  await expect(page.getByLabel('Trip type')).toBeDisabled();
  await expect(page.getByLabel('Trip type')).toHaveValue('business');
  // Back at mile 0 the straight distance is nothing, so the miles have to add up along the way: 15
  // out before the reload and 15 home make 30, claimed at 45p each as 1350 pence.
  await drive(2000, 15, 0);
  await press(page, 'Stop Trip');
  await expect(page.getByRole('row', { name: /Yard and back/ })).toContainText('30.0');
  expect(claimsOf(demo).all({ user, description: 'Yard and back' })).toMatchObject([{ miles: 30, amount_pence: 1350 }]);
  await expect(page.getByLabel('Trip type')).toBeEnabled();
});

test('two windows with Auto on start one trip', async ({ page, context, signInAs, backend, demo }) => {
  const { id: user } = await signInAs('buyer');
  const second = await context.newPage();
  const drives = [await takeTheWheel(page), await takeTheWheel(second)];
  await page.goto(screen);
  await press(page, 'Auto: OFF');
  // Opened after Auto was switched on, the second window must find it on by itself; nobody presses
  // the button there.
  await second.goto(screen);
  const start = backend.hold('POST /api/mileage/trips/start');
  // Time is the outer loop, so both windows have moved for fifteen seconds while the first start
  // is still held.
  for (const time of [0, 15]) for (const drive of drives) await drive(time, 15);
  await start.arrived;
  await expect(second.locator('#status')).toHaveText('Starting…');
  start.release();
  for (const window of [page, second]) await expect(window.locator('#status')).toHaveText('Trip running (auto)');
  expect(tripsOf(demo).all({ user })).toHaveLength(1);
});

test('a start whose answer was lost is taken up, by Auto and by hand, and never doubled', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  const { id: user } = await signInAs('buyer');
  const drive = await takeTheWheel(page);
  const status = page.locator('#status');
  const loseStart = async (listed: string) => {
    // Waits for the list to be loaded before cutting it off; from then on the page can't learn
    // from it that the trip exists.
    await expect(page.locator('#trips')).toContainText(listed);
    backend.interfere('POST /api/mileage/trips/start', { loseAnswer: true });
    await page.route('**/api/mileage/trips?*', (route) => route.abort());
  };
  await page.goto(screen);
  await press(page, 'Auto: OFF');
  await loseStart('No trips yet.');
  for (const second of [0, 20]) {
    await drive(second, 15);
    await drive(second + 15, 15);
    await expect(status).toHaveText('Start failed');
  }
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.unrouteAll();
  // The trip taken up here must reach back to its first start: 3 miles driven without an answer
  // and 2 more up to mile 5 give the 5 expected below.
  await drive(400, 15, 3);
  await drive(415, 15, 3);
  await expect(status).toHaveText('Trip running (auto)');
  // Two minutes at a standstill end the trip without a button.
  await drive(600, 0, 5);
  await drive(720, 0, 5);
  await expect(status).toHaveText('Trip stopped');

  await loseStart('5.0');
  await press(page, 'Start Trip');
  await expectTold(page, 'may have started all the same');
  await page.reload();
  // The unanswered start has to be remembered across the reload, or this press would quietly begin
  // another trip.
  await press(page, 'Start Trip');
  await expectTold(page, 'That trip may be running', false);
  await page.unrouteAll();
  await page.getByLabel('Miles (optional)').fill('4');
  await press(page, 'Stop Trip');
  await expect(status).toHaveText('Trip stopped');
  expect(tripsOf(demo).all({ user })).toMatchObject([{ miles_total: 5 }, { miles_total: 4 }]);
});

test('miles that the backend does not take after an earlier stop are told', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  const { id: user } = await signInAs('buyer');
  await startByHand(page);
  // Stops the trip in the records behind the page's back, with 5 miles, while the device still
  // believes it is running.
  tripsOf(demo).change(tripsOf(demo).first({ user })!.id, { stopped_at: new Date().toISOString(), miles_total: 5 });
  await page.getByLabel('Miles (optional)').fill('35');
  backend.interfere('POST /api/mileage/trips/stop', { status: 400, body: { error: 'Stopped already' } });
  await press(page, 'Stop Trip');
  await expectTold(page, 'Remove this trip from the device', false);
  // A plain success doesn't prove that the 35 miles were taken; the page has to notice that the
  // record still says 5.
  backend.interfere('POST /api/mileage/trips/stop', { status: 200, body: { success: true } });
  await press(page, 'Stop Trip');
  await expect(page.locator('#tripNote')).toHaveText('This trip is recorded with 5.0 miles, not 35.0.');
});

test('a trip by hand is not replaced, nor stopped with nonsense or nothing', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  const { id: user } = await signInAs('buyer');
  await startByHand(page);
  await press(page, 'Start Trip');
  await answerDialog(page, true);

  await press(page, 'Stop Trip');
  await expect(page.getByRole('dialog')).toContainText('ends where it began');
  await answerDialog(page, false);
  await page.getByLabel('Miles (optional)').fill('-3');
  await press(page, 'Stop Trip');
  await expect(page.getByText('Miles must be a positive number')).toBeVisible();

  await page.getByLabel('Miles (optional)').fill('12.5');
  backend.interfere('POST /api/mileage/trips/stop', { loseAnswer: true });
  await press(page, 'Stop Trip');
  await answerDialog(page, true);
  // Stopping again after the lost answer must settle the same trip, leaving one trip of 12.5 miles
  // and one claim.
  await press(page, 'Stop Trip');
  await expect(page.locator('#status')).toHaveText('Trip stopped');
  expect(tripsOf(demo).all({ user })).toMatchObject([{ miles_total: 12.5 }]);
  expect(claimsOf(demo).all({ user })).toHaveLength(1);

  backend.interfere('GET /api/mileage/trips/export.csv', { status: 500, body: { error: 'No disk' } });
  await press(page, 'Export CSV');
  await expect(page.getByRole('dialog')).toContainText('No disk');
});

test('a trip that the backend does not know can be given up', async ({ page, signInAs, demo }) => {
  const { id: user } = await signInAs('buyer');
  await startByHand(page);
  tripsOf(demo).remove(tripsOf(demo).first({ user })!.id);
  await page.getByLabel('Miles (optional)').fill('4');
  // Declining keeps the trip on the device, so the second round can ask the same question and give
  // it up.
  for (const [isGivenUp, status] of [
    [false, 'Trip running'],
    [true, 'No active trip'],
  ] as const) {
    await press(page, 'Stop Trip');
    await expect(page.getByRole('dialog')).toContainText('Its 4.0 miles are not recorded.');
    await answerDialog(page, isGivenUp);
    await expect(page.locator('#status')).toHaveText(status);
  }
});

test('two people on one phone each keep their own trip', async ({ page, signInAs }) => {
  // Both people start before either stops. A trip shared between them would show the second one
  // "Trip running" where "No active trip" is expected.
  for (const [button, before, after] of [
    ['Start Trip', 'No active trip', 'Trip running'],
    ['Stop Trip', 'Trip running', 'Trip stopped'],
  ] as const) {
    for (const role of ['buyer', 'qs'] as const) {
      await signInAs(role);
      await page.goto(screen);
      await expect(page.locator('#status')).toHaveText(before);
      await page.getByLabel('Miles (optional)').fill('4');
      await press(page, button);
      await expect(page.locator('#status')).toHaveText(after);
    }
  }
});

test('Auto stays with whoever switched it on, and counts nothing while a colleague is signed in', async ({
  page,
  context,
  signInAs,
  demo,
}) => {
  const { id: user } = await signInAs('buyer');
  const drive = await takeTheWheel(page);
  await page.goto(screen);
  await press(page, 'Auto: OFF');
  await drive(0, 15);
  await drive(15, 15);
  await expect(page.locator('#status')).toHaveText('Trip running (auto)');

  await signInAs('qs');
  const colleague = await context.newPage();
  await colleague.goto(screen);
  await expect(colleague.locator('#status')).toHaveText('No active trip');
  await expect(colleague.locator('#autoLabel')).toHaveText('Auto: OFF');
  await expect(page.locator('.bv-somebodyElse')).toBeVisible();
  // These 30 miles are driven while the colleague is signed in and must not count. The buyer's
  // trip goes on from mile 0 to mile 2, hence a total of 2.
  await drive(1000, 15, 15);
  await drive(2000, 15, 0);

  await signInAs('buyer');
  await expect(page.locator('.bv-somebodyElse')).toBeHidden();
  await drive(3000, 15, 2);
  await press(page, 'Stop Trip');
  await expect(page.locator('#status')).toHaveText('Trip stopped');
  expect(tripsOf(demo).all({ user })).toMatchObject([{ miles_total: 2 }]);
});
