import { POINTS_EAV, POINTS_ELV } from '../records.ts';

export type Threshold = 'eav' | 'elv';

export const thresholdReachedBy = (points: number): Threshold | undefined =>
  points >= POINTS_ELV ? 'elv' : points >= POINTS_EAV ? 'eav' : undefined;

export const alerts = {
  eav: {
    intensity: 140,
    texts: ['EAV', 'WARN'],
    message: 'EAV warning',
    line: 'HAVS alert: EAV reached',
    tone: 'warn',
  },
  elv: {
    intensity: 220,
    texts: ['STOP', 'ELV'],
    message: 'STOP — ELV exceeded',
    line: 'HAVS ALERT: ELV exceeded',
    tone: 'bad',
  },
} as const;

/** Tells each threshold once, at the figure that crosses it. The first figure only says where the day stands. */
export class Crossings {
  #isNews = false;
  #highest: Threshold | undefined;

  /** Even the first figure may hold work that the wearer was never warned of. */
  expectNews() {
    this.#isNews = true;
  }

  crossedBy(points: number): Threshold | undefined {
    const isNews = this.#isNews;
    this.#isNews = true;
    const reached = thresholdReachedBy(points);
    if (!reached || reached === this.#highest || this.#highest === 'elv') return undefined;
    this.#highest = reached;
    return isNews ? reached : undefined;
  }
}
