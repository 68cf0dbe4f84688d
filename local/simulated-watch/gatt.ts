import type { Characteristic, GattServer } from '../../src/havs/watch/bluetooth.ts';

/** The Bluetooth side of the simulated device. It refuses what a real one refuses, so that a sloppy page fails here. */

const uuidOf = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`;
export const serviceUuid = uuidOf('fff0');

/** A turn of the event loop that a stopped test clock cannot hold up. */
const nextTurn = () =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = resolve;
    port2.postMessage(null);
  });

const networkError = (message: string) => new DOMException(message, 'NetworkError');

export interface Firmware {
  written(bytes: Uint8Array): void;
  disconnected(): void;
}

export class SimulatedServer implements GattServer {
  /** What the next operations fail with, in turn. */
  readonly failures: string[] = [];
  /** Characteristics belong to one connection, and stay dead after it. */
  #connection: { write: Characteristic; notify: Characteristic; isNotifying: boolean } | undefined;
  #isBusy = false;
  readonly #buffer = new Uint8Array(600);
  readonly #firmware: Firmware;

  constructor(firmware: Firmware) {
    this.#firmware = firmware;
  }

  get connected() {
    return this.#connection !== undefined;
  }

  async connect() {
    await nextTurn();
    this.#connection ??= { write: this.#characteristic(true), notify: this.#characteristic(false), isNotifying: false };
    return this;
  }

  disconnect() {
    if (!this.#connection) return;
    this.#connection = undefined;
    this.#firmware.disconnected();
  }

  async getPrimaryService(service: string) {
    const found = async <T>(uuid: string, known: Record<string, T | undefined>) => {
      await nextTurn();
      if (!this.connected) throw networkError('GATT Server is disconnected.');
      if (!known[uuid]) throw new DOMException(`Nothing matching UUID ${uuid} found.`, 'NotFoundError');
      return known[uuid];
    };
    const getCharacteristic = (uuid: string) =>
      found(uuid, { [uuidOf('fff1')]: this.#connection?.write, [uuidOf('fff2')]: this.#connection?.notify });
    return found(service, { [serviceUuid]: { getCharacteristic } });
  }

  /** The frame lies in the middle of a larger buffer, and only for as long as the event lasts. */
  notify(frame: Uint8Array) {
    if (!this.#connection?.isNotifying) return;
    this.#buffer.set(frame, 7);
    this.#connection.notify.value = new DataView(this.#buffer.buffer, 7, frame.length);
    this.#connection.notify.dispatchEvent(new Event('characteristicvaluechanged'));
    this.#buffer.fill(0xee);
  }

  #characteristic(isWritable: boolean) {
    const write = (bytes: Uint8Array) =>
      this.#operate(characteristic, isWritable, () => this.#firmware.written(Uint8Array.from(bytes)));
    const characteristic: Characteristic = Object.assign(new EventTarget(), {
      properties: { write: isWritable },
      writeValue: write,
      writeValueWithResponse: write,
      startNotifications: () =>
        this.#operate(characteristic, !isWritable, () => (this.#connection!.isNotifying = true)),
    });
    return characteristic;
  }

  async #operate(characteristic: Characteristic, isPermitted: boolean, effect: () => unknown) {
    if (this.#isBusy) throw networkError('GATT operation already in progress.');
    this.#isBusy = true;
    await nextTurn();
    this.#isBusy = false;
    const isAlive = [this.#connection?.write, this.#connection?.notify].includes(characteristic);
    if (!isAlive) throw networkError('GATT Server is disconnected.');
    if (!isPermitted) throw new DOMException('GATT operation not permitted.', 'NotSupportedError');
    if (this.failures.length > 0) throw networkError(this.failures.shift()!);
    effect();
  }
}
