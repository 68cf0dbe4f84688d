/** The two times of the watch page. They are passed in, so that a working day can be played in seconds. */
export interface Clock {
  /** Milliseconds since the epoch: for the detector, sessions and events. */
  now(): number;
  /** Never set back: for the window of samples and its filter. */
  monotonic(): number;
}

export const deviceClock: Clock = { now: () => Date.now(), monotonic: () => performance.now() };

/** Keeps a line that every frame would write from flooding the log. */
export class Throttle {
  readonly #period: number;
  #last = -Infinity;

  constructor(period: number) {
    this.#period = period;
  }

  isDue(now: number) {
    if (now - this.#last <= this.#period) return false;
    this.#last = now;
    return true;
  }

  reset() {
    this.#last = -Infinity;
  }
}

/** Where the parts of the page tell what they do. */
export interface Journal {
  log(line: string): void;
  /** For lines that repeat as long as frames come; only the latest are kept. */
  trace(line: string): void;
}
