import type { Page } from '@playwright/test';
import { claimsOf } from '../../local/areas/finance/claims.ts';
import { tripsOf } from '../../local/areas/finance/trips.ts';
import { answerDialog, expect, press, test } from '../fixtures.ts';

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
  const setOff = Date.now();
  return (second: number, speed: number, mile = 0) =>
    page.evaluate((detail) => dispatchEvent(new CustomEvent('moved', { detail })), {
      timestamp: setOff + second * 1000,
      coords: { latitude: 53 + mile / 69.0934, longitude: -2, speed },
    });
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
  await press(page, 'Auto: OFF');
  backend.interfere('POST /api/mileage/trips/start', { cut: true });
  await drive(0, 15);
  await drive(15, 15);
  await expect(page.locator('#status')).toHaveText('Start failed');
  await expect(page.getByRole('dialog')).toBeHidden();
  await drive(20, 15);
  await drive(35, 15);
  await expect(page.locator('#status')).toHaveText('Trip running (auto)');
  await drive(1000, 15, 15);

  await page.reload();
  await expect(page.locator('#status')).toHaveText('Trip running (auto)');
  await drive(2000, 15, 0);
  await press(page, 'Stop Trip');
  await expect(page.getByRole('row', { name: /Yard and back/ })).toContainText('30.0');
  expect(claimsOf(demo).all({ user, description: 'Yard and back' })).toMatchObject([{ miles: 30, amount_pence: 1350 }]);
});

test('a trip by hand is not replaced, nor stopped with nonsense or nothing', async ({
  page,
  signInAs,
  backend,
  demo,
}) => {
  const { id: user } = await signInAs('buyer');
  await page.goto(screen);
  await press(page, 'Start Trip');
  await expect(page.locator('#status')).toHaveText('Trip running');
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
  await page.goto(screen);
  await press(page, 'Start Trip');
  await expect(page.locator('#status')).toHaveText('Trip running');
  tripsOf(demo).remove(tripsOf(demo).first({ user })!.id);
  await page.getByLabel('Miles (optional)').fill('4');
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
