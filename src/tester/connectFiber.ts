import { DeviceRole, DeviceType, FiberDeviceType, ProfileType } from '../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  setCalibrationDetailInfo,
  setCurrentDeviceInfo,
} from '../core/current'
import { logError, logInfo, toJson } from '../core/log'
import { getLittleEndianEpochTimestamp, isVersionAtLeast } from '../core/numbers'
import { isFiberWiremap, type SetRefrenceModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { bleFormula } from '../measurement/formulas'
import {
  formulaCalFar,
  getOwnReference,
  getReferenceSetup,
  setOwnReference,
} from '../measurement/setReference'
import type { CalibrationRecord } from '../packets/calibration'
import { forgetAnswers, noteClockSet } from '../testRun/whoseAnswer'
import { startBatteryNotification } from './batteryWatch'
import { type ConnectAttempt, type ConnectSequence, learnServices, openLink } from './connectRun'
import { commonIdentity, logTester, readAll } from './testerIdentity'
import { startNotificationForTestStartStatus } from './testerStarts'
import { startNotificationWireMapStatus } from './wiremapWatch'

/** From this hardware on a tester has a second dark voltage. */
const SECOND_DARK_VOLTAGE = '4.4.0'
const TOO_SLOW = 'Fiber characteristic read timed out.'

/** Unreadable values count as none. */
function cleaned(record: CalibrationRecord | undefined): CalibrationRecord | 0 {
  if (!record) return 0
  const values = Object.entries(record).map(([name, value]) => [name, Number(value) || 0])
  return Object.fromEntries(values)
}

async function identify(attempt: ConnectAttempt): Promise<void> {
  forgetAnswers()
  startNotificationWireMapStatus()
  void startBatteryNotification()
  startNotificationForTestStartStatus()

  const tester = DeviceManagerProxy()
  const { features } = attempt
  const hardwareVersion = await attempt.step(
    tester.getDeviceHardwareVer(),
    'Fiber Hardware Version read timed out.',
  )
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
      ...(features.calibration && {
        calibration850: tester.getPowerMeterCalibration_850(),
        calibration1300: tester.getPowerMeterCalibration_1300(),
        calibration1310: tester.getPowerMeterCalibration_1310(),
        calibration1550: tester.getPowerMeterCalibration_1550(),
      }),
      ...(features.LightSource_PowerMeter && {
        singleModeLong: tester.getResponisvity_SM_LongWL(),
        singleModeShort: tester.getResponisvity_SM_ShortWL(),
        multimodeLong: tester.getResponisvity_MM_LongWL(),
        multimodeShort: tester.getResponisvity_MM_ShortWL(),
      }),
      ...(isVersionAtLeast(hardwareVersion ?? '', SECOND_DARK_VOLTAGE) && {
        darkCount2: tester.getDARK_VOLT_2(),
      }),
    }),
    TOO_SLOW,
  )
  const type = features.type
    ? await attempt.step(tester.getDeviceType(), 'Fiber Device Type read timed out.')
    : undefined

  const { referenceVoltage = 0, darkCount = 0, darkCount2 = 0 } = read
  const calibrations = {
    850: cleaned(read.calibration850),
    1300: cleaned(read.calibration1300),
    1310: cleaned(read.calibration1310),
    1550: cleaned(read.calibration1550),
  }
  setCalibrationDetailInfo({
    ...CalibrationDetailInfo,
    DarkVolADCCount: darkCount,
    DarkVolADCCount_2: darkCount2,
    Calibration_850: calibrations[850],
    Calibration_1300: calibrations[1300],
    Calibration_1310: calibrations[1310],
    Calibration_1550: calibrations[1550],
  })
  const responsivities: Partial<Record<number, [long?: number, short?: number]>> = {
    [FiberDeviceType.MM]: [read.multimodeLong, read.multimodeShort],
    [FiberDeviceType.AT]: [read.multimodeLong, read.multimodeShort],
    [FiberDeviceType.SM]: [read.singleModeLong, read.singleModeShort],
  }
  const [long = 0, short = 0] = responsivities[type ?? -1] ?? []
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    ...commonIdentity(attempt.peripheral, read),
    Model: 'Fiber Tester',
    DeviceType: DeviceType.FID,
    FiberDeviceType: (type ?? undefined) as FiberDeviceType | undefined,
    MPOTesterON: type === FiberDeviceType.MPO,
    NRFVersion: read.radioVersion,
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
    CalibrationDate: Math.max(
      ...Object.values(calibrations).map(row => (row ? row.Calibration_Timestamp : 0)),
    ),
  })
}

/** The reference that the tester keeps takes the place of the app's. */
async function takeStoredReference(attempt: ConnectAttempt): Promise<void> {
  const tester = DeviceManagerProxy()
  if (!attempt.features.storedReference || !tester.get_SetRef_6611) return
  try {
    const data = await attempt.step(tester.get_SetRef_6611(), 'Fiber Set Reference read timed out.')
    // Real counts are whole numbers: a tester that never took a reference has none.
    if (!data || Math.max(data.adc_Count_LongWL, data.adc_Count_ShortWL) < 1) return
    const { delay, dualNearMes, dualFarMes, timeStamp } = await formulaCalFar(data)
    // That of a loop has nothing from a far end.
    const isLink = Math.max(data.adc_CountF_LongWL, data.adc_CountF_ShortWL) >= 1
    const reference: Partial<SetRefrenceModel> = {
      Delay: delay,
      NearMeasurement: dualNearMes,
      ...(isLink && { FarMeasurement: dualFarMes }),
      TimeStamp: timeStamp,
    }
    const before = getOwnReference()
    const known = Number(timeStamp) > 0 && before?.TimeStamp === timeStamp ? before : undefined
    setOwnReference({
      ...reference,
      ReferenceSetup: getReferenceSetup(known ?? reference),
      JumperMethod: known?.JumperMethod,
    })
  } catch (error) {
    logInfo(`Read Set Reference 6611 skipped: ${toJson(error)}`)
  }
}

async function readWireMapFrom8822(): Promise<void> {
  try {
    const status: unknown = await DeviceManagerProxy().getWireMapStatus()
    if (!isFiberWiremap(status)) return
    const payload = { deviceRole: DeviceRole.Unknown, ...status }
    store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload })
  } catch (error) {
    logError(`readWireMapFrom8822 error. ${toJson(error)}`)
  }
}

/** Brings tester and app to the same time, reference and packet size. */
async function synchronise(attempt: ConnectAttempt): Promise<void> {
  const tester = DeviceManagerProxy()
  if (attempt.features.clock) {
    const time = Date.now()
    await attempt.step(
      tester.writeTimeStamp_Sync(getLittleEndianEpochTimestamp()),
      'Fiber Timestamp sync timed out.',
    )
    noteClockSet(time)
  }
  await takeStoredReference(attempt)
  await attempt.step(tester.requestMTU(), 'Fiber MTU request timed out.')
  if (!CurrentDeviceInfo.MPOTesterON) void readWireMapFrom8822()
  logTester([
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
  ])
}

const jobTypes: Partial<Record<number, ProfileType>> = {
  [FiberDeviceType.SM]: ProfileType.SMF,
  [FiberDeviceType.AT]: ProfileType.ATF,
}

const firstStages = [
  openLink('Fiber Device Connect timed out.'),
  learnServices('Fiber Retrieve Device Services timed out.'),
  { failure: 'Connection error from promise', run: identify },
]

/** Multimode, single-mode and automotive testers. */
export const fiberSequence: ConnectSequence = {
  family: { CopperTesterON: false, MPOTesterON: false },
  stages: [...firstStages, { failure: 'Connection error from promise', run: synchronise }],
  jobType: () => jobTypes[CurrentDeviceInfo.FiberDeviceType ?? -1] ?? ProfileType.MMF,
}

/** For a tester that the user did not ask for: its clock and both references stay as they are. */
export const fiberReconnectSequence: ConnectSequence = {
  ...fiberSequence,
  stages: [...firstStages, { failure: '', run: async () => void readWireMapFrom8822() }],
}
