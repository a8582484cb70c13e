import type { BleClientInterface } from '@capacitor-community/bluetooth-le'
import { BleClient } from '@capacitor-community/bluetooth-le'
import type { BleCentral, BleEvents, BleScanOptions } from './bleCentral'
import { fullId, shortId } from './bleIds'
import { PluginCentral } from './blePlugin'

/** Browsers keep a peripheral's serial number from pages. */
const serialNumber = '2a25'
/** Browsers don't tell how strong a signal is; the app lists only peripherals with a real value. */
const unknownRssi = -60

type Source = Omit<BleEvents['update'], 'value'>

const placeOf = ({ peripheral, service, characteristic }: Source): string =>
  [peripheral, fullId(service), fullId(characteristic)].join()

/** Web Bluetooth. A browser never scans silently: its device chooser takes the place of a scan. */
class WebCentral extends PluginCentral {
  /** What a characteristic reports while it is read. */
  private readonly held = new Map<string, (() => void)[]>()

  /** Resolves without a radio too, so that simulated testers work in every browser. */
  async start(): Promise<void> {}

  /** Rejects in a browser that cannot use Bluetooth, and on a computer that has none. */
  async enable(): Promise<void> {
    await this.client.initialize()
  }

  /** Rejects unless the user has just tapped, and when the chooser is closed without a choice. */
  async scan({ services, chooser }: BleScanOptions): Promise<void> {
    await this.enable()
    const advertised = services.length > 0 ? services : [chooser.advertised]
    const device = await this.client.requestDevice({
      services: advertised.map(fullId),
      optionalServices: chooser.used.map(fullId),
    })
    const peripheral = {
      id: device.deviceId,
      name: device.name,
      rssi: unknownRssi,
      advertising: {
        localName: device.name,
        serviceUUIDs: advertised.map(id => shortId(id).toUpperCase()),
      },
    }
    this.known.set(peripheral.id, peripheral)
    this.events.emit('discover', peripheral)
    this.events.emit('scanStop', { status: 10 })
  }

  async stopScan(): Promise<void> {}

  override async read(
    peripheralId: string,
    service: string,
    characteristic: string,
  ): Promise<number[]> {
    if (shortId(characteristic) === serialNumber) return []
    const place = placeOf({ peripheral: peripheralId, service, characteristic })
    const held: (() => void)[] = []
    this.held.set(place, held)
    try {
      const answer = await super.read(peripheralId, service, characteristic)
      // The last one is the answer itself: browsers report it as if the tester had sent it unasked.
      held.pop()
      return answer
    } finally {
      this.held.delete(place)
      for (const report of held) report()
    }
  }

  protected override onValue(view: DataView, source: Source): void {
    const report = () => super.onValue(view, source)
    const held = this.held.get(placeOf(source))
    if (held) held.push(report)
    else report()
  }

  /** At once: an answer that never comes would hold it up in the plugin's queue. */
  override async disconnect(peripheralId: string): Promise<void> {
    BleClient.disableQueue()
    const ending = super.disconnect(peripheralId)
    BleClient.enableQueue()
    await ending
  }

  async connectedPeripherals(): Promise<{ id: string }[]> {
    return [...this.connected].map(id => ({ id }))
  }

  /** The browser negotiates the size itself and doesn't tell it. */
  async requestMtu(_peripheralId: string, size: number): Promise<number> {
    return size
  }
}

export function createWebCentral(client: BleClientInterface = BleClient): BleCentral {
  return new WebCentral(client)
}
