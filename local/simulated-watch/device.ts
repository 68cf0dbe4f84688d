import type { BluetoothDevice } from '../../src/havs/watch/bluetooth.ts';
import { SimulatedServer } from './gatt.ts';
import { frameEveryMs, type Movement, movements, s5Frame, wristbandFrame } from './movements.ts';

/** A wrist device's firmware. It reads the bytes by itself, and shares no code with the page that it is to check. */

export type Profile = 's5' | 'wristband';

const toHex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join(' ');
const fromHex = (hex: string) => Uint8Array.from(hex.match(/[\da-f]{2}/gi) ?? [], (pair) => Number.parseInt(pair, 16));

const wristbandReplies: Record<string, string> = {
  '01': '81',
  '08': '88 aa bb cc dd ee ff',
  '30': 'b0 00 55',
  '3c': 'bc 00 10 27',
  '3f': 'bf 00 01',
  '53': 'd3',
};

export class SimulatedDevice extends EventTarget implements BluetoothDevice {
  readonly name: string;
  readonly profile: Profile;
  readonly gatt = new SimulatedServer({ written: (bytes) => this.#take(bytes), disconnected: () => this.#goSilent() });
  readonly writes: { time: number; hex: string }[] = [];
  /** What the wearer has read and felt: "STOP", "buzz 220". */
  readonly told: string[] = [];
  movement: Movement = 'still';
  #stream: ReturnType<typeof setInterval> | undefined;
  #frames = 0;
  /** How much of the S5's preamble has come since the last packet that needs it. */
  #preamble: '' | 'begun' | 'complete' = '';

  constructor(profile: Profile, name: string) {
    super();
    this.profile = profile;
    this.name = name;
  }

  notify(hex: string) {
    this.gatt.notify(fromHex(hex));
  }

  #take(bytes: Uint8Array) {
    const hex = toHex(bytes);
    this.writes.push({ time: Date.now(), hex });
    if (hex === '3d 00') this.#stopStream();
    else if (this.profile === 's5') this.#takeAsS5(hex, bytes);
    else this.#takeAsWristband(hex);
  }

  #takeAsS5(hex: string, bytes: Uint8Array) {
    if (hex === '30') return void (this.#preamble ||= 'begun');
    if (hex === '57 01') return void (this.#preamble &&= 'complete');
    if (this.#preamble !== 'complete') return;
    this.#preamble = '';
    if (hex === '3d 02') return this.#startStream();
    if (bytes.length !== 20) return;
    if (hex.startsWith('54 01')) this.#tell(`buzz ${bytes[2]}`);
    if (hex.startsWith('20 01 01 03 00'))
      this.#tell(new TextDecoder('utf-16le').decode(bytes.subarray(5, 19)).replaceAll('\0', ''));
  }

  #takeAsWristband(hex: string) {
    if (hex === '3d 02') this.#startStream();
    if (hex === '53 00 01') this.#tell('buzz');
    const reply = wristbandReplies[hex.slice(0, 2)];
    if (reply) setTimeout(() => this.notify(reply));
  }

  #tell(news: string) {
    this.told.push(news);
    dispatchEvent(new CustomEvent('simulated-watch', { detail: news }));
  }

  #startStream() {
    this.#stream ??= setInterval(() => {
      const z = movements[this.movement](this.#frames++);
      this.gatt.notify(this.profile === 's5' ? s5Frame(z) : wristbandFrame(z, new Date()));
    }, frameEveryMs);
  }

  #stopStream() {
    clearInterval(this.#stream);
    this.#stream = undefined;
  }

  #goSilent() {
    this.#stopStream();
    this.#preamble = '';
    this.dispatchEvent(new Event('gattserverdisconnected'));
  }
}
