import type { Page } from 'playwright-core'
import { type Peripheral, type Report, Surroundings } from './surroundings'

/** What the page and the test tell each other, as members of the page's window. */
interface Air {
  /** The user's next choice in the browser's list; none when the list is closed. */
  chosen?: string
  /** The peripheral sends a value to pages that have subscribed. */
  report(name: string, target: string, bytes: number[]): void
  /** The peripheral goes out of reach for a moment. */
  drop(name: string): void
  /** Provided by the test: called with the bytes of a write, and without any for a subscription. */
  onHeard(name: string, target: string, bytes?: number[]): void
}

/**
 * Takes the place of the browser's Bluetooth, and refuses what Chrome refuses. It runs in the page,
 * so it knows nothing but what is written in it.
 */
function installWebBluetooth(peripherals: readonly Peripheral[]): void {
  const air = window as unknown as Air
  const operationMs = 5
  const fullId = (id: string) =>
    id.length > 4 ? id : `0000${id.toLowerCase()}-0000-1000-8000-00805f9b34fb`
  const serialNumber = fullId('2A25')
  const refusal = (name: string, text: string) => new DOMException(text, name)
  const disconnected = () => refusal('NetworkError', 'GATT Server is disconnected.')

  class Characteristic extends EventTarget {
    readonly properties = { read: true, write: true, writeWithoutResponse: true, notify: true }
    readonly uuid: string
    value?: DataView
    isNotifying = false

    constructor(
      readonly service: Service,
      readonly target: string,
    ) {
      super()
      this.uuid = fullId(target.split('/')[1]!)
    }

    /** Reads raise the event too. */
    change(bytes: number[]): DataView {
      this.value = new DataView(Uint8Array.from(bytes).buffer)
      this.dispatchEvent(new Event('characteristicvaluechanged'))
      return this.value
    }

    readValue() {
      const { link, device } = this.service
      return link.operate(() => this.change(device.values[this.target]!))
    }

    writeValueWithResponse({ buffer, byteOffset, byteLength }: ArrayBufferView) {
      const { link, device } = this.service
      const bytes = [...new Uint8Array(buffer, byteOffset, byteLength)]
      return link.operate(() => air.onHeard(device.name, this.target, bytes))
    }

    writeValueWithoutResponse(data: ArrayBufferView) {
      return this.writeValueWithResponse(data)
    }

    startNotifications() {
      const { link, device } = this.service
      return link.operate(() => {
        this.isNotifying = true
        air.onHeard(device.name, this.target)
        return this
      })
    }

    stopNotifications() {
      return this.service.link.operate(() => {
        this.isNotifying = false
        return this
      })
    }

    async getDescriptors() {
      return []
    }
  }

  class Service {
    readonly uuid: string
    readonly device: Device
    readonly characteristics: Characteristic[]

    constructor(
      readonly link: Link,
      id: string,
    ) {
      this.uuid = fullId(id)
      this.device = link.device
      this.characteristics = Object.keys(link.device.values)
        .filter(target => target.startsWith(id))
        .map(target => new Characteristic(this, target))
    }

    async getCharacteristics() {
      this.link.check()
      return this.characteristics.filter(({ uuid }) => uuid !== serialNumber)
    }

    async getCharacteristic(id: string) {
      if (id === serialNumber) throw refusal('SecurityError', 'Blocklisted UUID.')
      const found = (await this.getCharacteristics()).find(({ uuid }) => uuid === id)
      if (!found) throw refusal('NotFoundError', `No characteristic ${id}`)
      return found
    }
  }

  /** One connection. All that was found through it ends with it. */
  class Link {
    readonly services: Service[]
    private isBusy = false
    private cut = () => {}
    private readonly lost = new Promise<never>((_, reject) => {
      this.cut = () => reject(disconnected())
    })

    constructor(readonly device: Device) {
      const ids = Object.keys(device.values).map(target => target.split('/')[0]!)
      this.services = [...new Set(ids)].map(id => new Service(this, id))
      this.lost.catch(() => {})
    }

    check(): void {
      if (!this.device.link) throw disconnected()
      if (this.device.link !== this) throw refusal('InvalidStateError', 'No longer valid.')
    }

    async operate<T>(work: () => T): Promise<T> {
      this.check()
      if (this.isBusy) throw refusal('NetworkError', 'GATT operation already in progress.')
      this.isBusy = true
      try {
        await Promise.race([new Promise(done => setTimeout(done, operationMs)), this.lost])
        return work()
      } finally {
        this.isBusy = false
      }
    }

    end(): void {
      this.device.link = undefined
      this.cut()
      this.device.dispatchEvent(new Event('gattserverdisconnected'))
    }
  }

  class Server {
    constructor(readonly device: Device) {}

    get connected(): boolean {
      return this.device.link !== undefined
    }

    async connect() {
      await new Promise(done => setTimeout(done, operationMs))
      this.device.link ??= new Link(this.device)
      return this
    }

    disconnect(): void {
      this.device.link?.end()
    }

    async getPrimaryServices() {
      if (!this.device.link) throw disconnected()
      return this.device.link.services.filter(({ uuid }) => this.device.allowed.includes(uuid))
    }

    async getPrimaryService(id: string) {
      if (!this.device.allowed.includes(id)) {
        throw refusal('SecurityError', `Origin is not allowed to access the service ${id}`)
      }
      const found = (await this.getPrimaryServices()).find(({ uuid }) => uuid === id)
      if (!found) throw refusal('NotFoundError', `No service ${id}`)
      return found
    }
  }

  class Device extends EventTarget {
    readonly id: string
    readonly name: string
    readonly advertised: string
    readonly values: Peripheral['values']
    readonly gatt = new Server(this)
    /** The services that the page named before the user chose. */
    allowed: string[] = []
    link?: Link

    constructor({ name, service, values }: Peripheral) {
      super()
      this.id = `id of ${name}`
      this.name = name
      this.advertised = fullId(service)
      this.values = values
    }
  }

  const devices = peripherals.map(peripheral => new Device(peripheral))
  const find = (name: string) => devices.find(device => device.name === name)

  interface Request {
    filters: { services: string[] }[]
    optionalServices: string[]
  }

  const bluetooth = {
    getAvailability: async () => true,

    async requestDevice({ filters, optionalServices }: Request) {
      if (!navigator.userActivation.isActive) {
        throw refusal('SecurityError', 'Must be handling a user gesture.')
      }
      const services = filters.flatMap(filter => filter.services)
      const device = find(air.chosen ?? '')
      if (!device || !services.includes(device.advertised)) {
        throw refusal('NotFoundError', 'User cancelled the requestDevice() chooser.')
      }
      device.allowed = [...services, ...optionalServices]
      return device
    },
  }
  Object.defineProperty(Navigator.prototype, 'bluetooth', { value: bluetooth })

  air.report = (name, target, bytes) => {
    const device = find(name)!
    device.values[target] = bytes
    const characteristic = device.link?.services
      .flatMap(service => service.characteristics)
      .find(candidate => candidate.target === target)
    if (characteristic?.isNotifying) characteristic.change(bytes)
  }
  air.drop = name => find(name)?.link?.end()
}

/** Testers in a browser whose Bluetooth is played, too. */
export class PlayedRadio extends Surroundings {
  private page!: Page

  async prepare(page: Page): Promise<void> {
    this.page = page
    const onHeard: Air['onHeard'] = (...heard) => this.answer(...heard)
    await page.exposeFunction('onHeard', onHeard)
    const peripherals = this.testers.map(({ answer: _, ...peripheral }) => peripheral)
    await page.addInitScript(installWebBluetooth, peripherals)
  }

  async choose(name?: string): Promise<void> {
    await this.page.evaluate(chosen => Object.assign(window, { chosen }), name)
  }

  async report(name: string, ...report: Report): Promise<void> {
    await this.page.evaluate(
      ([from, at, sent]) => (window as unknown as Air).report(from, at, sent),
      [name, ...report] as const,
    )
  }

  async loseLink(name: string): Promise<void> {
    await this.page.evaluate(lost => (window as unknown as Air).drop(lost), name)
  }
}
