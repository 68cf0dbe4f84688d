import type { MetricSnapshot } from './metrics.ts';

/** Raw frames, samples and figures, recorded on request so that a misbehaving device can be studied at a desk. */

export type WristEvent =
  | { tMs: number; type: 'notify'; len: number; head: number | null; hex: string }
  | { tMs: number; type: 'acc'; axMg: number; ayMg: number; azMg: number; fmt: string }
  | (MetricSnapshot & { type: 'metric' });

export const mostEvents = 200_000;

export class WristLog {
  isRecording = false;
  startedAt: string | null = null;
  /** A ring, since taking the oldest off a list of this length moves all the others. */
  #ring: WristEvent[] = [];
  #count = 0;

  start(now: Date) {
    this.clear();
    this.isRecording = true;
    this.startedAt = now.toISOString();
  }

  clear() {
    this.#ring = [];
    this.#count = 0;
    this.startedAt = null;
  }

  push(event: WristEvent) {
    if (this.isRecording) this.#ring[this.#count++ % mostEvents] = event;
  }

  get events() {
    const oldest = this.#count % mostEvents;
    return this.#ring.slice(oldest).concat(this.#ring.slice(0, oldest));
  }
}

export function wristLogFileName(deviceName: string | null, profile: string, endedAt: string) {
  const device = (deviceName || profile).replace(/[^\w.-]+/g, '-').slice(0, 40) || 'device';
  return `wrist-log_${device}_${profile}_${endedAt.replace(/[:.]/g, '-')}.json`;
}
