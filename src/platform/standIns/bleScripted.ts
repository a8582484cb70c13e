/*
 * A test scripts answers in a table with `respond`, and the radio's calls from the app are
 * answered from it. Operations pass through `perform`, which records the call, looks up its
 * answer, and then returns, throws or hangs. Which peripherals are known and which are linked is
 * kept here too, so reads, writes and notifications reject without a link, whatever the script
 * says. Events run the other way: `advertise`, `notify`, `drop` and `endScan` send them to the
 * listeners that came in through `on`. A peripheral has to be connected before its characteristics
 * can be used.
 */
import type {
  BleCentral,
  BleEvents,
  BleListener,
  BlePeripheral,
  BleScanOptions,
  BleServices,
} from '../bleCentral'
import { BleEventSource } from '../bleEvents'
import { shortId } from '../bleIds'

/**
 * These names are recorded in `calls` and also serve as the general keys of `respond`, so renaming
 * one breaks the scripts that use it.
 */
type Operation =
  | 'start'
  | 'enable'
  | 'scan'
  | 'stopScan'
  | 'connect'
  | 'disconnect'
  | 'retrieveServices'
  | 'read'
  | 'write'
  | 'startNotification'
  | 'stopNotification'
  | 'requestMtu'
  | 'remove'

/** Bytes answer a read, an error rejects, "silence" never answers. */
export type ScriptedAnswer = number[] | Error | 'silence' | undefined

/**
 * `target` is set just for calls on a characteristic, and `value` just for writes.
 */
interface ScriptedCall {
  operation: Operation
  peripheral?: string
  /** "180A/2A27" */
  target?: string
  /**
   * A copy taken at the time of the write, so a caller that reuses its array doesn't alter the
   * record.
   */
  value?: number[]
  withoutResponse?: boolean
}

/** A radio without air: a test says what the testers answer and sends what they send. */
export class ScriptedCentral implements BleCentral {
  /** All that was asked of the radio, in order. */
  readonly calls: ScriptedCall[] = []
  /**
   * The options of the running scan, null when none runs.
   */
  scanOptions: BleScanOptions | null = null
  /**
   * The most that `requestMtu` grants: asking for 512 gives 256, asking for 100 gives 100.
   */
  mtu = 256

  private readonly events = new BleEventSource()
  /**
   * Peripherals that were advertised or connected to. `disconnect` refuses an id that isn't here.
   */
  private readonly known = new Map<string, BlePeripheral>()
  /**
   * Keeps the order of connecting, on which the default of `notify` depends.
   */
  private readonly connected = new Set<string>()
  /**
   * The keys are an operation alone or an operation, a space and "service/characteristic".
   */
  private readonly answers = new Map<
    string,
    ScriptedAnswer | ((value: number[]) => ScriptedAnswer)
  >()

  /**
   * Sets the answer to an operation ("connect") or to one on a characteristic ("read 180A/2A27").
   * It stays until it is set again. A function is called with the bytes written.
   */
  respond(to: string, answer: ScriptedAnswer | ((value: number[]) => ScriptedAnswer)): void {
    // An undefined answer under a characteristic's key lets the general answer of the operation
    // apply again, but `retrieveServices` still lists that characteristic.
    this.answers.set(to, answer)
  }

  /** Lets the app see a peripheral on the air. */
  advertise(peripheral: BlePeripheral): void {
    this.known.set(peripheral.id, peripheral)
    this.events.emit('discover', peripheral)
  }

  /** Ends a running scan as time does. */
  endScan(): void {
    // Cleared before the event goes out, so a listener that looks at the options finds no scan.
    // The status differs from the 0 of `stopScan`, which lets listeners tell the two ends apart.
    this.scanOptions = null
    this.events.emit('scanStop', { status: 10 })
  }

  /** Sends a notification of the connected tester. */
  notify(service: string, characteristic: string, value: number[], peripheral?: string): void {
    // Without an id, the peripheral that has been connected longest is meant. The event goes out
    // even when nothing is connected, then with an empty id.
    const id = peripheral ?? [...this.connected][0] ?? ''
    this.events.emit('update', { peripheral: id, service, characteristic, value })
  }

  /** Breaks the link from the tester's side. */
  drop(peripheral: string): void {
    // Deleting tells whether there was a link, so dropping twice sends one event.
    if (this.connected.delete(peripheral)) this.events.emit('disconnect', { peripheral })
  }

  /** The bytes of the writes to a characteristic ("6600/6601"), in order. */
  written(target: string): (number[] | undefined)[] {
    // Writes that were answered with an error or silence are included, because calls are recorded
    // before they are answered. The target must be spelled as the app passed it: ids are not
    // shortened here.
    return this.calls
      .filter(call => call.operation === 'write' && call.target === target)
      .map(call => call.value)
  }

  async start(): Promise<void> {
    await this.perform({ operation: 'start' })
  }

  async enable(): Promise<void> {
    await this.perform({ operation: 'enable' })
  }

  async scan(options: BleScanOptions): Promise<void> {
    await this.perform({ operation: 'scan' })
    // Set after the answer, so a scan that is refused or never answered doesn't count as running.
    this.scanOptions = options
  }

  async stopScan(): Promise<void> {
    await this.perform({ operation: 'stopScan' })
    // Stopping without a scan is recorded and succeeds, but sends no event.
    if (!this.scanOptions) return
    this.scanOptions = null
    this.events.emit('scanStop', { status: 0 })
  }

  async connect(peripheral: string): Promise<void> {
    await this.perform({ operation: 'connect', peripheral })
    // An app may connect to a remembered id without scanning. The entry made up here lets
    // `disconnect` and `retrieveServices` find it, and no discovery is announced.
    if (!this.known.has(peripheral)) {
      this.known.set(peripheral, { id: peripheral, rssi: -50, advertising: { serviceUUIDs: [] } })
    }
    this.connected.add(peripheral)
  }

  async disconnect(peripheral: string): Promise<void> {
    await this.perform({ operation: 'disconnect', peripheral })
    // A known peripheral without a link passes this check, and `drop` then does nothing.
    if (!this.known.has(peripheral)) throw new Error('Peripheral not found')
    this.drop(peripheral)
  }

  async connectedPeripherals(): Promise<{ id: string }[]> {
    // This is neither recorded in `calls` nor open to a scripted answer.
    return [...this.connected].map(id => ({ id }))
  }

  /** Lists the characteristics that have an answer to a read. */
  async retrieveServices(peripheral: string): Promise<BleServices> {
    await this.perform({ operation: 'retrieveServices', peripheral })
    // Checked after the answer, unlike in `read` and `write`, so the call is recorded even without
    // a link, and a link lost while waiting is noticed.
    this.demandLink(peripheral)
    // "read 180A/2A27" loses its first five characters and is split into "180A" and "2A27". The
    // general key "read" has no space after it, so it lists nothing.
    const characteristics = [...this.answers.keys()]
      .filter(key => key.startsWith('read '))
      .map(key => {
        const [service = '', characteristic = ''] = key
          .slice('read '.length)
          .split('/')
          .map(shortId)
        return { service, characteristic }
      })
    return { ...this.known.get(peripheral)!, characteristics }
  }

  async read(peripheral: string, service: string, characteristic: string): Promise<number[]> {
    this.demandLink(peripheral)
    const target = `${service}/${characteristic}`
    const answer = await this.perform({ operation: 'read', peripheral, target })
    // An empty array is an answer and reads as zero bytes; only a missing answer rejects.
    if (!answer) throw new Error('Characteristic not found')
    // A copy keeps the scripted bytes intact when the caller changes what it got.
    return [...answer]
  }

  async write(
    peripheral: string,
    service: string,
    characteristic: string,
    value: number[],
    options: { withoutResponse?: boolean } = {},
  ): Promise<void> {
    this.demandLink(peripheral)
    const target = `${service}/${characteristic}`
    // Bytes scripted as the answer to a write are ignored; just an error or silence makes a
    // difference.
    await this.perform({ operation: 'write', peripheral, target, value: [...value], ...options })
  }

  async startNotification(peripheral: string, service: string, characteristic: string) {
    this.demandLink(peripheral)
    const target = `${service}/${characteristic}`
    await this.perform({ operation: 'startNotification', peripheral, target })
  }

  async stopNotification(peripheral: string, service: string, characteristic: string) {
    this.demandLink(peripheral)
    const target = `${service}/${characteristic}`
    await this.perform({ operation: 'stopNotification', peripheral, target })
  }

  async requestMtu(peripheral: string, size: number): Promise<number> {
    this.demandLink(peripheral)
    await this.perform({ operation: 'requestMtu', peripheral })
    return Math.min(this.mtu, size)
  }

  async remove(peripheral: string): Promise<void> {
    await this.perform({ operation: 'remove', peripheral })
    this.known.delete(peripheral)
  }

  on<E extends keyof BleEvents>(event: E, listener: BleListener<E>): () => void {
    return this.events.on(event, listener)
  }

  /**
   * Most callers ask this before `perform`, so what it refuses leaves no trace in `calls`.
   */
  private demandLink(peripheral: string): void {
    if (!this.connected.has(peripheral)) throw new Error('Not connected to device.')
  }

  /**
   * The call is recorded first, so failed and hanging calls show up as well. An answer for "read
   * 180A/2A27" wins over one for "read". A function is run anew at each call, so it can answer
   * differently each time, and gets an empty array when nothing was written.
   */
  private async perform(call: ScriptedCall): Promise<number[] | undefined> {
    this.calls.push(call)
    const scripted =
      this.answers.get(`${call.operation} ${call.target}`) ?? this.answers.get(call.operation)
    const answer = typeof scripted === 'function' ? scripted(call.value ?? []) : scripted
    // This promise never settles, which lets a test try the caller's time limits and cancelling.
    if (answer === 'silence') return new Promise(() => {})
    if (answer instanceof Error) throw answer
    return answer
  }
}

export function createScriptedCentral(): ScriptedCentral {
  return new ScriptedCentral()
}
