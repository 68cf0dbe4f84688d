/*
 * Serves the built screens from a local backend, loads each in a slowed-down browser and prints
 * how fast it came up. A few workers take screens from one shared list. For each, `measure` opens
 * a browser context of its own and runs `readFigures` inside the page, and the figures gather in
 * `results`. Only when the list is empty and all workers are done are the results sorted, judged
 * by `missedGoals` and printed.
 */
import { loadavg } from 'node:os';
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
 * `--why` tells what each screen waited for and what moved. On a busy machine, `--side-by-side 1` gives truer times.
 */
const { positionals, values: options } = parseArgs({
  allowPositionals: true,
  options: { why: { type: 'boolean' }, 'side-by-side': { type: 'string', default: '3' } },
});

/**
 * Latency is in milliseconds and throughput in bytes per second: 200,000 is 1.6 Mbit/s down.
 */
const weakSignal = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 94_000 };
/**
 * Milliseconds between the load event and the reading. What paints or moves later is not in the
 * figures.
 */
const timeToSettle = 1800;
const sideBySide = Number(options['side-by-side']);

const backend = await openBackend({ quiet: true });
const { address: origin, server } = await serveTogether(backend, `${workFolder}/dist`, 0);
const browser = await chromium.launch({ executablePath: findBrowser() });

/**
 * One shape for two kinds of entry: `value` and `sources` are read from layout shifts, `element`
 * from the largest paint.
 */
interface Recorded extends PerformanceEntry {
  value: number;
  element?: Element;
  sources: { node?: Node; previousRect: DOMRect; currentRect: DOMRect }[];
}

/** Runs in the page. */
function readFigures() {
  // The helpers stand inside the function because `evaluate` sends only its own text to the page.
  // `buffered` hands over entries from before the observer existed, and `takeRecords` collects
  // them at once, so the callback has nothing to do.
  const recorded = (type: string) => {
    const observer = new PerformanceObserver(() => {});
    observer.observe({ type, buffered: true });
    return observer.takeRecords() as Recorded[];
  };
  // Reads like a selector: a `div` with the id `list` and the class `wide` is `div#list.wide`. A
  // text node goes by its parent, and a node no longer in the page comes as null.
  const name = (node?: Node | null): string =>
    node instanceof Element
      ? [node.localName + (node.id && `#${node.id}`), ...node.classList].join('.')
      : `text in ${node ? name(node.parentElement) : 'what has gone'}`;
  const move = ({ node, previousRect: from, currentRect: to }: Recorded['sources'][number]) =>
    `${name(node)} ${Math.round(from.y)}→${Math.round(to.y)}`;

  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const requests = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const shifts = recorded('layout-shift');
  // The browser adds an entry whenever something larger is painted, so the last one counts. With
  // no entry, `paint` is 0.
  const largest = recorded('largest-contentful-paint').at(-1);
  const paint = largest?.startTime ?? 0;
  // Module scripts run before this event, so its end tells when they are done.
  const ready = navigation!.domContentLoadedEventEnd;
  const events: [number, string][] = [
    [navigation!.responseEnd, `page, ${navigation!.encodedBodySize} bytes`],
    [performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0, 'first paint'],
    [ready, 'ready'],
    [paint, `largest paint: ${name(largest?.element)} "${largest?.element?.textContent?.trim().slice(0, 40) ?? ''}"`],
    ...shifts.map(({ startTime, value, sources }): [number, string] => [
      startTime,
      `shift ${value.toFixed(3)}: ${sources.map(move).join(', ')}`,
    ]),
    ...requests.map(({ name: address, startTime, responseEnd, encodedBodySize }): [number, string] => [
      responseEnd,
      `got ${new URL(address).pathname}, ${encodedBodySize} bytes, asked at ${Math.round(startTime)}`,
    ]),
  ];
  // Only plain numbers and strings go back, since the result is copied out of the page. `isData`
  // is true when a `fetch` was answered before the largest paint; such a screen gets a looser
  // goal.
  return {
    paint,
    ready,
    shift: shifts.reduce((sum, { value }) => sum + value, 0),
    isData: requests.some(({ initiatorType, responseEnd }) => initiatorType === 'fetch' && responseEnd < paint),
    story: events.sort(([one], [other]) => one - other).map(([at, what]) => `${at.toFixed().padStart(20)} ms  ${what}`),
  };
}

/**
 * A new context for each screen means an empty cache, so no screen gains from one opened before
 * it.
 */
async function measure({ address, role, query = '' }: Screen) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-GB', hasTouch: true });
  // Runs before the page's own scripts, so they find the address of this backend already set.
  await context.addInitScript((base) => void (window.BRONTAVEL_API ??= base), origin);
  if (role) await keepSession(context, origin, backend.store, users(backend.store, demoCompany).first({ role })!);
  const page = await context.newPage();
  // The limits are set through the browser's debugging protocol and must stand before `goto`, or
  // the page itself would arrive at full speed.
  const device = await context.newCDPSession(page);
  await device.send('Network.enable');
  await device.send('Network.emulateNetworkConditions', weakSignal);
  // Makes the processor four times slower.
  await device.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(origin + address + query);
  await page.waitForTimeout(timeToSettle);
  const figures = await page.evaluate(readFigures);
  await context.close();
  return { address, ...figures };
}

/**
 * Several parts on the command line widen the choice: an address needs to contain only one of
 * them.
 */
const isWanted = ({ address, leads }: Screen) =>
  !leads && (positionals.length === 0 || positionals.some((part) => address.includes(part)));
const waiting = everyScreen().filter(isWanted);
const results: Awaited<ReturnType<typeof measure>>[] = [];
// `pop` takes a screen off the list before the worker first waits, so no two workers get the same
// one. The order of measuring does not matter, as the results are sorted later.
await Promise.all(
  Array.from({ length: sideBySide }, async () => {
    for (let screen = waiting.pop(); screen; screen = waiting.pop()) results.push(await measure(screen));
  }),
);

/**
 * Names the goals a screen misses; an empty list means it meets them all. A largest paint at 1200
 * ms passes with data (below 1300) and fails without (1000). `ready` can be missed only by
 * addresses with `/blank forms/`.
 */
function missedGoals({ address, paint, ready, shift, isData }: (typeof results)[number]) {
  const isMet = {
    paint: paint < (isData ? 1300 : 1000),
    ready: ready < 900 || !address.includes('/blank forms/'),
    shift: shift < 0.02,
  };
  return Object.entries(isMet).flatMap(([goal, met]) => (met ? [] : [goal]));
}

const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`;
console.log('largest paint   ready   shift');
for (const result of results.sort((one, other) => other.paint - one.paint)) {
  const { address, paint, ready, shift, isData, story } = result;
  const missed = missedGoals(result).map((goal) => `  ✗ ${goal}`);
  const shown = `${isData ? 'data' : '    '}   ${seconds(paint)}  ${seconds(ready)}   ${shift.toFixed(3)}`;
  console.log(`${shown}  ${address}${missed.join('')}`);
  if (options.why) console.log(story.join('\n'));
}
const good = results.filter((result) => missedGoals(result).length === 0);
// The load is the average of the last minute and hints whether other work slowed the run. On
// Windows it is always 0.
console.log(`${good.length} of ${results.length} screens meet every goal. Load average: ${loadavg()[0]!.toFixed(1)}`);
await browser.close();
server.close();
