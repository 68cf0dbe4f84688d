import type { Page } from '@playwright/test';
import type { Movement } from '../../local/simulated-watch/movements.ts';
import { simulatedWatchPage } from '../../local/simulated-watch/page.ts';
import type { WearableEvent } from '../../src/havs/records.ts';
import { expect } from '../fixtures.ts';

/** Some hours of work then still end on the backend's today. */
const noLaterThanNoon = () => Math.min(Date.now(), new Date().setHours(12, 0, 0, 0));

/**
 * Opens the watch page with the simulated device on the wrist of whoever is signed in:
 *
 *     const watch = await wearWatch(page);
 *     await watch.connect('Breaker, 10 kg');
 *     await watch.work(60);
 *     await expect.poll(watch.told).toContain('WARN');
 *
 * From here on the browser has a clock of the test's own. It runs as usual, but hours can be passed in no time.
 */
export async function wearWatch(page: Page, stored: Record<string, string> = {}, time = noLaterThanNoon()) {
  await page.clock.install({ time });
  await page.addInitScript((settings) => Object.assign(localStorage, settings), stored);
  const events: WearableEvent[] = [];
  page.on(
    'request',
    (request) => request.url().endsWith('/api/wearables/events') && events.push(request.postDataJSON()),
  );
  await page.goto(simulatedWatchPage);

  const pass = (seconds: number) => page.clock.runFor(seconds * 1000);
  const move = (movement: Movement) =>
    page.evaluate((movement) => void (window.simulatedWatch.device!.movement = movement), movement);

  /** Lets the time go by second by second, so that the text comes however busy the machine is. */
  const passUntil = (id: string, text: string | RegExp) =>
    expect
      .poll(() => pass(1).then(() => page.locator(id).textContent()), { intervals: [0], timeout: 20_000 })
      .toMatch(text);

  async function pick(tool: string) {
    await page.getByRole('dialog').getByRole('button', { name: tool }).click();
    await expect(page.getByLabel('Tool (prompted automatically)')).toHaveValue(tool);
  }

  /** Answers the prompt with the tool, if one is given, and keeps still until the detector is ready. */
  async function connect(tool?: string) {
    await page.getByRole('button', { name: 'Auto-Connect Watch' }).click();
    await expect(page.getByRole('button', { name: 'Auto-Connect Watch' })).toBeEnabled();
    await expect(page.locator('#connection')).toHaveText('Connected');
    if (tool) await pick(tool);
    await passUntil('#havsStateSub', /Logging armed/);
  }

  async function start(movement: Movement = 'breaker') {
    await move(movement);
    await passUntil('#havsState', 'HAVS ON');
  }

  async function stop() {
    await move('still');
    await passUntil('#havsState', 'HAVS OFF');
  }

  /** Without a frame in between. A request that is on its way would run out of patience. */
  const sleep = (seconds: number) => page.clock.fastForward(seconds * 1000);

  /** With just enough frames that the watch is never taken for silent. */
  async function skip(seconds: number) {
    for (let left = seconds; left > 0; left -= 45) {
      await sleep(Math.min(left, 45) - 0.5);
      await pass(0.5);
    }
  }

  /** A session of that length, and the few seconds that the detector needs to believe that it is over. */
  async function work(seconds: number, movement?: Movement) {
    await start(movement);
    await skip(seconds);
    await stop();
  }

  return {
    connect,
    pick,
    work,
    start,
    stop,
    move,
    pass,
    skip,
    sleep,
    /** Every event that the page has tried to send. */
    events,
    loseLink: () => page.evaluate(() => window.simulatedWatch.device!.gatt.disconnect()),
    notify: (hex: string) => page.evaluate((hex) => window.simulatedWatch.device!.notify(hex), hex),
    /** What the wearer has read and felt so far: "STOP", "buzz 220". */
    told: () => page.evaluate(() => window.simulatedWatch.device!.told),
    writes: () => page.evaluate(() => window.simulatedWatch.device!.writes.map(({ hex }) => hex)),
  };
}

export type Watch = Awaited<ReturnType<typeof wearWatch>>;
