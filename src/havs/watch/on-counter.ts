import { show } from '../words.ts';

/** The time in vibration since the watch was connected, whatever became of the uploads. */
export class LocalOnCounter {
  #finishedMs = 0;
  #runningSince: number | undefined;
  #repaintTimer: ReturnType<typeof setInterval> | undefined;

  reset() {
    this.freeze();
    this.#finishedMs = 0;
    this.#paint();
  }

  start() {
    this.#runningSince ??= Date.now();
    this.#repaintTimer ??= setInterval(() => this.#paint(), 250);
    this.#paint();
  }

  stop(at = Date.now()) {
    this.#finishedMs += this.#runningMs(at);
    this.freeze();
    this.#paint();
  }

  /** The text keeps its last value. */
  freeze() {
    clearInterval(this.#repaintTimer);
    this.#repaintTimer = this.#runningSince = undefined;
  }

  #runningMs(until = Date.now()) {
    return Math.max(0, until - (this.#runningSince ?? Infinity));
  }

  #paint() {
    show('localOn', `Local ON: ${((this.#finishedMs + this.#runningMs()) / 1000).toFixed(1)}s`);
  }
}
