import { bleManagerLib } from '../ble/transport'
import { toHex } from '../packets/deviceInfo'
import {
  decodeToneGenerator,
  encodeToneGenerator,
  type SimplexLightSourceState,
  type SimplexPowerMeterState,
  type ToneGeneratorState,
} from '../packets/instruments'
import {
  CONNECTIVITY_SERVICE as connectivity,
  LIGHTSOURCE_POWERMETER_SERVICES as instruments,
  POEMODE_SERVICE,
  DEVICE_SETTING_SERVICES as settings,
} from '../packets/services'
import { copperBatteryBarsToPercentage } from './copperBattery'
import { FiberTesterManager } from './fiberTester'
import type { Reading } from './testerLink'

/** The copper tester. It shares identity, battery, wiremap and tests with the fiber tester. */
export class CopperTesterManager extends FiberTesterManager {
  override normalizeBatteryPercentage(level: number): number {
    return copperBatteryBarsToPercentage(level)
  }

  /** The name is padded with zero bytes. */
  override async getDeviceName(): Reading<string> {
    return (await super.getDeviceName())?.split('\0')[0]
  }

  /** Resistances of the tester's own pairs, 16 bits each, in hexadecimal. */
  override getCalibration(): Reading<string> {
    return this.read(connectivity, 'FIBER_DEVICE_TYPE', toHex)
  }

  /** The scrambled unique id in hexadecimal. */
  getUniqueDeviceMAC(): Reading<string> {
    return this.read(settings, 'UNIQUE_DEVICE_MAC', toHex)
  }

  getToneGeneratorStatus(): Reading<ToneGeneratorState> {
    return this.read(instruments, 'POWER_METER_READ', decodeToneGenerator)
  }

  startOrStopToneGenerator(state: ToneGeneratorState): Promise<unknown> {
    return bleManagerLib.writeLightSource_PowerMeter(
      ...this.to(instruments, 'POWER_METER'),
      encodeToneGenerator(state),
    )
  }

  /** How the tester plays a powered device: 0 chooses the class itself, 1 takes `setPoEClass`. */
  setPowerDeviceMode(mode: number): Promise<unknown> {
    return bleManagerLib.writeWithoutResponse(...this.to(POEMODE_SERVICE, 'POEMODE'), [mode])
  }

  /** 1 to 8. */
  setPoEClass(poeClass: number): Promise<unknown> {
    return bleManagerLib.writeWithoutResponse(...this.to(POEMODE_SERVICE, 'SETUP_CLASS'), [
      poeClass,
    ])
  }

  // What follows a copper tester does not have. Screens ask all the same, and get an answer
  // without a word to the tester.

  override async getLightSource_WaveLength(): Promise<0> {
    return 0
  }

  override async getPowerMeter(): Promise<0> {
    return 0
  }

  override async getSimplexLightSource(): Promise<SimplexLightSourceState> {
    return { simplex_LightSource_Mode: 0 }
  }

  override async getSimplexPowerMeter(): Promise<SimplexPowerMeterState> {
    return { simplex_PowerMeter_Mode: 0 }
  }
}

const missing = [
  'writeCalibration',
  'getPowerMeterCalibration_850',
  'getPowerMeterCalibration_1300',
  'getPowerMeterCalibration_1310',
  'getPowerMeterCalibration_1550',
  'getNotify_Simplex_PowerMeter',
  'writeFirmware_Indication',
  'startFirmwareRequestNotification',
  'stopFirmwareRequestNotification',
  'writeFirmware_Chunk',
  'startFirmwareAckNotification',
  'stopFirmwareAckNotification',
  'getDARK_VOLT',
  'writeDARK_VOLT',
  'startDarkVoltageNotification',
  'stopDarkVoltageNotification',
  'getResponisvity_SM_LongWL',
  'getResponisvity_SM_ShortWL',
  'getResponisvity_MM_LongWL',
  'getResponisvity_MM_ShortWL',
  'getError_Code',
  'getBatteryTimeToEmpty',
  'getBatteryTimeToFULL',
  'getBatteryInputVoltage',
  'getBatteryCurrent',
  'get_SetRef_6634',
  'getLoop_back',
  'startSetReferenceStatusNotification',
  'stopSetReferenceStatusNotification',
  'writeTestState',
] as const satisfies (keyof FiberTesterManager)[]

const answerNull = async () => null
Object.assign(
  CopperTesterManager.prototype,
  Object.fromEntries(missing.map(operation => [operation, answerNull])),
)
