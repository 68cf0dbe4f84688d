import { type DeviceProfile, hexByte, packetLength } from './packets.ts';

/** Turns accelerometer frames into samples. Some frames do not say how they are laid out: the last layout holds. */

/** Milli-g, in the device's own axes. */
export type Sample = [x: number, y: number, z: number];

interface Layout {
  /** Of the x axis; y and z follow. */
  offset: number;
  endian: 'be' | 'le';
}

const be4: Layout = { offset: 4, endian: 'be' };
const le4: Layout = { offset: 4, endian: 'le' };
const be6: Layout = { offset: 6, endian: 'be' };
const le6: Layout = { offset: 6, endian: 'le' };
const le5: Layout = { offset: 5, endian: 'le' };

const layoutsByHead: Record<number, Layout | 'carried over' | 'most plausible'> = {
  0x01: 'carried over',
  0x02: le4,
  0x03: le4,
  0x04: 'most plausible',
  0x09: be6,
  0x0a: 'carried over',
  0x0b: be6,
  0x0c: be6,
  0x0d: le5,
  0x0e: be6,
  0x0f: 'carried over',
  0x11: 'carried over',
  0x12: 'carried over',
};

const candidates = [be4, le4, be6, le6, le5];

const defaults = {
  s5: { layout: be4, accelFormat: '', mgPerLsb: 1000 / 16384 },
  wristband: { layout: le5, accelFormat: 'wristband@5/le', mgPerLsb: 1 },
};

function int16(frame: Uint8Array, offset: number, endian: Layout['endian']) {
  const high = frame[endian === 'be' ? offset : offset + 1]!;
  const low = frame[endian === 'be' ? offset + 1 : offset]!;
  return ((high << 24) >> 16) | low;
}

export const magnitudeOf = (x: number, y: number, z: number) => Math.sqrt(x * x + y * y + z * z);

const startsWithTimeOfDay = (frame: Uint8Array) => frame[0]! <= 23 && frame[1]! <= 59 && frame[2]! <= 59;

export class Decoder {
  profile: DeviceProfile = 's5';
  mgPerLsb = defaults.s5.mgPerLsb;
  layout = defaults.s5.layout;
  /** Names the layout last used. */
  accelFormat = defaults.s5.accelFormat;

  /** A calibrated scale does not outlive its profile. */
  setProfile(profile: DeviceProfile) {
    this.profile = profile;
    this.mgPerLsb = defaults[profile].mgPerLsb;
    this.applyProfileDecodeDefaults();
  }

  applyProfileDecodeDefaults() {
    ({ layout: this.layout, accelFormat: this.accelFormat } = defaults[this.profile]);
  }

  /** Nothing for a frame that holds no acceleration. */
  parseAccFrame(frame: Uint8Array): Sample | undefined {
    if (frame.length !== packetLength) return undefined;
    return this.profile === 'wristband' ? this.#parseWristbandAccFrame(frame) : this.#parseTimeXYZ(frame);
  }

  #parseWristbandAccFrame(frame: Uint8Array) {
    const sample = this.#read(frame, le5);
    return startsWithTimeOfDay(frame) && sample.some((axis) => axis !== 0) ? sample : undefined;
  }

  #parseTimeXYZ(frame: Uint8Array) {
    const head = frame[0]!;
    const rule = layoutsByHead[head];
    if (!rule) return undefined;
    if (rule === 'most plausible') this.layout = this.#nearestToGravity(frame);
    else if (rule !== 'carried over') this.layout = rule;
    const subHead = rule === 'most plausible' ? `(0x${hexByte(frame[1]!)})` : '';
    this.accelFormat = `0x${hexByte(head)}${subHead}@${this.layout.offset}/${this.layout.endian}`;
    return this.#read(frame, this.layout);
  }

  #nearestToGravity(frame: Uint8Array) {
    let nearest = { layout: this.layout, distance: Infinity };
    for (const layout of candidates) {
      const magnitude = magnitudeOf(...this.#read(frame, layout));
      const distance = Math.abs(magnitude - 1000);
      if (magnitude >= 50 && magnitude <= 6000 && distance < nearest.distance) nearest = { layout, distance };
    }
    return nearest.layout;
  }

  #read(frame: Uint8Array, { offset, endian }: Layout): Sample {
    return [
      int16(frame, offset, endian) * this.mgPerLsb,
      int16(frame, offset + 2, endian) * this.mgPerLsb,
      int16(frame, offset + 4, endian) * this.mgPerLsb,
    ];
  }
}
