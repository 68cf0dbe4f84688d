import type { Bluetooth, DeviceFilter } from '../../src/havs/watch/bluetooth.ts';
import { type Profile, SimulatedDevice } from './device.ts';
import { serviceUuid } from './gatt.ts';

const defaultNames = { s5: 'S5 Simulated', wristband: 'Simulated band' };

/** Stands in for the browser's Bluetooth and its device chooser. */
export class SimulatedBluetooth implements Bluetooth {
  /** The device that was chosen last. */
  device: SimulatedDevice | undefined;
  readonly devices = new Map<string, SimulatedDevice>();
  /** The name of the device that the user picks in the chooser; `null` dismisses it. */
  choice: string | null | undefined;

  async requestDevice({ filters, optionalServices }: Parameters<Bluetooth['requestDevice']>[0]) {
    if (!navigator.userActivation.isActive) {
      throw new DOMException('Must be handling a user gesture to show a permission request.', 'SecurityError');
    }
    // The device in range is of the kind that the page looks for.
    const profile: Profile = filters.some(({ namePrefix }) => namePrefix) ? 's5' : 'wristband';
    const name = this.choice ?? defaultNames[profile];
    const fits = ({ namePrefix, services }: DeviceFilter) =>
      namePrefix ? name.startsWith(namePrefix) : services?.includes(serviceUuid);
    if (this.choice === null || !filters.some(fits) || optionalServices.length === 0) {
      throw new DOMException('User cancelled the requestDevice() chooser.', 'NotFoundError');
    }
    this.device = this.devices.get(name) ?? new SimulatedDevice(profile, name);
    this.devices.set(name, this.device);
    return this.device;
  }
}

declare global {
  interface Window {
    simulatedWatch: SimulatedBluetooth;
  }
}
