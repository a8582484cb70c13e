export interface BlePeripheral {
  /** Address on Android, a browser's own id elsewhere. */
  id: string
  name: string
  rssi: number
  /** Bytes of the manufacturer data after the company id; byte 0 is the tester type. */
  manufacturerData: number[]
  /** Upper-case short ids, such as "5500". */
  serviceIds: string[]
}

export interface BleCharacteristic {
  /** Lower-case short ids, such as "180a", or the full id where there is no short one. */
  service: string
  characteristic: string
  canRead: boolean
  canWrite: boolean
  canNotify: boolean
}

export interface BleEvents {
  discover: BlePeripheral
  /** 0 after an explicit stop, another number when the scan ended by itself. */
  scanStop: { status: number }
  stateChange: { isOn: boolean }
  disconnect: { peripheralId: string }
  update: { peripheralId: string; service: string; characteristic: string; value: number[] }
}

/** The phone's Bluetooth radio in its central role. */
export interface BleCentral {
  isOn(): Promise<boolean>
  enable(): Promise<void>
  scan(options: { services: string[]; seconds: number }): Promise<void>
  stopScan(): Promise<void>
  connect(peripheralId: string): Promise<void>
  /** An unknown tester rejects with "Peripheral not found" in the message. */
  disconnect(peripheralId: string): Promise<void>
  isConnected(peripheralId: string): Promise<boolean>
  connectedPeripherals(services: string[]): Promise<BlePeripheral[]>
  /** Discovers the services; must run once after connecting. */
  retrieveServices(peripheralId: string): Promise<BleCharacteristic[]>
  read(peripheralId: string, service: string, characteristic: string): Promise<number[]>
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
  on<E extends keyof BleEvents>(event: E, listener: (detail: BleEvents[E]) => void): () => void
}
