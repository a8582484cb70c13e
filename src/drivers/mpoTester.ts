import { bleManagerLib } from '../ble/transport'
import {
  type MpoLightSourceState,
  type MpoPowerMeterReading,
  type MpoPowerMeterStatus,
  mpoLightSourceFrame,
  mpoPowerMeterReadingFrame,
  mpoPowerMeterStatusFrame,
} from '../packets/instruments'
import {
  createDefaultSequences,
  generateWiremapStatusPacketData,
  type MpoVflState,
  mpoVflFrame,
  parseNotificationInfo,
} from '../packets/mpo'
import {
  CONNECTIVITY_SERVICE as connectivity,
  LIGHTSOURCE_POWERMETER_SERVICES as instruments,
  DEVICE_SETTING_SERVICES as settings,
} from '../packets/services'
import { FiberTesterManager } from './fiberTester'
import type { Reading } from './testerLink'

/** The frames that would not fit the usual packet. */
const wiremapCommandBytes = 196
const vflBytes = 67

/** The tester of multi-fiber connectors. It reports and measures fiber by fiber. */
export class MPOTestDeviceManager extends FiberTesterManager {
  readonly createDefaultSequences = createDefaultSequences
  readonly generateWiremapStatusPacketData = generateWiremapStatusPacketData
  readonly parseNotificationInfo = parseNotificationInfo

  /** Takes a frame of `generateWiremapStatusPacketData`; the number 0 stops the stream too. */
  override writeWireMapCommand(command: number | number[]): Promise<unknown> {
    const place = this.to(connectivity, 'WIREMAP_COMMAND')
    return bleManagerLib.write6601(...place, command, wiremapCommandBytes)
  }

  /** Has no counterpart: the stream ends with its command, so that a new one is heard at once. */
  override startWireMapStatusNotification(): Promise<unknown> {
    return this.startNotification(connectivity, 'MPO_WIREMAP_STATUS')
  }

  writeVFL_MPO(state: MpoVflState): Promise<unknown> {
    return bleManagerLib.write6601(...this.to(settings, 'VFL'), mpoVflFrame.encode(state), vflBytes)
  }

  override getVFL(): Reading<MpoVflState> {
    return this.read(settings, 'VFL', mpoVflFrame.decode)
  }

  override getLightSource_WaveLength(): Reading<MpoLightSourceState> {
    return this.read(instruments, 'LIGHT_SOURCE', mpoLightSourceFrame.decode)
  }

  override getPowerMeter(): Reading<MpoPowerMeterStatus> {
    return this.read(instruments, 'POWER_METER', mpoPowerMeterStatusFrame.decode)
  }

  override getPowerMeter_WaveLength(): Reading<MpoPowerMeterReading> {
    return this.read(instruments, 'POWER_METER_READ', mpoPowerMeterReadingFrame.decode)
  }
}
