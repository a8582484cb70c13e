import { BLEServiceUUID, LogCategory } from '../core/constants'
import { appEvents } from '../core/eventBus'
import { logDebug } from '../core/log'
import { pause } from '../core/pause'
import { calibrationFrame, mpoChannelCalibrationFrame } from '../packets/calibration'
import { encodeFirmwareChunk, encodeFirmwareIndication } from '../packets/firmware'
import { encode, toCharacters, uint16 } from '../packets/frame'
import { USED_SERVICES } from '../packets/services'
import type { BleCentral, BleServices } from '../platform/bleCentral'
import { platform } from '../platform/platform'
import { BLECommandQueue } from './commandQueue'
import { executeWithTimeout } from './timeLimit'

/** What the phone's radio reports, on the same bus as the testers' events. */
export const BleCentralEvent = {
  /** A peripheral record, once for each advertisement during a scan. */
  DISCOVER: 'BlePeripheralDiscovered',
  /** `{ status }`: 0 after an explicit stop. */
  SCAN_STOP: 'BleScanStopped',
  /** `{ peripheral }`: the id of the peripheral whose link ended. */
  DISCONNECT: 'BleManagerDisconnectPeripheral',
} as const

/** Called for each notification of its tester; the ids are short and in upper case. */
type NotificationReceiver = (value: number[], service: string, characteristic: string) => void

type PeripheralId = string | null | undefined

/** The log texts of an operation: at its start, after its success and before its error. */
type Rows = readonly [start: string, success: string, failure: string]
const rows = {
  start: ['Ble Start', 'Ble Start Succesfully', 'Error in Ble Start'],
  enable: ['', 'Bluetooth Enabled.', 'Error in Bluetooth Enable : '],
  scan: ['Scanning started.', 'Scan Completed.', 'Error in Scanning.'],
  stopScan: ['Stop Scan started.', 'Stop Scan Successfully.', 'Error in Stop Scan: '],
  connect: ['BLE Connect Started', 'Ble Connect Successfully', 'Error in Ble Connect'],
  disconnect: ['Ble Disconnect Started', 'Ble Disconnect Succesfully', 'Error in Ble Disconnect'],
  retrieveServices: [
    'Ble Retrieve Services',
    'Ble Retrieve Services Successfully',
    'Error in Ble Retrieve Services',
  ],
  remove: [
    'Ble Remove Peripheral started',
    'Ble Remove Peripheral Successfully',
    'Error in Ble Remove Peripheral',
  ],
  connected: [
    'Ble Get Connected Peripheral started',
    'Ble Get Connected Peripheral Successfully',
    'Error in Ble Get Connected Peripheral',
  ],
  mtu: ['Ble Request MTU Started', 'Ble Request MTU Successfully', 'Error In Ble Request MTU'],
  startNotification: [
    'Ble Start Notification',
    'Ble Start Notification Successfully',
    'Error in Ble Start Notification',
  ],
  stopNotification: [
    'Ble Stop Notification',
    'Ble Stop Notification Successfully',
    'Error in Ble Stop Notification',
  ],
  read: ['Ble Read Started', 'BLE Read Successfully', 'Error in Read Service:'],
  write: ['Ble Write Started', 'Ble Write Successfully', 'Error in Ble Write'],
  writeByte: ['Ble Write byte Started', 'Ble Write byte Successfully', 'Error in Ble Write byte'],
  write6601: ['Ble Write 6601 Started', 'Ble Write 6601 Successfully', 'Error in Ble Write 6601'],
  writeDarkVol: [
    'Ble Write DarkVol Started',
    'Ble Write DarkVol Successfully',
    'Error in Ble Write DarkVol',
  ],
  writeTimeStamp: ['Ble Write 7730 Started', '', ''],
  writeDeviceName: [
    'Ble Write Device Name Started',
    'Ble Write Device Name Successfully',
    'Error in Ble Write Device Name',
  ],
  writeMPOCal: [
    'Ble Write MPO Calibration Started',
    'Ble Write MPO Calibration Successfully',
    'Error in Ble Write MPO Calibration',
  ],
  writeFWChunk: [
    'Ble Write Started',
    'Ble Write Without Response Successfully',
    'Error in Ble Write Without Response',
  ],
  writeWithoutResponse: [
    'Ble Write Without Response started',
    'Ble Write Without Response Successfully',
    'Error in Ble Write Without Response',
  ],
} as const satisfies Record<string, Rows>

const mtuTimeLimitMs = 6000
/** Of what goes out at once. Phones give up after 5 s, but may first have to wait for a read. */
const timeLimitMs = 10_000
/** Between packets that the tester does not acknowledge. */
const packetPauseMs = 10

interface WriteOptions {
  /** Longer values go out in pieces of this size. */
  maxByteSize?: number
  /** The value is a frame that a tester could not read in pieces. */
  isFrame?: boolean
  withoutResponse?: boolean
}

/**
 * The app's one way to the phone's radio. Reads, writes and MTU requests wait their turn, so that a
 * tester sees one at a time; everything else goes out at once.
 */
class BleTransport {
  /** Counts what the connected tester has reported by itself. */
  reports = 0
  private readonly commands = new BLECommandQueue()
  private receiver: { peripheralId: string; hear: NotificationReceiver } | null = null
  private heard: BleCentral | null = null

  constructor() {
    this.central()
  }

  /** Takes the radio into use. */
  async start(): Promise<void> {
    await this.log(rows.start, {}, () => this.central().start())
  }

  async enableBluetooth(): Promise<void> {
    await this.log(rows.enable, {}, () => this.central().enable())
  }

  /** Peripherals and the end of the scan arrive as the events of `BleCentralEvent`. */
  async scan(services: string[] = [], seconds = 5, allowDuplicates = false): Promise<void> {
    const chooser = { advertised: BLEServiceUUID.MAIN, used: USED_SERVICES }
    const options = { services, seconds, allowDuplicates, scanMode: 0, chooser } as const
    await this.log(rows.scan, { services, seconds }, () => this.central().scan(options))
  }

  async stopScan(): Promise<void> {
    await this.log(rows.stopScan, {}, () => this.central().stopScan())
  }

  /**
   * From now on the given receiver hears this tester, and nobody another one: the radio does not let
   * go of each tester that the app has done with.
   */
  async connect(peripheralId: string, receiver?: NotificationReceiver): Promise<void> {
    if (receiver) this.receiver = { peripheralId, hear: receiver }
    await this.log(rows.connect, { peripheralId }, () => this.central().connect(peripheralId))
  }

  /** Fails the commands that still wait for the tester. */
  async disconnect(peripheralId: string): Promise<void> {
    await this.log(rows.disconnect, { peripheralId }, () =>
      executeWithTimeout(
        this.central().disconnect(peripheralId),
        timeLimitMs,
        `BLE disconnect timeout for ${peripheralId}`,
      ),
    )
    this.commands.clear()
  }

  retrieveServices(peripheralId: string): Promise<BleServices> {
    const retrieve = () => this.central().retrieveServices(peripheralId)
    return this.log(rows.retrieveServices, { peripheralId }, retrieve, JSON.stringify)
  }

  async removePeripheral(peripheralId: string): Promise<void> {
    await this.log(rows.remove, { peripheralId }, () => this.central().remove(peripheralId))
  }

  async isPeripheralConnected(peripheralId: string): Promise<boolean> {
    const details = { peripheralId }
    this.row('Ble Is Peripheral Connected started', details)
    const peripherals = await this.log(rows.connected, details, () =>
      this.central().connectedPeripherals(),
    )
    const ids = peripherals.map(({ id }) => id)
    this.row('Ble Is Peripheral Connected Successfully', details, ids.join())
    return ids.includes(peripheralId)
  }

  requestMTU(peripheralId: PeripheralId, mtu: number): Promise<number> {
    const details = { peripheralId, mtu }
    return this.commands.enqueue(() =>
      this.log(
        rows.mtu,
        details,
        () =>
          executeWithTimeout(
            this.central().requestMtu(demandId(peripheralId), mtu),
            mtuTimeLimitMs,
            `BLE request MTU timeout for ${peripheralId}`,
          ),
        String,
      ),
    )
  }

  async startNotification(
    peripheralId: PeripheralId,
    service: string,
    characteristic: string,
  ): Promise<void> {
    const target = { peripheralId, service, characteristic }
    await this.log(rows.startNotification, target, async () =>
      executeWithTimeout(
        this.central().startNotification(demandId(peripheralId), service, characteristic),
        timeLimitMs,
        `BLE start notification timeout for ${peripheralId}`,
      ),
    )
  }

  async stopNotification(
    peripheralId: PeripheralId,
    service: string,
    characteristic: string,
  ): Promise<void> {
    const target = { peripheralId, service, characteristic }
    await this.log(rows.stopNotification, target, async () =>
      executeWithTimeout(
        this.central().stopNotification(demandId(peripheralId), service, characteristic),
        timeLimitMs,
        `BLE stop notification timeout for ${peripheralId}`,
      ),
    )
  }

  read(peripheralId: PeripheralId, service: string, characteristic: string): Promise<number[]> {
    const target = { peripheralId, service, characteristic }
    return this.commands.enqueue(() =>
      this.log(
        rows.read,
        target,
        async () => this.central().read(demandId(peripheralId), service, characteristic),
        bytes => bytes.join(' '),
      ),
    )
  }

  /** The value as JSON text: the number 1 becomes the character "1". */
  readonly write = this.writer(rows.write, (value: unknown) => toCharacters(JSON.stringify(value)))

  readonly writeByte = this.writer(rows.writeByte, (value: number | number[]) => [
    ...Uint8Array.of(Number(value)),
  ])

  readonly write6601 = this.writer(rows.write6601, (value: number | number[]) => [value].flat())

  readonly writeDarkVol = this.writer(rows.writeDarkVol, (count: number) => {
    const isCount = Number.isInteger(Number(count)) && count >= 0 && count <= 0xffff
    if (!isCount) throw new Error(`Invalid dark voltage ADC count: ${count}`)
    return encode({ count: uint16(0) }, { count })
  })

  readonly writeTimeStamp_Sync = this.writer(rows.writeTimeStamp, asTheyAre)

  readonly writeLightSource_PowerMeter = this.writer(rows.write, asTheyAre)

  readonly writeCal = this.writer(rows.write, calibrationFrame.encode, { isFrame: true })

  readonly writeMPOCal = this.writer(rows.writeMPOCal, mpoChannelCalibrationFrame.encode, {
    isFrame: true,
  })

  readonly writeFWIndication = this.writer(rows.write, encodeFirmwareIndication, { isFrame: true })

  readonly writeFWChunk = this.writer(rows.writeFWChunk, encodeFirmwareChunk, {
    maxByteSize: 230,
    isFrame: true,
    withoutResponse: true,
  })

  readonly writeWithoutResponse = this.writer(rows.writeWithoutResponse, asTheyAre, {
    maxByteSize: 20,
    withoutResponse: true,
  })

  /** One byte for each character, as testers give the name back. */
  readonly writeDeviceName = this.writer(rows.writeDeviceName, toCharacters, { isFrame: true })

  /** Makes an operation that waits its turn, sends the value and resolves with the bytes written. */
  private writer<V>(texts: Rows, toBytes: (value: V) => number[], options: WriteOptions = {}) {
    const { withoutResponse = false, isFrame = false } = options
    return (
      peripheralId: PeripheralId,
      service: string,
      characteristic: string,
      value: V,
      largest?: number,
    ): Promise<number[]> => {
      const maxByteSize = largest || options.maxByteSize || 24
      const details = { peripheralId, service, characteristic, data: value, maxByteSize }
      const send = async () => {
        const bytes = toBytes(value)
        if (isFrame && bytes.length > maxByteSize) {
          throw new Error('Data size exceeds maxByteSize limit')
        }
        for (let at = 0; at === 0 || at < bytes.length; at += maxByteSize) {
          if (at > 0 && withoutResponse) await pause(packetPauseMs)
          const piece = bytes.slice(at, at + maxByteSize)
          await this.central().write(demandId(peripheralId), service, characteristic, piece, {
            withoutResponse,
          })
        }
        return bytes
      }
      return this.commands.enqueue(() => this.log(texts, details, send))
    }
  }

  /** The platform's radio; its events reach the app from the first use on. */
  private central(): BleCentral {
    const { ble } = platform
    if (this.heard !== ble) {
      this.heard = ble
      ble.on('discover', peripheral => appEvents.emit(BleCentralEvent.DISCOVER, peripheral))
      ble.on('scanStop', detail => appEvents.emit(BleCentralEvent.SCAN_STOP, detail))
      ble.on('disconnect', detail => appEvents.emit(BleCentralEvent.DISCONNECT, detail))
      ble.on('update', ({ value, peripheral, service, characteristic }) =>
        this.receive(value, peripheral, tableId(service), tableId(characteristic)),
      )
    }
    return ble
  }

  private receive(value: number[], peripheralId: string, service: string, characteristic: string) {
    if (this.receiver?.peripheralId !== peripheralId) return
    this.reports++
    this.row('', { peripheralId, service, characteristic, 'value is ': value })
    this.receiver.hear(value, service, characteristic)
  }

  private async log<T>(
    [start, success, failure]: Rows,
    details: object,
    action: () => Promise<T>,
    describe: (result: T) => string = () => '',
  ): Promise<T> {
    if (start) this.row(start, details)
    try {
      const result = await action()
      if (success) this.row(success, details, describe(result))
      return result
    } catch (error) {
      if (failure) this.row(failure, details, `: ${error instanceof Error ? error.message : error}`)
      throw error
    }
  }

  private row(head: string, details: object, end = ''): void {
    const pairs = Object.entries(details).map(([name, value]) => `${name}: ${describeValue(value)}`)
    logDebug(`${head} [${pairs.join(' | ')}] ${end}`.trim(), LogCategory.BLECOMMUNICATION)
  }
}

const asTheyAre = (bytes: number[]) => bytes

const describeValue = (value: unknown): string =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? JSON.stringify(value)
    : String(value)

/** An id off the Bluetooth base is known by the same four digits as one on it. */
const tableId = (id: string) => (id.length > 8 ? id.slice(4, 8) : id).toUpperCase()

function demandId(peripheralId: PeripheralId): string {
  if (!peripheralId) throw new Error('PeripheralId is null')
  return peripheralId
}

export const bleManagerLib = new BleTransport()
