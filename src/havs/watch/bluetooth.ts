/** As much of Web Bluetooth as the page uses; the language's own types do not describe it. */

export interface Bluetooth {
  requestDevice(options: { filters: DeviceFilter[]; optionalServices: string[] }): Promise<BluetoothDevice>;
}

export interface DeviceFilter {
  namePrefix?: string;
  services?: string[];
}

export interface BluetoothDevice extends EventTarget {
  id?: string;
  name?: string;
  gatt?: GattServer;
}

export interface GattServer {
  connected: boolean;
  connect(): Promise<GattServer>;
  disconnect(): void;
  getPrimaryService(uuid: string): Promise<GattService>;
}

export interface GattService {
  getCharacteristic(uuid: string): Promise<Characteristic>;
}

export interface Characteristic extends EventTarget {
  properties: { write: boolean };
  value?: DataView;
  writeValueWithResponse?(bytes: Uint8Array): Promise<void>;
  writeValue(bytes: Uint8Array): Promise<void>;
  startNotifications(): Promise<unknown>;
}

declare global {
  interface Navigator {
    bluetooth?: Bluetooth;
  }
}

export const defaultIdentifiers = {
  service: '0000fff0-0000-1000-8000-00805f9b34fb',
  notify: '0000fff2-0000-1000-8000-00805f9b34fb',
  write: '0000fff1-0000-1000-8000-00805f9b34fb',
};

export type Identifiers = typeof defaultIdentifiers;
