import { bleManagerLib } from '../ble/transport'
import {
  ConnectionType,
  type CopperDeviceType,
  DeviceRole,
  type FiberDeviceType,
  ProfileType,
  WiremapMode,
  WiremapStatus,
} from '../core/constants'
import { CurrentDeviceInfo, CurrentWireMapInfo, getCopperWiremap } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { isCopperJob } from '../core/kinds'
import { logInfo } from '../core/log'
import { type CopperWiremap, isCopperWiremap } from '../core/records'
import { dispatchNotification } from '../drivers/notifications'
import { forgetDemoInstruments, Mode } from '../drivers/runMode'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { MaxMTUSize } from '../drivers/testerLink'
import type { FiberTester } from '../drivers/testers'
import {
  type CalibrationRecord,
  calibrationFrame,
  type MpoChannelCalibration,
} from '../packets/calibration'
import type { FirmwareChunk, FirmwareIndication } from '../packets/firmware'
import { firmwareAckFrame, firmwareRequestFrame } from '../packets/firmware'
import {
  type LightSourceState,
  type MpoLightSourceState,
  type MpoPowerMeterReading,
  type MpoPowerMeterStatus,
  type PowerMeterReading,
  powerMeterReadingFrame,
  type SimplexReading,
  simplexReadingFrame,
} from '../packets/instruments'
import type { MpoVflState } from '../packets/mpo'
import {
  CONNECTIVITY_SERVICE as connectivity,
  LIGHTSOURCE_POWERMETER_SERVICES as instruments,
  SET_REFERNCE_SERVICES as tests,
} from '../packets/services'
import {
  type DualEndedData,
  encodeDualEndedData,
  encodeLoopbackData,
  type LoopbackData,
} from '../packets/testData'
import { type FiberWiremapStatus, fiberWiremapFrame } from '../packets/wiremap'
import type { BlePeripheral, BleServices } from '../platform/bleCentral'
import { platform } from '../platform/platform'
import { drawGoodCable, generatePoEFrame, generateWiremapValues } from './copperReadings'
import {
  demoCharge,
  discoverDemoTesters,
  findDemoTester,
  servicesOfDemoTester,
} from './demoTesters'
import { answerAfter, DemoTimers } from './demoTimers'
import {
  DARK_COUNT,
  FULL_LIGHT,
  generateDualEndedData,
  generateLoopbackData,
  hearFiber,
  hearSimplexCords,
  hearSimplexFiber,
  isLoopback,
  type Plugged,
} from './fiberReadings'

const WRITE_MS = 1000
const COMMAND_MS = 100
const RESULT_MS = 1000
const READING_MS = 2000
const SIMPLEX_READING_MS = 500
const FIBER_WIREMAP_MS = 5000
const COPPER_WIREMAP_MS = 15_000
const FIRST_CABLE_MS = 1000

type Repeating =
  | 'powerMeter'
  | 'simplexPowerMeter'
  | 'darkVoltage'
  | 'darkVoltage2'
  | 'firmwareRequest'
  | 'firmwareAck'
  | 'firstCable'
  | 'wiremap'
  | 'result'
  | 'loopbackReference'
  | 'dualReference'

type ResultKind = 'loopback' | 'dualEnded'

const copperCables = generateWiremapValues()
/** The next cable that any copper tester finds. */
let nextCable = 0

const fiberJobs: readonly (ProfileType | undefined)[] = [
  ProfileType.MMF,
  ProfileType.SMF,
  ProfileType.ATF,
]

const responsivity = Math.fround(0.8)

interface Calibrated {
  darkCount: number
  /** The bytes of each wavelength, by its index. */
  rows: Readonly<Record<number, number[]>>
}

/** Seconds since the epoch. Testers are calibrated once a year. */
export function lastSpring(): number {
  const now = new Date()
  const april = new Date(now.getFullYear(), 3)
  if (april > now) april.setFullYear(april.getFullYear() - 1)
  return april.getTime() / 1000
}

const newRow = () => ({
  Reference_Power: 0,
  Offset_Error: 0,
  Calibration_Timestamp: lastSpring(),
  ADC_Count: 48419,
})

/**
 * A simulated fiber tester, and the base of the simulated copper and MPO testers. It makes the bytes
 * that a tester sends and lets the drivers read them, so that screens cannot tell it from a real one.
 */
export class FiberTesterDemoManager implements FiberTester {
  peripheralId: string | null = null
  protected readonly timers = new DemoTimers<Repeating>()
  /** Results are sent only to those who asked for them. */
  private readonly isResultWanted: Record<ResultKind, boolean> = {
    loopback: false,
    dualEnded: false,
  }
  private vfl = 0
  private sourceWavelength = 0
  private wiremapMode: number = 0
  private isWiremapWanted = false
  /** What testers were calibrated to, by their address. They keep it when they are switched off. */
  private readonly calibrated = new Map<string | null, Calibrated>()
  private sendLight: () => void = () => {}

  /** Hands bytes to the drivers, as the radio does. */
  protected send(service: string, characteristic: string, bytes: number[]): void {
    const tester = {
      batteryStatusRevision: 0,
      normalizeBatteryPercentage: (level: number) => level,
    }
    dispatchNotification(tester, bytes, service, characteristic)
  }

  // Link

  bleStart(): Promise<void> {
    return bleManagerLib.start()
  }

  /** A phone's radio is switched on as for real testers; not every browser has one. */
  async enableDeviceBluetooth(): Promise<void> {
    if (platform.device.system !== 'web') await bleManagerLib.enableBluetooth()
  }

  async scanDevices(): Promise<BlePeripheral[]> {
    return discoverDemoTesters()
  }

  async deviceConnect(address: string): Promise<unknown> {
    this.peripheralId = address
    return undefined
  }

  async retrieveDeviceServices(address: string): Promise<BleServices | undefined> {
    return servicesOfDemoTester(address)
  }

  async requestMTU(): Promise<number> {
    logInfo(`In request MTU response ${MaxMTUSize}`)
    return MaxMTUSize
  }

  async deviceDisconnect(_address: string): Promise<unknown> {
    this.clearDemoRuntimeState()
    return undefined
  }

  clearDemoRuntimeState(): void {
    this.timers.stopAll()
    this.isResultWanted.loopback = false
    this.isResultWanted.dualEnded = false
    this.vfl = 0
    this.sourceWavelength = 0
    forgetDemoInstruments()
    this.peripheralId = null
    nextCable = 0
  }

  // Identity

  private get identity() {
    return findDemoTester(this.peripheralId)
  }

  async getDeviceName(): Promise<string | undefined> {
    return this.identity?.name
  }
  async getDeviceSerialNumber(): Promise<string | undefined> {
    return this.identity?.serialNumber
  }
  async getDeviceHardwareVer(): Promise<string | undefined> {
    return this.identity?.hardwareVersion
  }
  async getDeviceNRFVer(): Promise<string | undefined> {
    // Real testers answer texts only.
    return this.identity?.firmwareVersion as string | undefined
  }
  getDeviceSTMVer(): Promise<string | undefined> {
    return this.getDeviceNRFVer()
  }
  async getDeviceType(): Promise<FiberDeviceType | CopperDeviceType | undefined> {
    return this.identity?.typeCode
  }
  async getTIA_Gain_Rf(): Promise<number> {
    return this.identity?.tiaGain ?? 40200
  }
  async getREF_Voltage(): Promise<number> {
    return responsivity
  }
  async getResponisvity_SM_LongWL(): Promise<number> {
    return responsivity
  }
  async getResponisvity_SM_ShortWL(): Promise<number> {
    return responsivity
  }
  async getResponisvity_MM_LongWL(): Promise<number> {
    return responsivity
  }
  async getResponisvity_MM_ShortWL(): Promise<number> {
    return responsivity
  }
  async getADC_Resolution(): Promise<number> {
    return 14
  }
  async getDARK_VOLT(): Promise<number> {
    return this.calibrated.get(this.peripheralId)?.darkCount ?? DARK_COUNT
  }
  async getDARK_VOLT_2(): Promise<number> {
    return 2979
  }
  async getError_Code(): Promise<{ error_Code: number }> {
    return { error_Code: 0 }
  }
  updateDeviceName(_name: string): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }
  writeTimeStamp_Sync(time: number[]): Promise<unknown> {
    return answerAfter(WRITE_MS, time)
  }
  async writePowerState(state: number): Promise<number> {
    return state === 1 || state === 2 ? state : 0
  }

  // Battery

  async writeBatteryCommand(): Promise<number> {
    return 1
  }
  async getBatteryPercentage(): Promise<number> {
    return demoCharge.fiber
  }
  async getBatteryChargingState(): Promise<number> {
    return 1
  }
  async getBatteryVoltage(): Promise<number> {
    return 23
  }
  async getBatteryCurrent(): Promise<number> {
    return 1000
  }
  async getBatteryInputVoltage(): Promise<number> {
    return 3
  }
  async getBatteryTimeToEmpty(): Promise<number> {
    return 240
  }
  async getBatteryTimeToFULL(): Promise<number> {
    return 480
  }
  async startBatteryStatusNotification(): Promise<number> {
    setTimeout(() => raiseTesterEvent('BATTERY_POWER_STATUS', 1), READING_MS / 2)
    return 1
  }
  async stopBatteryStatusNotification(): Promise<number> {
    return 1
  }
  async startBatteryRemainingNotification(): Promise<number> {
    setTimeout(() => raiseTesterEvent('BATTERY_RRMAINIG_STATUS', 95), READING_MS / 2)
    return 1
  }
  async stopBatteryRemainingNotification(): Promise<number> {
    return 1
  }

  // Tests and set references

  /** A loopback result reads the same whatever the job; a dual-ended one has no loop. */
  private sendResult(kind: ResultKind, plugged: Plugged): void {
    if (!this.isResultWanted[kind]) return
    const [characteristic, bytes] =
      kind === 'loopback'
        ? [tests.SET_LOOP_BACKDATA, encodeLoopbackData(generateLoopbackData(plugged))]
        : [tests.SET_REF_DATA, encodeDualEndedData(generateDualEndedData(plugged))]
    this.timers.once('result', RESULT_MS, () =>
      this.send(tests.SERVICE_UUID, characteristic, bytes),
    )
  }

  private async startTest(kind: ResultKind, plugged: Plugged): Promise<number> {
    setTimeout(() => {
      this.send(tests.SERVICE_UUID, tests.SET_REFERNCE_STATUS, [1])
      this.sendResult(kind, plugged)
    }, COMMAND_MS)
    return 1
  }

  writeAutoTestLoopBack(): Promise<number> {
    return this.startTest('loopback', 'fiber')
  }
  writeAutoTestDual(): Promise<number> {
    return this.startTest('dualEnded', 'fiber')
  }
  writeTRCLoopBack(): Promise<number> {
    return this.startTest('loopback', 'cord')
  }
  writeTRCTestDual(): Promise<number> {
    return this.startTest('dualEnded', 'cord')
  }
  async writeSetReferneceLoopBack(): Promise<number> {
    this.timers.once('loopbackReference', COMMAND_MS, () => this.sendResult('loopback', 'nothing'))
    return 1
  }
  async writeSetReferneceDual(): Promise<number> {
    this.timers.once('dualReference', COMMAND_MS, () => this.sendResult('dualEnded', 'nothing'))
    return 1
  }

  private want(kind: ResultKind, isWanted: boolean): Promise<void> {
    this.isResultWanted[kind] = isWanted
    if (!isWanted) this.timers.stop('result')
    return Promise.resolve()
  }
  startAutoTestLoopbackNotification(): Promise<void> {
    return this.want('loopback', true)
  }
  stopAutoTestLoopbackNotification(): Promise<void> {
    return this.want('loopback', false)
  }
  startAutoTestDualEndNotification(): Promise<void> {
    return this.want('dualEnded', true)
  }
  stopAutoTestDualEndNotification(): Promise<void> {
    return this.want('dualEnded', false)
  }
  async startSetReferenceStatusNotification(): Promise<void> {}
  async stopSetReferenceStatusNotification(): Promise<void> {}
  async startTestStartStatusNotification(): Promise<void> {}
  async stopTestStartStatusNotification(): Promise<void> {}
  writeTestState(_state: number | number[]): Promise<number> {
    return answerAfter(50, 1)
  }

  async getLoop_back(isSetRef = Mode.IsSetRef): Promise<LoopbackData> {
    const data = generateLoopbackData(isSetRef ? 'nothing' : 'fiber')
    if (isSetRef) Mode.IsSetRef = false
    return data
  }
  async get_SetRef_6634(isSetRef = Mode.IsSetRef): Promise<DualEndedData> {
    const data = generateDualEndedData(isSetRef ? 'nothing' : 'fiber')
    if (isSetRef) Mode.IsSetRef = false
    return data
  }

  // Calibration

  async getCalibration(): Promise<CalibrationRecord | string> {
    return this.getPowerMeterCalibration_850()
  }
  private async rowOf(index: number): Promise<CalibrationRecord> {
    const kept = this.calibrated.get(this.peripheralId)?.rows[index]
    return kept ? calibrationFrame.decode(kept) : { ...newRow(), Calibration_WaveLength: index }
  }
  getPowerMeterCalibration_850(): Promise<CalibrationRecord> {
    return this.rowOf(0)
  }
  getPowerMeterCalibration_1300(): Promise<CalibrationRecord> {
    return this.rowOf(1)
  }
  getPowerMeterCalibration_1310(): Promise<CalibrationRecord> {
    return this.rowOf(2)
  }
  getPowerMeterCalibration_1550(): Promise<CalibrationRecord> {
    return this.rowOf(3)
  }
  private calibrate({ darkCount, rows }: Partial<Calibrated>): void {
    const before = this.calibrated.get(this.peripheralId) ?? { darkCount: DARK_COUNT, rows: {} }
    this.calibrated.set(this.peripheralId, {
      darkCount: darkCount ?? before.darkCount,
      rows: { ...before.rows, ...rows },
    })
  }
  async writeCalibration(record: CalibrationRecord): Promise<unknown> {
    await answerAfter(WRITE_MS, undefined)
    const bytes = calibrationFrame.encode(record)
    this.calibrate({ rows: { [record.Calibration_WaveLength]: bytes } })
    return undefined
  }
  writeMPOCalibration(_record: MpoChannelCalibration): Promise<unknown> {
    return answerAfter(700, undefined)
  }
  async writeDARK_VOLT(darkCount: number): Promise<number> {
    await answerAfter(WRITE_MS, undefined)
    this.calibrate({ darkCount })
    return darkCount
  }
  /** Its dark voltage is asked for when nothing is plugged in. */
  async startDarkVoltageNotification(): Promise<void> {
    this.timers.repeat('darkVoltage', READING_MS, async () =>
      raiseTesterEvent('DARK_VOLTAGE_STATUS', await this.getDARK_VOLT()),
    )
    this.sendLight()
  }
  async stopDarkVoltageNotification(): Promise<void> {
    this.timers.stop('darkVoltage')
    this.sendLight()
  }
  async startDarkVoltageNotification_2(): Promise<void> {
    this.timers.repeat('darkVoltage2', READING_MS, () =>
      raiseTesterEvent('DARK_VOLTAGE_2_STATUS', 14),
    )
  }
  async stopDarkVoltageNotification_2(): Promise<void> {
    this.timers.stop('darkVoltage2')
  }

  // Light source and power meter: the screens keep what is on in `Mode`.

  async getLightSource_WaveLength(): Promise<LightSourceState | MpoLightSourceState> {
    return {
      lightSource_WaveLength: this.sourceWavelength,
      lightSource_Mode: Number(Mode.IsDemoLSON || Mode.IsDemoSimplexLSON),
      lightScource_Duty_Cycle: 50,
    }
  }
  writeLightSource([wavelength = 0]: number[]): Promise<unknown> {
    this.sourceWavelength = wavelength
    return answerAfter(WRITE_MS, undefined)
  }
  writeStopLightSource(): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }

  /** Counts what arrives, as the power meter reports it by itself from now on. */
  protected hearLight(): () => number {
    return hearFiber()
  }
  private powerMeterReading(status: number, count: number): PowerMeterReading {
    return { powerMeter_Status: status, opam_Gain1: 1, opam_Gain2: 1, adc_Count: count }
  }
  async getPowerMeter(): Promise<PowerMeterReading | MpoPowerMeterStatus> {
    return this.powerMeterReading(Number(Mode.IsDemoPMON), FULL_LIGHT)
  }
  async getPowerMeter_WaveLength(): Promise<PowerMeterReading | MpoPowerMeterReading> {
    return this.powerMeterReading(Number(Mode.IsDemoPMON), FULL_LIGHT)
  }
  writePowerMeter(_command: number[]): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }
  writeStopPowerMeter(): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }
  async startPowerMeterNotification(): Promise<void> {
    const count = this.hearLight()
    this.sendLight = () => {
      if (!this.timers.isRunning('powerMeter')) return
      const isDark = this.timers.isRunning('darkVoltage')
      const reading = this.powerMeterReading(1, isDark ? DARK_COUNT : count())
      const bytes = powerMeterReadingFrame.encode(reading)
      this.send(instruments.SERVICE_UUID, instruments.POWER_METER_READ, bytes)
    }
    this.timers.repeat('powerMeter', READING_MS, this.sendLight)
  }
  async stopPowerMeterNotification(): Promise<void> {
    this.timers.stop('powerMeter')
  }

  async getSimplexLightSource() {
    const isOn = Number(Mode.IsDemoSimplexLSON)
    return { simplex_LightSource_Mode: isOn, simplex_LightScource_Duty_Cycle: isOn }
  }
  writeSimplexLightSource(command: number[]): Promise<unknown> {
    return answerAfter(WRITE_MS, command)
  }
  async getSimplexPowerMeter() {
    const isOn = Number(Mode.IsDemoSimplexPMON)
    return { simplex_PowerMeter_Mode: isOn, simplex_PowerMeter_Duty_Cycle: isOn }
  }
  writeSimplexPowerMeter(command: number[]): Promise<unknown> {
    return answerAfter(WRITE_MS, command)
  }
  async getNotify_Simplex_PowerMeter(): Promise<SimplexReading> {
    return hearSimplexCords()
  }
  async startSimplexPowerMeterNotification(): Promise<void> {
    const hear = hearSimplexFiber()
    this.timers.repeat('simplexPowerMeter', SIMPLEX_READING_MS, () => {
      // Without the two bytes of the temperature.
      const bytes = simplexReadingFrame.encode(hear()).slice(0, 9)
      this.send(instruments.SERVICE_UUID, instruments.SIMPLEX_POWER_METER_READ, bytes)
    })
  }
  async stopSimplexPowerMeterNotification(): Promise<void> {
    this.timers.stop('simplexPowerMeter')
  }

  // Fault locator

  async getVFL(): Promise<number | MpoVflState> {
    return this.vfl
  }
  async writeVFL(state: number): Promise<unknown> {
    this.vfl = state === 1 ? 1 : 0
    return this.vfl
  }

  // Wiremap

  writeWireMapCommand(command: number | number[]): Promise<unknown> {
    return answerAfter(COMMAND_MS, undefined).then(() => {
      this.wiremapMode = typeof command === 'number' ? command : (command[0] ?? 0)
    })
  }

  private fiberWiremap(): FiberWiremapStatus {
    return {
      wiremapStatus: WiremapStatus.BOTH_CONNECTED,
      connectionType: isLoopback(CurrentProfile.Configuration)
        ? ConnectionType.LOCAL_LOOP_CONNECTED
        : ConnectionType.DUAL_END_CONNECTED,
      deviceRole: DeviceRole.Main,
    }
  }

  private sendWiremap(bytes: number[]): void {
    this.send(connectivity.SERVICE_UUID, connectivity.WIREMAP_STATUS, bytes)
  }

  private readonly reportFiberWiremap = (): void => {
    if (!fiberJobs.includes(CurrentProfile.ProfileType)) return
    this.sendWiremap(fiberWiremapFrame.encode(this.fiberWiremap()))
  }

  private readonly reportCopperWiremap = (): void => {
    if (!isCopperJob(CurrentProfile)) {
      // The user is still being told of the copper job; a cable must be there when it has come.
      this.timers.once('firstCable', FIRST_CABLE_MS, () => {
        if (this.timers.isRunning('wiremap')) this.reportCopperWiremap()
      })
      return
    }
    const isPoE = this.wiremapMode === WiremapMode.POE_WIREMAP
    const bytes = isPoE ? generatePoEFrame() : copperCables[nextCable]!
    nextCable = (nextCable + 1) % copperCables.length
    this.sendWiremap(bytes)
  }

  /** Reports at once and then again and again; a second start reports once more. */
  async startWireMapStatusNotification(): Promise<unknown> {
    this.isWiremapWanted = true
    const isFiber = CurrentDeviceInfo.CopperTesterON === false
    const report = isFiber ? this.reportFiberWiremap : this.reportCopperWiremap
    if (!this.timers.isRunning('wiremap')) {
      this.timers.repeat('wiremap', isFiber ? FIBER_WIREMAP_MS : COPPER_WIREMAP_MS, report)
    }
    report()
    return undefined
  }
  async stopWireMapStatusNotification(): Promise<unknown> {
    this.isWiremapWanted = false
    await answerAfter(WRITE_MS, undefined)
    // It may have been started again meanwhile.
    if (!this.isWiremapWanted) this.timers.stop('wiremap')
    return undefined
  }

  /** A copper tester answers with what it found last. */
  async getWireMapStatus(): Promise<FiberWiremapStatus | CopperWiremap> {
    if (CurrentDeviceInfo.CopperTesterON === false) return this.fiberWiremap()
    const wiremap = getCopperWiremap()
    return isCopperWiremap(CurrentWireMapInfo) ? wiremap : { ...wiremap, ...drawGoodCable() }
  }

  // Firmware

  writeFirmware_Indication(_announced: FirmwareIndication): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }
  writeFirmware_Chunk(_chunk: FirmwareChunk): Promise<unknown> {
    return answerAfter(WRITE_MS, undefined)
  }
  async startFirmwareRequestNotification(): Promise<void> {
    const bytes = firmwareRequestFrame.encode({ chunk_Number: 1, requestCommand: 1 })
    this.timers.repeat('firmwareRequest', 3000, () =>
      this.send(connectivity.SERVICE_UUID, connectivity.FIRMWARE_UPGRADE_REQUEST, bytes),
    )
  }
  async stopFirmwareRequestNotification(): Promise<void> {
    this.timers.stop('firmwareRequest')
  }
  async startFirmwareAckNotification(): Promise<void> {
    const bytes = firmwareAckFrame.encode({ FirmwareUpgradeSuccess: 1 })
    this.timers.repeat('firmwareAck', READING_MS, () =>
      this.send(connectivity.SERVICE_UUID, connectivity.FIRMWARE_UPGRADE_ACK, bytes),
    )
  }
  async stopFirmwareAckNotification(): Promise<void> {
    this.timers.stop('firmwareAck')
  }
}
