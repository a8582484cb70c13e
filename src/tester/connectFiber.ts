import { DeviceRole, FiberDeviceType, ProfileType } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { logError, toJson } from '../core/log'
import { isFiberWiremap } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { getOwnReference, getReferenceSetup, setOwnReference } from '../measurement/setReference'
import type { CalibrationRecord } from '../packets/calibration'
import { forgetAnswers } from '../testRun/whoseAnswer'
import { startBatteryNotification } from './batteryWatch'
import { type ConnectSequence, learnServices, openLink } from './connectRun'
import { type FiberFamily, identifyStage, synchroniseStage } from './fiberStages'
import { readAll } from './testerIdentity'
import { startNotificationForTestStartStatus } from './testerStarts'
import { startNotificationWireMapStatus } from './wiremapWatch'

/** Unreadable values count as none. */
export function cleaned(record: CalibrationRecord | undefined): CalibrationRecord | 0 {
  if (!record) return 0
  const values = Object.entries(record).map(([name, value]) => [name, Number(value) || 0])
  return Object.fromEntries(values)
}

export const fiberFamily: FiberFamily = {
  name: 'Fiber',

  listen() {
    forgetAnswers()
    startNotificationWireMapStatus()
    void startBatteryNotification()
    startNotificationForTestStartStatus()
  },

  async readCalibrations(attempt) {
    if (!attempt.features.calibration) return { 850: 0, 1300: 0, 1310: 0, 1550: 0 }
    const tester = DeviceManagerProxy()
    const read = await attempt.step(
      readAll({
        850: tester.getPowerMeterCalibration_850(),
        1300: tester.getPowerMeterCalibration_1300(),
        1310: tester.getPowerMeterCalibration_1310(),
        1550: tester.getPowerMeterCalibration_1550(),
      }),
      'Fiber characteristic read timed out.',
    )
    return {
      850: cleaned(read[850]),
      1300: cleaned(read[1300]),
      1310: cleaned(read[1310]),
      1550: cleaned(read[1550]),
    }
  },

  /** It takes the place of the app's. */
  keepReference(reference) {
    const { TimeStamp } = reference
    const before = getOwnReference()
    const known = Number(TimeStamp) > 0 && before?.TimeStamp === TimeStamp ? before : undefined
    setOwnReference({
      ...reference,
      ReferenceSetup: getReferenceSetup(known ?? reference),
      JumperMethod: known?.JumperMethod,
    })
  },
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

const jobTypes: Partial<Record<number, ProfileType>> = {
  [FiberDeviceType.SM]: ProfileType.SMF,
  [FiberDeviceType.AT]: ProfileType.ATF,
}

const firstStages = [
  openLink('Fiber Device Connect timed out.'),
  learnServices('Fiber Retrieve Device Services timed out.'),
  identifyStage(fiberFamily),
]
const learnCable = {
  failure: '',
  run: async () => {
    if (!CurrentDeviceInfo.MPOTesterON) void readWireMapFrom8822()
  },
}

/** Multimode, single-mode and automotive testers. */
export const fiberSequence: ConnectSequence = {
  family: { CopperTesterON: false, MPOTesterON: false },
  stages: [...firstStages, synchroniseStage(fiberFamily), learnCable],
  jobType: () => jobTypes[CurrentDeviceInfo.FiberDeviceType ?? -1] ?? ProfileType.MMF,
}

/** For a tester that the user did not ask for: its clock and both references stay as they are. */
export const fiberReconnectSequence: ConnectSequence = {
  ...fiberSequence,
  stages: [...firstStages, learnCable],
}
