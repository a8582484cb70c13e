import type { Page } from 'playwright-core'
import { fullId } from '../src/platform/bleIds'
import { Phone, type Plugin } from './phone'
import { Surroundings } from './surroundings'

/** What the app asks of the phone's plugin for Bluetooth. A tester's address is its name. */
interface Question {
  deviceId: string
  service: string
  characteristic: string
  /** Bytes in hexadecimal digits. */
  value: string
}

const toHex = (bytes: number[]) => Buffer.from(bytes).toString('hex')

/**
 * Testers beside an Android phone. It is one of those that never tell of the end of a link, which the
 * plugin then takes for alive.
 */
export class PhoneRadio extends Surroundings {
  private readonly links = new Map<string, 'alive' | 'lost'>()
  private readonly subscribed = new Set<string>()
  private isOn = true
  private scan: ReturnType<typeof setInterval> | undefined

  private readonly plugin = {
    isEnabled: async () => ({ value: this.isOn }),
    requestEnable: () => this.switch(true),
    requestLEScan: async () => {
      clearInterval(this.scan)
      this.scan = setInterval(() => this.advertise(), 300)
    },
    stopLEScan: async () => clearInterval(this.scan),
    getConnectedDevices: async () => ({
      devices: [...this.links.keys()].map(deviceId => ({ deviceId })),
    }),
    connect: async ({ deviceId }: Question) => {
      if (!this.links.has(deviceId)) this.links.set(deviceId, 'alive')
    },
    disconnect: async ({ deviceId }: Question) => {
      if (this.links.get(deviceId) === 'lost') throw new Error('Disconnection timeout.')
      this.links.delete(deviceId)
    },
    getServices: async ({ deviceId }: Question) => ({
      services: Object.keys(this.find(deviceId).values).map(target => {
        const [uuid, characteristic] = target.split('/').map(fullId)
        return { uuid, characteristics: [{ uuid: characteristic }] }
      }),
    }),
    getMtu: async () => ({ value: 247 }),
    read: async (question: Question) => {
      const { values } = this.find(question.deviceId)
      return { value: toHex(values[this.reach(question)]!) }
    },
    write: async (question: Question) => {
      const command = [...Buffer.from(question.value, 'hex')]
      void this.answer(question.deviceId, this.reach(question), command)
    },
    startNotifications: async (question: Question) => {
      const target = this.reach(question)
      this.subscribed.add(`${question.deviceId} ${target}`)
      void this.answer(question.deviceId, target)
    },
    stopNotifications: async (question: Question) => {
      this.subscribed.delete(`${question.deviceId} ${this.reach(question)}`)
    },
  }

  readonly phone = new Phone({
    BluetoothLe: this.plugin as unknown as Plugin,
    Phone: { forgetLink: async ({ deviceId }: Question) => void this.links.delete(deviceId) },
  })

  async prepare(page: Page): Promise<void> {
    page.on('close', () => clearInterval(this.scan))
    await this.phone.prepare(page)
  }

  /** The app lists the testers itself. */
  async choose(): Promise<void> {}

  async report(name: string, target: string, bytes: number[]): Promise<void> {
    if (this.links.get(name) !== 'alive' || !this.subscribed.has(`${name} ${target}`)) return
    const place = target.split('/').map(fullId).join('|')
    await this.phone.tell('BluetoothLe', `notification|${name}|${place}`, { value: toHex(bytes) })
  }

  async loseLink(name: string): Promise<void> {
    this.links.set(name, 'lost')
    for (const key of this.subscribed) if (key.startsWith(`${name} `)) this.subscribed.delete(key)
  }

  /** The user switches the phone's Bluetooth on or off. */
  async switch(isOn: boolean): Promise<void> {
    this.isOn = isOn
    clearInterval(this.scan)
    for (const name of this.links.keys()) await this.loseLink(name)
    await this.phone.tell('BluetoothLe', 'onEnabledChanged', { value: isOn })
  }

  private advertise(): void {
    for (const { name, service, values } of this.testers) {
      if (this.links.get(name) === 'alive') continue
      const type = values['8800/8820']![31]!
      void this.phone.tell('BluetoothLe', 'onScanResult', {
        device: { deviceId: name },
        localName: name,
        rssi: -60,
        // In place of its maker's number a tester has its type, and then its charge.
        manufacturerData: { [type]: toHex([4]) },
        uuids: [fullId(service)],
      })
    }
  }

  /** The target that is meant. Rejects without a link to its tester. */
  private reach({ deviceId, service, characteristic }: Question): string {
    if (this.links.get(deviceId) !== 'alive') throw new Error('Not connected to device.')
    const isMeant = (target: string) =>
      target.split('/').map(fullId).join() === [service, characteristic].join()
    const found = Object.keys(this.find(deviceId).values).find(isMeant)
    if (!found) throw new Error('Characteristic not found.')
    return found
  }
}
