import { parseArgs } from 'node:util';
import { chromium } from '@playwright/test';
import { openBackend } from '../local/backend.ts';
import { demoCompany } from '../local/demo.ts';
import { users } from '../local/people.ts';
import { workFolder } from '../local/place.ts';
import { serveTogether } from '../local/serve.ts';
import { findBrowser } from '../tests/browser.ts';
import { everyScreen, type Screen } from '../tests/every-screen.ts';
import { keepSession } from '../tests/session.ts';

/**
 * Opens each built screen as an old phone on a weak signal would, with an empty cache, and prints the slowest first:
 * npm run build && npm run bench -- [part of an address]. "Ready" is when the page's scripts have run.
 */
const { positionals } = parseArgs({ allowPositionals: true });

const weakSignal = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 94_000 };
const timeToSettle = 1800;
const sideBySide = 3;

const backend = await openBackend({ quiet: true });
const { address: origin, server } = await serveTogether(backend, `${workFolder}/dist`, 0);
const browser = await chromium.launch({ executablePath: findBrowser() });

async function measure({ address, role, query = '' }: Screen) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-GB', hasTouch: true });
  await context.addInitScript((base) => void (window.BRONTAVEL_API ??= base), origin);
  if (role) await keepSession(context, origin, backend.store, users(backend.store, demoCompany).first({ role })!);
  const page = await context.newPage();
  const device = await context.newCDPSession(page);
  await device.send('Network.enable');
  await device.send('Network.emulateNetworkConditions', weakSignal);
  await device.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(origin + address + query);
  await page.waitForTimeout(timeToSettle);
  const figures = await page.evaluate(() => {
    const recorded = (type: string) => {
      const observer = new PerformanceObserver(() => {});
      observer.observe({ type, buffered: true });
      return observer.takeRecords() as (PerformanceEntry & { value: number; sources: { node?: Node }[] })[];
    };
    const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
    const shifts = recorded('layout-shift').sort((one, other) => other.value - one.value);
    const moved = shifts[0]?.sources[0]?.node;
    return {
      moved: moved instanceof Element ? `${moved.localName}#${moved.id}.${moved.className}` : 'text',
      paint: recorded('largest-contentful-paint').at(-1)?.startTime ?? 0,
      shift: shifts.reduce((sum, { value }) => sum + value, 0),
      ready: navigation!.domContentLoadedEventEnd,
    };
  });
  await context.close();
  return { address, ...figures };
}

const isWanted = ({ address, leads }: Screen) =>
  !leads && (positionals.length === 0 || positionals.some((part) => address.includes(part)));
const waiting = everyScreen().filter(isWanted);
const results: Awaited<ReturnType<typeof measure>>[] = [];
await Promise.all(
  Array.from({ length: sideBySide }, async () => {
    for (let screen = waiting.pop(); screen; screen = waiting.pop()) results.push(await measure(screen));
  }),
);

const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`;
console.log('largest paint   ready   shift');
for (const { address, paint, ready, shift, moved } of results.sort((one, other) => other.paint - one.paint)) {
  console.log(
    `${seconds(paint).padStart(13)}  ${seconds(ready)}   ${shift.toFixed(3)}  ${address}${shift >= 0.02 ? `  (${moved})` : ''}`,
  );
}
await browser.close();
server.close();
