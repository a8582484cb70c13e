// What every tester for fibers goes through when it is connected, also one for many at once.
import { DeviceType, FiberDeviceType } from '../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  setCalibrationDetailInfo,
  setCurrentDeviceInfo,
} from '../core/current'
import { logInfo, toJson } from '../core/log'
import { getLittleEndianEpochTimestamp, isVersionAtLeast } from '../core/numbers'
import type {
  CalibrationRows,
  CalibrationWaveLengthModel,
  DeviceInfoModel,
  SetRefrenceModel,
} from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { bleFormula } from '../measurement/formulas'
import { formulaCalFar } from '../measurement/setReference'
import { noteClockSet } from '../testRun/whoseAnswer'
import type { ConnectAttempt, ConnectStage } from './connectRun'
import { commonIdentity, logTester, readAll } from './testerIdentity'

/**
 * Keyed by wavelength. The lists under the four keys are flattened together to find the newest
 * calibration.
 */
type Calibrations = Record<850 | 1300 | 1310 | 1550, CalibrationRows>

/** By which one family of these testers differs from the others. */
export interface FiberFamily {
  /**
   * Goes into the timeout texts and the model name, so a failed read shows which family it came
   * from.
   */
  name: 'Fiber' | 'MPO'
  /** Has the tester report by itself. */
  listen(): void
  /**
   * Called only after the bulk read, because it is handed the type and the radio version read by
   * then. Type is undefined for a tester without that feature.
   */
  readCalibrations(
    attempt: ConnectAttempt,
    tester: { type?: number | null; radioVersion?: string },
  ): Promise<Calibrations>
  /** The tester took it by itself. */
  keepReference(reference: Partial<SetRefrenceModel>): void
}

/** From some hardware on a tester has a second dark voltage. */
export const hasSecondDarkVoltage = (hardwareVersion = ''): boolean =>
  isVersionAtLeast(hardwareVersion, '4.4.0')

/** Seconds since the epoch, 0 for none. */
export const newestCalibration = (calibrations: Calibrations): number =>
  Math.max(
    0,
    ...Object.values(calibrations)
      .flat()
      .map(row => (row ? (row.Calibration_Timestamp ?? 0) : 0)),
  )

/**
 * Two records with one source: the calibration tables appear in both, while the raw dark counts
 * are only in the second and the voltages worked out from them only in the first.
 */
interface FiberIdentity {
  device: Partial<DeviceInfoModel>
  calibration: Partial<CalibrationWaveLengthModel>
}

/** All that the tester tells of itself. Where it is kept is the caller's business. */
export async function readIdentity(
  { name, listen, readCalibrations }: Omit<FiberFamily, 'keepReference'>,
  attempt: ConnectAttempt,
): Promise<FiberIdentity> {
  // Comes before the first question to the tester.
  listen()
  const tester = DeviceManagerProxy()
  const { features } = attempt
  // Read alone and first, since its answer decides whether the second dark voltage is asked for
  // below. With '4.4.0' or later it is; with no answer the version counts as ''.
  const hardwareVersion = await attempt.step(
    tester.getDeviceHardwareVer(),
    `${name} Hardware Version read timed out.`,
  )
  // Values whose feature or hardware is absent are not requested at all, so their keys stay
  // undefined in the result.
  const read = await attempt.step(
    readAll({
      gain: tester.getTIA_Gain_Rf(),
      referenceVoltage: tester.getREF_Voltage(),
      resolution: tester.getADC_Resolution(),
      darkCount: tester.getDARK_VOLT(),
      serialNumber: tester.getDeviceSerialNumber(),
      name: tester.getDeviceName(),
      radioVersion: tester.getDeviceNRFVer(),
      processorVersion: tester.getDeviceSTMVer(),
      ...(features.LightSource_PowerMeter && {
        singleModeLong: tester.getResponisvity_SM_LongWL(),
        singleModeShort: tester.getResponisvity_SM_ShortWL(),
        multimodeLong: tester.getResponisvity_MM_LongWL(),
        multimodeShort: tester.getResponisvity_MM_ShortWL(),
      }),
      ...(hasSecondDarkVoltage(hardwareVersion ?? '') && {
        darkCount2: tester.getDARK_VOLT_2(),
      }),
    }),
    `${name} characteristic read timed out.`,
  )
  // Undefined means that the tester has no type to tell. An empty answer from one that has the
  // feature is an error, and the throw below fails the whole identification before anything is
  // stored.
  const type = features.type
    ? await attempt.step(tester.getDeviceType(), `${name} Device Type read timed out.`)
    : undefined
  // Without it the app would measure wrongly, and offer no test.
  if (features.type && type == null) throw new Error('The answer to the type was cut')
  const { radioVersion } = read
  const calibrations = await readCalibrations(attempt, { type, radioVersion })

  // A value that was not read counts as 0. The voltages below are therefore worked out from a
  // number even when there is no second dark count.
  const { referenceVoltage = 0, darkCount = 0, darkCount2 = 0 } = read
  const calibration = {
    DarkVolADCCount: darkCount,
    DarkVolADCCount_2: darkCount2,
    Calibration_850: calibrations[850],
    Calibration_1300: calibrations[1300],
    Calibration_1310: calibrations[1310],
    Calibration_1550: calibrations[1550],
  }
  // Long wavelength first, short second. The destructuring below relies on this order, and
  // swapping the two would exchange Responsivity_W1 and Responsivity_W2.
  const multimode = [read.multimodeLong, read.multimodeShort]
  const singleMode = [read.singleModeLong, read.singleModeShort]
  const responsivities: Partial<Record<number, (number | undefined)[]>> = {
    [FiberDeviceType.MM]: multimode,
    [FiberDeviceType.AT]: multimode,
    [FiberDeviceType.SM]: singleMode,
    [FiberDeviceType.MPO]: singleMode,
  }
  // Picks the pair that suits the fiber of this type: an AT tester uses the multimode pair, an MPO
  // tester the single-mode one. A type without an entry, or no type at all, gives an empty list
  // and so 0 for both. So does a pair that was not read.
  const [long = 0, short = 0] = responsivities[type ?? -1] ?? []
  // The common identity is spread first, so the fields below win over it where both have a key.
  // Keys whose value was not read are still present, as undefined.
  const device: Partial<DeviceInfoModel> = {
    ...commonIdentity(attempt.peripheral, read),
    Model: `${name} Tester`,
    DeviceType: DeviceType.FID,
    FiberDeviceType: (type ?? undefined) as FiberDeviceType | undefined,
    MPOTesterON: type === FiberDeviceType.MPO,
    NRFVersion: radioVersion,
    HardwareVersion: hardwareVersion ?? undefined,
    STMVersion: read.processorVersion,
    LightSource_PowerMeter: features.LightSource_PowerMeter,
    VFL: features.VFL,
    Tia_Gain_RF: read.gain,
    Ref_Voltage: referenceVoltage,
    ADC_Resolution: read.resolution,
    Dark_Volt: bleFormula.darkVoltage(darkCount, referenceVoltage),
    Dark_Volt_2: bleFormula.darkVoltage_2(darkCount2, referenceVoltage),
    Responsivity_W1: long,
    Responsivity_W2: short,
    Responisvity_SM_LongWL: read.singleModeLong,
    Responisvity_SM_ShortWL: read.singleModeShort,
    Responisvity_MM_LongWL: read.multimodeLong,
    Responisvity_MM_ShortWL: read.multimodeShort,
    CALIBRATION_850: calibrations[850],
    CALIBRATION_1300: calibrations[1300],
    CALIBRATION_1310: calibrations[1310],
    CALIBRATION_1550: calibrations[1550],
    CalibrationDate: newestCalibration(calibrations),
  }
  return { device, calibration }
}

/**
 * Stores nothing until everything has been read, so a failure halfway leaves both records as they
 * were. The current records are spread only after the wait, which keeps changes made meanwhile. A
 * key that is undefined in the new identity also overwrites, so a responsivity of the tester
 * before does not linger.
 */
async function identify(family: FiberFamily, attempt: ConnectAttempt): Promise<void> {
  const { device, calibration } = await readIdentity(family, attempt)
  setCalibrationDetailInfo({ ...CalibrationDetailInfo, ...calibration })
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, ...device })
}

/**
 * A stored reference is a bonus: whatever fails inside the try, a timeout or the calculation
 * included, is logged and the connect goes on without one.
 */
async function readStoredReference(
  { name, keepReference }: FiberFamily,
  attempt: ConnectAttempt,
): Promise<void> {
  const tester = DeviceManagerProxy()
  // Both are needed: the tester must have the feature, and the driver at hand must offer the call.
  if (!attempt.features.storedReference || !tester.get_SetRef_6611) return
  try {
    const timeout = `${name} Set Reference read timed out.`
    const data = await attempt.step(tester.get_SetRef_6611(), timeout)
    // Real counts are whole numbers: a tester that never took a reference has none.
    if (!data || Math.max(data.adc_Count_LongWL, data.adc_Count_ShortWL) < 1) return
    const { delay, dualNearMes, dualFarMes, timeStamp } = await formulaCalFar(data)
    // That of a loop has nothing from a far end.
    const isLink = Math.max(data.adc_CountF_LongWL, data.adc_CountF_ShortWL) >= 1
    // With far counts of 0 and 0 the FarMeasurement key is left out altogether, rather than passed
    // as undefined. With 0 and 1200 it is included, as one count suffices.
    keepReference({
      Delay: delay,
      NearMeasurement: dualNearMes,
      ...(isLink && { FarMeasurement: dualFarMes }),
      TimeStamp: timeStamp,
    })
  } catch (error) {
    logInfo(`Read ${name === 'MPO' ? 'MPO ' : ''}Set Reference 6611 skipped: ${toJson(error)}`)
  }
}

/**
 * Each name is checked against DeviceInfoModel when compiling, so a renamed field cannot silently
 * drop out of the log.
 */
export const loggedFields = [
  'SerialNumber',
  'NRFVersion',
  'HardwareVersion',
  'STMVersion',
  'Responsivity_W1',
  'Responsivity_W2',
  'Tia_Gain_RF',
  'Ref_Voltage',
  'ADC_Resolution',
  'Dark_Volt',
  'DeviceType',
  'CALIBRATION_850',
  'CALIBRATION_1300',
  'CALIBRATION_1310',
  'CALIBRATION_1550',
  'Responisvity_SM_LongWL',
  'Responisvity_SM_ShortWL',
  'Responisvity_MM_LongWL',
  'Responisvity_MM_ShortWL',
  'Dark_Volt_2',
] as const satisfies (keyof DeviceInfoModel)[]

/** Brings tester and app to the same time, reference and packet size. */
async function synchronise(family: FiberFamily, attempt: ConnectAttempt): Promise<void> {
  const { name } = family
  const tester = DeviceManagerProxy()
  // The time is taken before the write and noted only once the write has succeeded. A write that
  // fails or times out ends the stage, and no clock setting is noted.
  if (attempt.features.clock) {
    const time = Date.now()
    await attempt.step(
      tester.writeTimeStamp_Sync(getLittleEndianEpochTimestamp()),
      `${name} Timestamp sync timed out.`,
    )
    noteClockSet(time)
  }
  // Cannot fail the stage when the read goes wrong, unlike the clock before it and the packet size
  // after it.
  await readStoredReference(family, attempt)
  await attempt.step(tester.requestMTU(), `${name} MTU request timed out.`)
  logTester(loggedFields)
}

const failure = 'Connection error from promise'

/**
 * Building the stage asks the tester nothing; the work starts when run is called with an attempt.
 */
export const identifyStage = (family: FiberFamily): ConnectStage => ({
  failure,
  run: attempt => identify(family, attempt),
})

/**
 * Belongs after the identify stage, which stores most of the fields that are logged at its end.
 */
export const synchroniseStage = (family: FiberFamily): ConnectStage => ({
  failure,
  run: attempt => synchronise(family, attempt),
})
