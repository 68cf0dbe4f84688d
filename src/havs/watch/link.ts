import { reasonOf } from '../../runtime/request.ts';
import { pause } from '../../ui/timing.ts';
import type { Bluetooth, BluetoothDevice, Characteristic, Identifiers } from './bluetooth.ts';
import { type Command, commands, type DeviceProfile, hex } from './packets.ts';

export interface LinkListener {
  profile(): DeviceProfile;
  log(line: string): void;
  frame(bytes: Uint8Array): void;
  lost(): void;
}

const busyRetries = 2;
const busyPauseMs = 180;

export function chooseDevice(bluetooth: Bluetooth, profile: DeviceProfile, service: string) {
  const byService = { services: [service] };
  const filters = profile === 's5' ? [{ namePrefix: 'S5' }, byService] : [byService];
  return bluetooth.requestDevice({ filters, optionalServices: [service] });
}

/** The Bluetooth connection to one wrist device at a time. */
export class Link {
  accStreaming = false;
  #device: BluetoothDevice | undefined;
  #chrNotify: Characteristic | undefined;
  #chrWrite: Characteristic | undefined;
  /** Takes the page's listeners off the device: one that was let go must not be heard any more. */
  #listening = new AbortController();
  #chain: Promise<unknown> = Promise.resolve();
  /** A wristband vibrates until it is told to stop, so the link must last as long as its pulse. */
  #pulse: Promise<unknown> = Promise.resolve();
  readonly #listener: LinkListener;

  constructor(listener: LinkListener) {
    this.#listener = listener;
  }

  get isConnected() {
    return Boolean(this.#device?.gatt?.connected);
  }

  get isWristband() {
    return this.#listener.profile() === 'wristband';
  }

  /** Still known after a disconnection, for the event that closes the session. */
  get deviceName() {
    return this.#device?.name || null;
  }

  /** Ends the present link in favour of a newly chosen device, which may be the same one. */
  async giveWayTo(device: BluetoothDevice) {
    await this.#pulse;
    const wasConnected = this.isConnected;
    this.#listening.abort();
    if (device !== this.#device) this.#device?.gatt?.disconnect();
    if (wasConnected) this.#lose();
  }

  async connect(device: BluetoothDevice, identifiers: Identifiers) {
    if (!device.gatt) throw new Error('The device offers no GATT server');
    this.#device = device;
    this.#listening = new AbortController();
    this.#takeFromOtherWindow(device, this.#listening.signal);
    device.addEventListener('gattserverdisconnected', () => this.#lose(), { signal: this.#listening.signal });
    const server = await device.gatt.connect();
    const service = await server.getPrimaryService(identifiers.service);
    this.#chrNotify = await service.getCharacteristic(identifiers.notify);
    this.#chrWrite = await service.getCharacteristic(identifiers.write);
  }

  /** A browser gives the frames to every window that asks, and each would count the same work. */
  #takeFromOtherWindow({ id, name }: BluetoothDevice, listening: AbortSignal) {
    const untilReplaced = () => new Promise((resolve) => listening.addEventListener('abort', resolve));
    navigator.locks?.request(`bv_watch:${id ?? name}`, { steal: true }, untilReplaced).catch(() => {
      if (listening.aborted || !this.isConnected) return;
      this.#listener.log('The watch is connected in another window now');
      void this.disconnect();
    });
  }

  async disconnect() {
    await this.#pulse;
    this.#device?.gatt?.disconnect();
  }

  #lose() {
    this.accStreaming = false;
    this.#listener.lost();
  }

  async startNotifications() {
    const source = this.#chrNotify;
    if (!source) throw new Error('No notify characteristic');
    await this.#gatt(() => source.startNotifications());
    const handOn = () => {
      // The platform's buffer is larger than the frame, and is used again for the next one.
      const { buffer, byteOffset, byteLength } = source.value!;
      this.#listener.frame(new Uint8Array(buffer, byteOffset, byteLength).slice());
    };
    source.addEventListener('characteristicvaluechanged', handOn, { signal: this.#listening.signal });
    this.#listener.log('Notifications started');
  }

  async writeCmd({ bytes, label }: Command) {
    const target = this.#chrWrite;
    if (!target) throw new Error('No write characteristic');
    await this.#gatt(() =>
      target.properties.write && target.writeValueWithResponse
        ? target.writeValueWithResponse(bytes)
        : target.writeValue(bytes),
    );
    this.#listener.log(`${label}: ${hex(bytes)}`);
  }

  /** A device takes one operation at a time. One that fails does not hold up those behind it. */
  #gatt(operation: () => Promise<unknown>) {
    const done = this.#chain.then(() => retryingWhileBusy(operation));
    this.#chain = done.catch(() => {});
    return done;
  }

  /** The S5 hears no text, vibration or stream start without it. */
  async writePreamble() {
    if (this.isWristband) return;
    await this.writeCmd(commands.initTransparent);
    await this.writeCmd(commands.openTransparent);
  }

  async cmdStartAcc25Hz() {
    await this.writePreamble();
    if (this.accStreaming) return this.#listener.log('Start ACC 25Hz skipped (already streaming)');
    await this.writeCmd(commands.startStream);
    this.accStreaming = true;
  }

  async cmdStopStream() {
    if (!this.accStreaming) return this.#listener.log('Stop stream skipped (not streaming)');
    await this.writeCmd(commands.stopStream);
    this.accStreaming = false;
  }

  cmdWristbandVibePulse() {
    const pulse = this.#vibrateBriefly();
    this.#pulse = pulse.catch(() => {});
    return pulse;
  }

  async #vibrateBriefly() {
    await this.writeCmd(commands.vibeOn);
    await pause(350);
    await this.writeCmd(commands.vibeOff);
  }
}

async function retryingWhileBusy(operation: () => Promise<unknown>, retries = busyRetries): Promise<unknown> {
  try {
    return await operation();
  } catch (error) {
    if (retries === 0 || !/gatt operation already in progress/i.test(reasonOf(error))) throw error;
    await pause(busyPauseMs);
    return retryingWhileBusy(operation, retries - 1);
  }
}
