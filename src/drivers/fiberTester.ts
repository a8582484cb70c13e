/*
 * Turns what the app asks of a tester into Bluetooth traffic: a service table and a key in it name
 * the characteristic, and a decoder from the packet modules makes a value of the bytes. Reads and
 * subscriptions go through the helpers inherited from `TesterLink`; writes hand the address from
 * `to`, spread into arguments, to `bleManagerLib`. The class keeps no state between calls, so
 * which subscription, command or read comes first is up to the caller. `CopperTesterManager`
 * inherits from it and replaces what differs.
 */
import { bleManagerLib } from '../ble/transport'
import { type DeviceRole, LogCategory } from '../core/constants'
import { logInfo } from '../core/log'
import type { CopperWiremap } from '../core/records'
import {
  type CalibrationMonth,
  type CalibrationRecord,
  calibrationFrame,
  calibrationMonthFrame,
  decodeMpoCalibration,
  type MpoCalibration,
  type MpoChannelCalibration,
  mpoCalibrationCharacteristic,
} from '../packets/calibration'
import {
  type DeviceError,
  decodeRole,
  decodeVersion,
  deviceErrorFrame,
  deviceTypeFrame,
  encodeRole,
} from '../packets/deviceInfo'
import type { FirmwareChunk, FirmwareIndication } from '../packets/firmware'
import { toText } from '../packets/frame'
import {
  type LightSourceState,
  lightSourceFrame,
  type MpoLightSourceState,
  type MpoPowerMeterReading,
  type MpoPowerMeterStatus,
  type PowerMeterReading,
  type PowerMeterStatus,
  powerMeterReadingFrame,
  powerMeterStatusFrame,
  type SimplexLightSourceState,
  type SimplexPowerMeterState,
  type SimplexReading,
  simplexLightSourceFrame,
  simplexPowerMeterFrame,
  simplexReadingFrame,
} from '../packets/instruments'
import type { MpoVflState } from '../packets/mpo'
import {
  BATTERY_SERVICES as battery,
  CONNECTIVITY_SERVICE as connectivity,
  LIGHTSOURCE_POWERMETER_SERVICES as instruments,
  SERVICES_VALUES,
  DEVICE_SETTING_SERVICES as settings,
  TEST,
  TEST_STATE,
  SET_REFERNCE_SERVICES as tests,
} from '../packets/services'
import { type DualEndedData, getLoopbackData, type LoopbackData } from '../packets/testData'
import { firstByte, firstFloat32, firstUint16, firstUint32 } from '../packets/values'
import type { FiberWiremapStatus } from '../packets/wiremap'
import { readDualEndedData } from './dualEndedData'
import { logged, type Reading, TesterLink } from './testerLink'
import { readWiremapAnswer } from './wiremapStatus'

/**
 * Shared by the duplex reading and the simplex one, so log lines of the two begin alike.
 */
const powerMeterText = 'Read Power Meter Actual Device Data'
/**
 * One decoder serves the four wavelengths and `getCalibration`. `decode` is handed over detached
 * from its frame, here and in the reads below, so it must work without `this`.
 */
const readCalibration = logged('Read Calibration Actual Device Data', calibrationFrame.decode)
/**
 * The bytes alone do not suffice for decoding: the characteristic they came from is passed along,
 * so a decoder is built for each read.
 */
const decodeMpo = (characteristic: string) =>
  logged('Read MPO Calibration Actual Device Data', bytes =>
    decodeMpoCalibration(bytes, characteristic),
  )
/**
 * The time is the phone's at the moment of decoding, in milliseconds since the epoch, not one that
 * the tester sent.
 */
const readSimplex = (bytes: number[]): SimplexReading => {
  // Temperature is taken out and put back last, which places `timeStamp` before it when the keys
  // are listed or written as JSON.
  const { temperature, ...reading } = simplexReadingFrame.decode(bytes)
  return { ...reading, timeStamp: Date.now(), temperature }
}

/** The fiber tester: one read, one write or one subscription for each operation. */
export class FiberTesterManager extends TesterLink {
  // Who the tester is, and how it measures.

  getDeviceName(): Reading<string> {
    // Joined for the log alone; `read` is given the table and the key again. The line is logged
    // before the read starts, so it appears even if that fails.
    const place = this.to(settings, 'DEVICE_NAME').join(' | ')
    logInfo(`In getDeviceName() ===${place}`, LogCategory.CALCULATION)
    // The copper tester calls this through `super` and cuts the text at the first zero character,
    // so any padding that `toText` leaves is removed there, not here.
    return this.read(settings, 'DEVICE_NAME', toText)
  }

  updateDeviceName(name: string): Promise<unknown> {
    return bleManagerLib.writeDeviceName(...this.to(settings, 'DEVICE_NAME'), name)
  }

  getDeviceSerialNumber(): Reading<string> {
    return this.read(settings, 'SERIAL_NUMBER', toText)
  }

  getDeviceNRFVer(): Reading<string> {
    return this.read(settings, 'NRF_VER', decodeVersion)
  }

  getDeviceHardwareVer(): Reading<string> {
    return this.read(settings, 'HARDWARE_VER', decodeVersion)
  }

  getDeviceSTMVer(): Reading<string> {
    return this.read(settings, 'STM_VER', decodeVersion)
  }

  getTIA_Gain_Rf(): Reading<number> {
    return this.read(settings, 'TIAGAIN_RF', firstUint32)
  }

  getREF_Voltage(): Reading<number> {
    return this.read(settings, 'REF_VOLTAGE', firstFloat32)
  }

  getADC_Resolution(): Reading<number> {
    return this.read(settings, 'ADC_RESOLUTION', firstByte)
  }

  /**
   * The copper tester replaces this and other operations by assigning to its prototype. They must
   * therefore stay ordinary methods: an arrow function in a field would be set on each instance
   * and hide the replacement.
   */
  getDARK_VOLT(): Reading<number> {
    return this.read(settings, 'DARK_VOLT', firstUint16)
  }

  getDARK_VOLT_2(): Reading<number> {
    return this.read(settings, 'DARK_VOLT_2', firstUint16)
  }

  /**
   * The odd spelling is also used in the copper tester's list of missing operations, which is
   * checked against the names of this class. A rename has to be made in both places.
   */
  getResponisvity_SM_LongWL(): Reading<number> {
    return this.read(settings, 'RESPONISVITY_SM_LONG_WL', firstFloat32)
  }

  getResponisvity_SM_ShortWL(): Reading<number> {
    return this.read(settings, 'RESPONISVITY_SM_SHORT_WL', firstFloat32)
  }

  getResponisvity_MM_LongWL(): Reading<number> {
    return this.read(settings, 'RESPONISVITY_MM_LONG_WL', firstFloat32)
  }

  getResponisvity_MM_ShortWL(): Reading<number> {
    return this.read(settings, 'RESPONISVITY_MM_SHORT_WL', firstFloat32)
  }

  getMPODeviceRole(): Reading<DeviceRole> {
    return this.read(settings, 'MPO_DEVICE_ROLE', decodeRole)
  }

  /** Any role but main is written as remote. The tester takes it with its next start. */
  setMPODeviceRole(role: DeviceRole): Promise<unknown> {
    return bleManagerLib.writeByte(...this.to(settings, 'MPO_DEVICE_ROLE'), encodeRole(role))
  }

  getDeviceType(): Reading<number> {
    // Only the type is kept of the decoded frame. A copper tester's `getCalibration` reads the
    // same characteristic as pair resistances, so the meaning of the bytes depends on the manager
    // in use.
    return this.read(connectivity, 'FIBER_DEVICE_TYPE', bytes => deviceTypeFrame.decode(bytes).type)
  }

  /** Seconds since the epoch in four bytes, the lowest first. */
  writeTimeStamp_Sync(time: number[]): Promise<unknown> {
    // The caller splits the number; nothing is converted here. For example 1700000000 is
    // 0x6553F100 and has to arrive as [0, 241, 83, 101].
    return bleManagerLib.writeTimeStamp_Sync(...this.to(settings, 'TIMESTAMP_SYNC'), time)
  }

  /** 1 restarts the tester, 2 switches it off. */
  writePowerState(state: number): Promise<unknown> {
    return bleManagerLib.writeByte(...this.to(connectivity, 'POWER_OFF_RESTART'), state)
  }

  // Calibration.

  getPowerMeterCalibration_850(): Reading<CalibrationRecord> {
    return this.read(settings, 'POWERMETER_CALIBRATIONDARA_850', readCalibration)
  }

  getPowerMeterCalibration_1300(): Reading<CalibrationRecord> {
    return this.read(settings, 'POWERMETER_CALIBRATIONDARA_1300', readCalibration)
  }

  getPowerMeterCalibration_1310(): Reading<CalibrationRecord> {
    return this.read(settings, 'POWERMETER_CALIBRATIONDARA_1310', readCalibration)
  }

  getPowerMeterCalibration_1550(): Reading<CalibrationRecord> {
    return this.read(settings, 'POWERMETER_CALIBRATIONDARA_1550', readCalibration)
  }

  /** A copper tester answers with its own calibration as hexadecimal text. */
  getCalibration(): Reading<CalibrationRecord | string> {
    // `string` is in the result type for the copper tester's override, since an override must
    // return something that fits the type declared here. This version yields a record.
    return this.read(instruments, 'CALIBRATION', readCalibration)
  }

  writeCalibration(record: CalibrationRecord): Promise<unknown> {
    return bleManagerLib.writeCal(...this.to(instruments, 'CALIBRATION'), record)
  }

  writeMPOCalibration(record: MpoChannelCalibration): Promise<unknown> {
    // Goes to the same characteristic as `writeCalibration` but with the record of a single
    // channel, so the choice between the two must follow the kind of tester.
    return bleManagerLib.writeMPOCal(...this.to(instruments, 'CALIBRATION'), record)
  }

  /** `channel` counts from 1 to 32. */
  async getMPOPowerMeterCalibration(channel: number): Reading<MpoCalibration> {
    // The characteristic is computed from the channel and is no key of the settings table, so the
    // read bypasses `this.read` and puts its address together itself. As the method is async, an
    // error thrown while computing the id reaches the caller as a rejected promise.
    const id = mpoCalibrationCharacteristic(channel)
    return decodeMpo(id)(await bleManagerLib.read(this.peripheralId, settings.SERVICE_UUID, id))
  }

  getCopperDeviceCalibration(): Reading<CalibrationMonth> {
    // The same characteristic as in `getPowerMeterCalibration_850`, decoded as a calibration
    // month. The copper manager answers null to that other read, but keeps this one.
    return this.read(
      settings,
      'POWERMETER_CALIBRATIONDARA_850',
      logged('Read copper device calibration date', calibrationMonthFrame.decode),
    )
  }

  writeDARK_VOLT(count: number): Promise<unknown> {
    return bleManagerLib.writeDarkVol(...this.to(settings, 'DARK_VOLT'), count)
  }

  startDarkVoltageNotification(): Promise<unknown> {
    return this.startNotification(settings, 'DARK_VOLT')
  }

  stopDarkVoltageNotification(): Promise<unknown> {
    return this.stopNotification(settings, 'DARK_VOLT')
  }

  startDarkVoltageNotification_2(): Promise<unknown> {
    return this.startNotification(settings, 'DARK_VOLT_2')
  }

  stopDarkVoltageNotification_2(): Promise<unknown> {
    return this.stopNotification(settings, 'DARK_VOLT_2')
  }

  // Tests and set references.

  writeSetReferneceLoopBack(): Promise<unknown> {
    // The six commands from here to `writeTRCTestDual` go to one characteristic and differ only in
    // their bytes. The promise covers the write, not the test: results have characteristics of
    // their own, with subscriptions further down.
    return this.command(SERVICES_VALUES.SET_REFERNCE_LOOPBACK)
  }

  writeSetReferneceDual(): Promise<unknown> {
    return this.command(SERVICES_VALUES.SET_REFERNCE_DUAL)
  }

  writeAutoTestLoopBack(): Promise<unknown> {
    return this.command(SERVICES_VALUES.AUTO_TEST_LOOPBACK)
  }

  writeAutoTestDual(): Promise<unknown> {
    return this.command(SERVICES_VALUES.AUTO_TEST_DUAL)
  }

  writeTRCLoopBack(): Promise<unknown> {
    return this.command(SERVICES_VALUES.TRC_TEST_LOOPBACK)
  }

  writeTRCTestDual(): Promise<unknown> {
    return this.command(SERVICES_VALUES.TRC_TEST_DUAL)
  }

  /** Shows a verdict on the tester: 1 pass, 2 fail, 3 "Pass*", 4 "Fail*", 0 none; 9 ends the test. */
  writeTestState(state: number | number[]): Promise<unknown> {
    // A single number and a list are both passed on as they are. On a copper tester the operation
    // answers null and sends nothing.
    return bleManagerLib.write6601(...this.to(TEST_STATE, 'AFTER_TEST_STATUS'), state)
  }

  startTestStartStatusNotification(): Promise<unknown> {
    // Subscribes to the very characteristic that `command` writes to. Start it before sending a
    // command, because a notification is not delivered to a client that has not subscribed yet.
    return this.startNotification(tests, 'SET_REFERNCE')
  }

  stopTestStartStatusNotification(): Promise<unknown> {
    return this.stopNotification(tests, 'SET_REFERNCE')
  }

  startSetReferenceStatusNotification(): Promise<unknown> {
    return this.startNotification(tests, 'SET_REFERNCE_STATUS')
  }

  stopSetReferenceStatusNotification(): Promise<unknown> {
    return this.stopNotification(tests, 'SET_REFERNCE_STATUS')
  }

  startAutoTestLoopbackNotification(): Promise<unknown> {
    return this.startNotification(tests, 'SET_LOOP_BACKDATA')
  }

  stopAutoTestLoopbackNotification(): Promise<unknown> {
    return this.stopNotification(tests, 'SET_LOOP_BACKDATA')
  }

  startAutoTestDualEndNotification(): Promise<unknown> {
    return this.startNotification(tests, 'SET_REF_DATA')
  }

  stopAutoTestDualEndNotification(): Promise<unknown> {
    return this.stopNotification(tests, 'SET_REF_DATA')
  }

  getLoop_back(): Reading<LoopbackData> {
    // Reads once what `startAutoTestLoopbackNotification` subscribes to; `get_SetRef_6634` and the
    // dual-end subscription share a characteristic in the same way.
    return this.read(tests, 'SET_LOOP_BACKDATA', getLoopbackData)
  }

  get_SetRef_6634(): Reading<DualEndedData> {
    // For results that carry a temperature, the decoder looks at `CurrentDeviceInfo.STMVersion`,
    // which must by then be that of the connected tester. With "4.0.14" the identities are read;
    // with no version the comparison is made with an empty text, and they are not.
    return this.read(tests, 'SET_REF_DATA', readDualEndedData)
  }

  /** The set reference that the tester keeps. */
  get_SetRef_6611(): Reading<DualEndedData> {
    return this.read(tests, 'READ_SET_REF_DATA', readDualEndedData)
  }

  getError_Code(): Reading<DeviceError> {
    return this.read(TEST, 'TEST_ERROR_CODE', deviceErrorFrame.decode)
  }

  // Light source and power meter.

  getLightSource_WaveLength(): Reading<LightSourceState | MpoLightSourceState | 0> {
    // This decoder yields the state of a light source; the wider type leaves room for overrides,
    // such as the copper tester's constant 0.
    return this.read(instruments, 'LIGHT_SOURCE', lightSourceFrame.decode)
  }

  /** Wavelength, 1 and duty cycle; for an MPO tester wavelength, 1 and channel. */
  writeLightSource(command: number[]): Promise<unknown> {
    return bleManagerLib.writeLightSource_PowerMeter(
      ...this.to(instruments, 'LIGHT_SOURCE'),
      command,
    )
  }

  writeStopLightSource(): Promise<unknown> {
    // The table's bytes are copied, so that nobody further on can change the shared constant.
    // Sending through `writeLightSource` means that an override of that method applies to stopping
    // too.
    return this.writeLightSource([...SERVICES_VALUES.STOP_LIGHT_SOURCE_POWER_METER])
  }

  getPowerMeter(): Reading<PowerMeterStatus | MpoPowerMeterStatus | 0> {
    // Tells the state of the meter; the measured value comes from `POWER_METER_READ`. A copper
    // tester uses this pair of characteristics for its tone generator: it is set through the first
    // and read through the second.
    return this.read(instruments, 'POWER_METER', powerMeterStatusFrame.decode)
  }

  /** 1 and 1; for an MPO tester channel and 1. */
  writePowerMeter(command: number[]): Promise<unknown> {
    return bleManagerLib.writeLightSource_PowerMeter(
      ...this.to(instruments, 'POWER_METER'),
      command,
    )
  }

  writeStopPowerMeter(): Promise<unknown> {
    return this.writePowerMeter([...SERVICES_VALUES.STOP_LIGHT_SOURCE_POWER_METER])
  }

  getPowerMeter_WaveLength(): Reading<PowerMeterReading | MpoPowerMeterReading> {
    return this.read(
      instruments,
      'POWER_METER_READ',
      logged(powerMeterText, powerMeterReadingFrame.decode),
    )
  }

  startPowerMeterNotification(): Promise<unknown> {
    return this.startNotification(instruments, 'POWER_METER_READ')
  }

  stopPowerMeterNotification(): Promise<unknown> {
    return this.stopNotification(instruments, 'POWER_METER_READ')
  }

  getSimplexLightSource(): Reading<SimplexLightSourceState> {
    return this.read(instruments, 'SIMPLEX_LIGHT_SOURCE', simplexLightSourceFrame.decode)
  }

  /** 1 and duty cycle start it, 0 and 0 stop it. */
  writeSimplexLightSource(command: number[]): Promise<unknown> {
    return bleManagerLib.writeLightSource_PowerMeter(
      ...this.to(instruments, 'SIMPLEX_LIGHT_SOURCE'),
      command,
    )
  }

  getSimplexPowerMeter(): Reading<SimplexPowerMeterState> {
    return this.read(
      instruments,
      'SIMPLEX_POWER_METER',
      logged('Read Simplex Power Meter Actual Device Data', simplexPowerMeterFrame.decode),
    )
  }

  /** 1 and 3 start it, 0 and 0 stop it. */
  writeSimplexPowerMeter(command: number[]): Promise<unknown> {
    return bleManagerLib.writeLightSource_PowerMeter(
      ...this.to(instruments, 'SIMPLEX_POWER_METER'),
      command,
    )
  }

  getNotify_Simplex_PowerMeter(): Reading<SimplexReading> {
    // Despite its name this is one read and starts no subscription. `readSimplex` adds the time,
    // so reading the same measurement twice gives two different time stamps.
    return this.read(instruments, 'SIMPLEX_POWER_METER_READ', logged(powerMeterText, readSimplex))
  }

  startSimplexPowerMeterNotification(): Promise<unknown> {
    return this.startNotification(instruments, 'SIMPLEX_POWER_METER_READ')
  }

  stopSimplexPowerMeterNotification(): Promise<unknown> {
    return this.stopNotification(instruments, 'SIMPLEX_POWER_METER_READ')
  }

  // Fault locator and wiremap.

  /** 1 on, 0 off; an MPO tester tells its channels too. */
  getVFL(): Reading<number | MpoVflState> {
    return this.read(settings, 'VFL', firstByte)
  }

  writeVFL(state: number): Promise<unknown> {
    return bleManagerLib.writeByte(...this.to(settings, 'VFL'), state)
  }

  startMPOVFLActiveChannelNotification(): Promise<unknown> {
    return this.startNotification(settings, 'VFL_ACTIVE_CHANNEL')
  }

  stopMPOVFLActiveChannelNotification(): Promise<unknown> {
    return this.stopNotification(settings, 'VFL_ACTIVE_CHANNEL')
  }

  /** A `WiremapMode` starts measuring, 0 stops it; an MPO tester takes a whole frame. */
  writeWireMapCommand(command: number | number[]): Promise<unknown> {
    return bleManagerLib.writeByte(...this.to(connectivity, 'WIREMAP_COMMAND'), command)
  }

  getWireMapStatus(): Reading<FiberWiremapStatus | CopperWiremap> {
    // The copper tester inherits this read unchanged, so `readWiremapAnswer` has to cope with the
    // answers of both kinds, and callers must tell the two result types apart.
    return this.read(connectivity, 'WIREMAP_STATUS', readWiremapAnswer)
  }

  startWireMapStatusNotification(): Promise<unknown> {
    return this.startNotification(connectivity, 'WIREMAP_STATUS')
  }

  stopWireMapStatusNotification(): Promise<unknown> {
    return this.stopNotification(connectivity, 'WIREMAP_STATUS')
  }

  // Battery.

  /** Makes the tester measure its battery. */
  writeBatteryCommand(): Promise<unknown> {
    const { BATTERY_COMMAND_WRITE } = SERVICES_VALUES
    // Write this before reading the values below if they are to come from a new measurement.
    return bleManagerLib.write(
      ...this.to(battery, 'BATTERY_COMMAND_TO_READ'),
      BATTERY_COMMAND_WRITE,
    )
  }

  getBatteryVoltage(): Reading<number> {
    return this.read(battery, 'BATTERY_VOLTAGE', firstUint16)
  }

  getBatteryCurrent(): Reading<number> {
    return this.read(battery, 'BATTERY_CURRENT', firstUint16)
  }

  getBatteryTimeToEmpty(): Reading<number> {
    return this.read(battery, 'BATTERY_TIME_TO_EMPTY', firstUint16)
  }

  getBatteryTimeToFULL(): Reading<number> {
    return this.read(battery, 'BATTERY_TIME_TO_FULL', firstUint16)
  }

  getBatteryInputVoltage(): Reading<number> {
    return this.read(battery, 'BATTERY_INPUT_VOLTAGE', firstUint16)
  }

  async getBatteryPercentage(): Reading<number> {
    const level = await this.read(battery, 'BATTERY_RRMAINIG_CAPACITY_mAh', firstUint16)
    // Only a missing answer skips the conversion; a level of 0 is a real reading and is converted.
    // The call through `this` reaches the copper tester's override, which turns battery bars into
    // a percentage.
    return level === undefined ? level : this.normalizeBatteryPercentage(level)
  }

  startBatteryRemainingNotification(): Promise<unknown> {
    // Delivers the level as the tester sends it. The conversion in `getBatteryPercentage` is not
    // part of this path.
    return this.startNotification(battery, 'BATTERY_RRMAINIG_CAPACITY_mAh')
  }

  stopBatteryRemainingNotification(): Promise<unknown> {
    return this.stopNotification(battery, 'BATTERY_RRMAINIG_CAPACITY_mAh')
  }

  // Firmware update of the measurement processor.

  writeFirmware_Indication(announced: FirmwareIndication): Promise<unknown> {
    // An update uses four characteristics: indication and chunk are written, request and
    // acknowledgement are subscribed to. Start both subscriptions before announcing, or an early
    // answer of the tester can be missed.
    return bleManagerLib.writeFWIndication(
      ...this.to(connectivity, 'FIRMWARE_UPGRADE_INDICATION'),
      announced,
    )
  }

  writeFirmware_Chunk(chunk: FirmwareChunk): Promise<unknown> {
    // Sends a single chunk. Cutting the image, keeping the order and repeating a chunk are left to
    // the caller.
    return bleManagerLib.writeFWChunk(...this.to(connectivity, 'FIRMWARE_UPGRADE_CHUNK'), chunk)
  }

  startFirmwareRequestNotification(): Promise<unknown> {
    return this.startNotification(connectivity, 'FIRMWARE_UPGRADE_REQUEST')
  }

  stopFirmwareRequestNotification(): Promise<unknown> {
    return this.stopNotification(connectivity, 'FIRMWARE_UPGRADE_REQUEST')
  }

  startFirmwareAckNotification(): Promise<unknown> {
    return this.startNotification(connectivity, 'FIRMWARE_UPGRADE_ACK')
  }

  stopFirmwareAckNotification(): Promise<unknown> {
    return this.stopNotification(connectivity, 'FIRMWARE_UPGRADE_ACK')
  }

  private command(bytes: readonly number[]): Promise<unknown> {
    // The copy turns the read-only bytes of the shared table into an array of the call's own,
    // which the library may hold or change without altering later commands.
    return bleManagerLib.write6601(...this.to(tests, 'SET_REFERNCE'), [...bytes])
  }
}
