import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Messenger, textsOfCard } from './messenger.ts';
import type { Command } from './packets.ts';

beforeEach(() => vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

function watch() {
  const written: string[] = [];
  const failures: string[] = [];
  const link = {
    isConnected: true,
    isWristband: false,
    writePreamble: async () => {},
    cmdWristbandVibePulse: async () => void written.push('pulse'),
    async writeCmd({ label }: Command) {
      // Each entry makes one write fail. The link still says it is connected, so only the message
      // tells a disconnection from another error.
      if (failures.length > 0) throw new Error(failures.shift());
      // The label holds either a quoted text or "=" and an intensity. The group that did not match
      // joins as nothing, which leaves for example "120 220".
      written.push(`${Date.now()} ${/'(.*)'|=(\d+)/.exec(label)!.slice(1).join('')}`);
    },
  };
  return { link, written, failures, messenger: new Messenger(link, () => {}) };
}

async function outcomesOf(...jobs: Promise<unknown>[]) {
  // The errors are caught before the clock moves, so a rejected job becomes its message and does
  // not end the wait for the others.
  const settled = Promise.all(jobs.map((job) => job.catch((error: Error) => error.message)));
  await vi.runAllTimersAsync();
  return settled;
}

test('jobs go in order, 120 ms apart, and a repeated text is not written again', async () => {
  const { messenger, written } = watch();
  await outcomesOf(
    messenger.enqueueWatchText('A'),
    messenger.enqueueWatchText('A'),
    messenger.alert(220, 'STOP', 'ELV'),
  );
  expect(written).toEqual(['0 A', '120 220', '240 STOP', '360 ELV']);
});

test('a failed write costs one job, a disconnection all that wait', async () => {
  const { messenger, failures } = watch();
  const texts = () => outcomesOf(messenger.enqueueWatchText('A'), messenger.enqueueWatchText('B'));
  failures.push('GATT Error Unknown.');
  expect(await texts()).toEqual(['GATT Error Unknown.', true]);
  failures.push('Disconnected');
  expect(await texts()).toEqual(['Disconnected', 'Disconnected']);
});

test('a wristband buzzes and gets no texts', async () => {
  const { messenger, link, written } = watch();
  link.isWristband = true;
  expect(await outcomesOf(messenger.enqueueVibe(140), messenger.enqueueWatchText('EAV'))).toEqual([true, false]);
  expect(written).toEqual(['pulse']);
});

test('the watch hears of a state once it has lasted two seconds', async () => {
  const { messenger, written } = watch();
  // OFF is written at 2000. ON comes at 3000 and is replaced at 4999, a millisecond too early to
  // be told. The second OFF is due at 6999 but is what the watch already shows. ON from 8000 is
  // written at 10000.
  for (const [state, lasts] of [
    ['OFF', 3000],
    ['ON', 1999],
    ['OFF', 3001],
    ['ON', 3000],
  ] as const) {
    messenger.scheduleWatchHavsState(state);
    await vi.advanceTimersByTimeAsync(lasts);
  }
  expect(written).toEqual(['2000 HAVS OFF', '10000 HAVS ON']);
});

test.each([
  [{ email: 'ann.lee.jones@a.example', site: '12', tool: 'Angle grinder' }, ['BRONT', 'ANN.LEE', 'S12', 'ANGLE G']],
  [{ email: '', site: '', tool: '' }, ['BRONT', 'USER', 'SITE', 'TOOL']],
  [{ email: '@a.example', site: '', tool: '' }, ['BRONT', '—', 'SITE', 'TOOL']],
])('the card of %o', (card, texts) => expect(textsOfCard(card)).toEqual(texts));
