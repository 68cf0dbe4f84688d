import { show } from '../words.ts';
import { log } from './log-panel.ts';

export interface SilenceListener {
  began(lastHeard: number): void;
  ended(): void;
}

interface Gap {
  from: number;
  to?: number;
}

const silentAfterMs = 60_000;
const lookEveryMs = 1000;

/** With the day: the page may stay open for many. */
const moment = (time: number) =>
  new Date(time).toLocaleString([], { weekday: 'short', hour: '2-digit', minute: '2-digit' });

/**
 * A watch may hang, and a page may sleep, with the link up. Nobody knows what the tool did meanwhile:
 * that time is not booked as work, and the page keeps saying that it is missing.
 */
export class Silence {
  #lastHeard: number | undefined;
  #timer: ReturnType<typeof setInterval> | undefined;
  #present: Gap | undefined;
  readonly #gaps: Gap[] = [];
  readonly #listener: SilenceListener;

  constructor(listener: SilenceListener) {
    this.#listener = listener;
  }

  /** From here on the watch is expected to go on measuring. */
  heard() {
    this.check();
    this.#lastHeard = Date.now();
    this.#timer ??= setInterval(() => this.check(), lookEveryMs);
    this.#closeGap();
  }

  /** Comes before whatever ends a session: on a page that wakes up, the timer need not be the first to run. */
  check() {
    const from = this.#lastHeard;
    if (from === undefined || this.#present || Date.now() - from < silentAfterMs) return;
    this.#gaps.push((this.#present = { from }));
    log(`No measurement since ${moment(from)}`);
    this.#listener.began(from);
    this.#show();
  }

  streamEnded() {
    this.check();
    clearInterval(this.#timer);
    this.#timer = this.#lastHeard = undefined;
    this.#closeGap();
  }

  #closeGap() {
    if (!this.#present) return;
    this.#present.to = Date.now();
    this.#present = undefined;
    this.#listener.ended();
    this.#show();
  }

  #show() {
    const spans = this.#gaps.map(({ from, to }) => `from ${moment(from)} to ${to ? moment(to) : 'now'}`);
    const advice = this.#present ? 'Connect the watch again.' : 'If you used a tool then, tell your supervisor.';
    const news = `Nothing was measured ${spans.join(', ')}. The watch cannot warn you of work in that time. ${advice}`;
    show('silenceNotice', news, 'bad');
  }
}
