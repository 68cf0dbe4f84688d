/** The detector's settings: six that follow the tool or the user, and those that are fixed. */

export const DETECT_DEFAULTS = {
  onThresholdMg: 22,
  offThresholdMg: 18,
  onHoldMs: 1500,
  offHoldMs: 3000,
  minOnMs: 2500,
  minOffMs: 3000,
};

export type Tuning = typeof DETECT_DEFAULTS;

export const DETECT = {
  /** The least ON threshold while no baseline is known. */
  provisionalOnThresholdMg: 30,
  baselineTauMs: 8000,
  /** Deviations above the baseline's mean at which vibration begins. */
  baselineK: 4,
  onMaxSpikeRatio: 8,
  onMaxHpFlatRatio: 2.6,
  onBypassHpFlatMg: 120,
  onMaxDynMinusHpMg: 35,
  onMaxDynMinusHpRatio: 0.6,
  onBypassDynMinusHpHpMg: 250,
  /** Somebody who is at work already will not keep still for a baseline. */
  bypassBaselineOnMg: 800,
  bypassBaselineHoldMs: 1500,
} as const;

interface TuningField {
  setting: keyof Tuning;
  id: string;
  label: string;
  example: number;
  range: [least: number, most: number];
}

export const tuningFields: TuningField[] = [
  {
    setting: 'onThresholdMg',
    id: 'detOnThresholdMg',
    label: 'Detect ON threshold (mg)',
    example: 30,
    range: [1, 5000],
  },
  {
    setting: 'offThresholdMg',
    id: 'detOffThresholdMg',
    label: 'Detect OFF threshold (mg)',
    example: 18,
    range: [0.1, 5000],
  },
  { setting: 'onHoldMs', id: 'detOnHoldMs', label: 'Hold ON (ms)', example: 2000, range: [0, 60_000] },
  { setting: 'offHoldMs', id: 'detOffHoldMs', label: 'Hold OFF (ms)', example: 6000, range: [0, 600_000] },
  { setting: 'minOnMs', id: 'detMinOnMs', label: 'Min ON time (ms)', example: 6000, range: [0, 600_000] },
  { setting: 'minOffMs', id: 'detMinOffMs', label: 'Min OFF time (ms)', example: 3000, range: [0, 600_000] },
];

/** With OFF at or above ON, one and the same vibration would start and end sessions for ever. */
const withHysteresis = (tuning: Tuning): Tuning =>
  tuning.offThresholdMg < tuning.onThresholdMg
    ? tuning
    : { ...tuning, offThresholdMg: Math.max(0.1, tuning.onThresholdMg - 1) };

export function tunedForMagnitude(tuning: Tuning, ms2: number): Tuning {
  if (ms2 <= 3.5) return { ...tuning, onThresholdMg: 14, offThresholdMg: 11, onHoldMs: 1200, offHoldMs: 2200 };
  if (ms2 <= 7.5) return { ...tuning, onThresholdMg: 22, offThresholdMg: 18, onHoldMs: 1500, offHoldMs: 3000 };
  return { ...tuning, onThresholdMg: 30, offThresholdMg: 22, onHoldMs: 1500, offHoldMs: 3000 };
}

/** What is empty, no number or out of range leaves its setting as it is. */
export function tunedByHand(tuning: Tuning, typedInto: (field: TuningField) => string): Tuning {
  const tuned = { ...tuning };
  for (const field of tuningFields) {
    const value = Number(typedInto(field).trim() || NaN);
    if (value >= field.range[0] && value <= field.range[1]) tuned[field.setting] = value;
  }
  return withHysteresis(tuned);
}

const inSeconds = (milliseconds: number) => Math.round(milliseconds / 100) / 10;

export const describeHolds = ({ onHoldMs, offHoldMs }: Tuning) =>
  `ON ${inSeconds(onHoldMs)}s / OFF ${inSeconds(offHoldMs)}s`;

export const describeThresholds = ({ onThresholdMg, offThresholdMg }: Tuning) =>
  `on>=${onThresholdMg.toFixed(1)}mg off<=${offThresholdMg.toFixed(1)}mg`;
