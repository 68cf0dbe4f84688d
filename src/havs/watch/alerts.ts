/*
 * Maps points to the threshold they reach and holds what each threshold's alert says.
 */
import { POINTS_EAV, POINTS_ELV } from '../records.ts';

export type Threshold = 'eav' | 'elv';

/**
 * The higher limit goes first, as 400 points pass both tests; 399 give 'eav', 99 undefined.
 */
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
