/** What a peripheral says of itself on the air. */
interface BleAdvertising {
  localName?: string
  /** Upper-case short ids, such as "5500". */
  serviceUUIDs: string[]
  /**
   * What follows the two bytes of the company identifier, under that identifier in hexadecimal;
   * or the whole advertising record under "bytes". Absent where the platform hides it.
   */
  manufacturerData?: Record<string, number[]>
}

export interface BlePeripheral {
  /** Address on Android, a browser's own id elsewhere. */
  id: string
  name?: string
  rssi: number
  advertising: BleAdvertising
}

/** Lower-case short ids, such as "180a", or the full id where there is no short one. */
export interface BleCharacteristic {
  service: string
  characteristic: string
}

/** A connected peripheral with all that can be read or written on it. */
export interface BleServices extends BlePeripheral {
  characteristics: BleCharacteristic[]
}

export interface BleScanOptions {
  /** Only peripherals that advertise one of these; empty for all. */
  services: string[]
  seconds: number
  /** Reports each advertisement, not only the first of each peripheral. */
  allowDuplicates: boolean
  /** 0 saves power, 1 is balanced, 2 finds fastest. */
  scanMode: 0 | 1 | 2
  /**
   * For browsers, where the user chooses among the peripherals that advertise a service, and the
   * app may later use only the services that it names here.
   */
  chooser: { advertised: string; used: string[] }
}

export interface BleEvents {
  discover: BlePeripheral
  /** 0 after an explicit stop, another number when the scan ended by itself. */
  scanStop: { status: number }
  /** Raised for every link that ends, before a `disconnect` that ended it resolves. */
  disconnect: { peripheral: string }
  update: { peripheral: string; service: string; characteristic: string; value: number[] }
}

export type BleListener<E extends keyof BleEvents> = (detail: BleEvents[E]) => void

/** How long a peripheral may take for one read or write. */
export const commandLimitMs = 3000
/** How long a link may take to come up. */
export const connectLimitMs = 9500

/** The phone's Bluetooth radio in its central role. Ids are accepted in short and in full form. */
export interface BleCentral {
  /** Readies the radio; asks for its permissions where the system wants them. */
  start(): Promise<void>
  enable(): Promise<void>
  /** Resolves once the scan runs. */
  scan(options: BleScanOptions): Promise<void>
  stopScan(): Promise<void>
  connect(peripheralId: string): Promise<void>
  /** An unknown peripheral rejects with "Peripheral not found" in the message. */
  disconnect(peripheralId: string): Promise<void>
  /** Those that this app has connected. */
  connectedPeripherals(): Promise<{ id: string }[]>
  /** Must run once after connecting. */
  retrieveServices(peripheralId: string): Promise<BleServices>
  read(peripheralId: string, service: string, characteristic: string): Promise<number[]>
  /** One GATT write. */
  write(
    peripheralId: string,
    service: string,
    characteristic: string,
    value: number[],
    options?: { withoutResponse?: boolean },
  ): Promise<void>
  startNotification(peripheralId: string, service: string, characteristic: string): Promise<void>
  stopNotification(peripheralId: string, service: string, characteristic: string): Promise<void>
  /** Resolves with the negotiated size. */
  requestMtu(peripheralId: string, size: number): Promise<number>
  /** Forgets a peripheral that was seen. */
  remove(peripheralId: string): Promise<void>
  /** The answer removes the listener. */
  on<E extends keyof BleEvents>(event: E, listener: BleListener<E>): () => void
}
