import { TimeoutError } from '../ble/timeLimit'
import { DeviceRole, FiberDeviceType, LogCategory, ProfileType } from '../core/constants'
import { SetRefDetailInfo, setSetRefDetailInfo } from '../core/current'
import { logError, logInfo, toJson } from '../core/log'
import { pause } from '../core/pause'
import type { CalibrationModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { strings } from '../i18n/strings'
import { getMPODeviceSetRefDataFromSources } from '../measurement/mpoReference'
import { startBatteryNotification } from './batteryWatch'
import { connection } from './connection'
import {
  type ConnectAttempt,
  type ConnectSequence,
  ConnectStopped,
  learnServices,
  openLink,
} from './connectRun'
import { type FiberFamily, identifyStage, synchroniseStage } from './fiberStages'
import { isUnsupportedMPONrfVersion } from './firmwareCheck'
import { calibratedTester } from './mpoCalibration'
import { learnRole } from './mpoRole'
import { readFibersOfJob } from './mpoStream'
import { tellUnfinished } from './unfinishedCalibration'
import { clearMPOWiremapStatus } from './wiremapWatch'

/** A tester that has just begun to listen does not take its command yet. */
const MPO_WIREMAP_START_DELAY_MS = 300

/** After so many reads in a row without an answer, two for each channel, no more is expected. */
const MOST_SILENCES = 6

const failure = 'Connection error from promise'

const noCalibration = (Calibration_WaveLength: number): CalibrationModel => ({
  Reference_Power: 0,
  Offset_Error: 0,
  Calibration_Timestamp: 0,
  ADC_Count: 0,
  Calibration_WaveLength,
})

/** All that the tester has: the next job may have more fibers than the current one. */
async function readMPOCalibrationData(attempt: ConnectAttempt) {
  const { channels } = attempt.features
  const rows = (waveLength: number) =>
    Array.from({ length: channels.at(-1) ?? 0 }, () => noCalibration(waveLength))
  const calibrations = { 1310: rows(1310), 1550: rows(1550) }

  let silences = 0
  const read = async (channel: number): Promise<boolean> => {
    try {
      const answer = await attempt.step(
        Promise.resolve(DeviceManagerProxy().getMPOPowerMeterCalibration?.(channel)),
        `MPO calibration channel ${channel} read timed out.`,
      )
      if (!answer) throw new Error('No calibration')
      calibrations[1310][channel - 1] = answer.calibration1310
      calibrations[1550][channel - 1] = answer.calibration1550
      silences = 0
      return true
    } catch (error) {
      if (attempt.hasGone) throw error
      silences = error instanceof TimeoutError ? silences + 1 : 0
      const text = `MPO calibration read failed for channel ${channel} ${toJson(error)}`
      logError(text, LogCategory.BLECOMMUNICATION)
      return false
    }
  }
  for (const [index, channel] of channels.entries()) {
    // The user cannot leave meanwhile, and 32 channels would take minutes.
    if (silences >= MOST_SILENCES) break
    const count = `(${index + 1}/${channels.length})`
    attempt.tell(index / channels.length, `${strings.bleText.SYNCINGDEVICEINFO} ${count}`)
    // Without its row a fiber would measure 1.5 dB too little or too much: it is worth asking twice.
    if (!(await read(channel))) await read(channel)
  }
  return calibrations
}

const family: FiberFamily = {
  name: 'MPO',

  listen: () => void startBatteryNotification(),

  async readCalibrations(attempt, { type, radioVersion }) {
    if (type !== FiberDeviceType.MPO) throw new Error('This is no MPO tester')
    if (isUnsupportedMPONrfVersion(radioVersion)) {
      const version = radioVersion!
      throw new ConnectStopped(`Unsupported nRF version (${version}) detected.`, () =>
        connection.set({ phase: 'unsupportedRadio', version }),
      )
    }
    return { 850: 0, 1300: 0, ...(await readMPOCalibrationData(attempt)) }
  },

  /** It is of one fiber: one that the app took, of all of them, says more. */
  keepReference(reference) {
    const { devicesInfo, autoConnectInfo } = store.getState()
    const { deviceId } = devicesInfo
    const kept = getMPODeviceSetRefDataFromSources(deviceId, autoConnectInfo.setReferenceValue)
    if (kept.length > 1 || !(Number(reference.TimeStamp) > 0)) return
    setSetRefDetailInfo({ ...SetRefDetailInfo, [deviceId]: [reference] })
  },
}

/** A remote tester only listens: the main one leads through the fibers. */
async function startStream(attempt: ConnectAttempt): Promise<void> {
  clearMPOWiremapStatus('MPO tester connected')
  await attempt.step(
    DeviceManagerProxy().startWireMapStatusNotification(),
    'MPO Wiremap notification timed out.',
  )
  if (store.getState().fiberDeviceWireMap.deviceRole === DeviceRole.Remote) {
    logInfo('Skip MPO wiremap start command for Remote device.')
    return
  }
  await attempt.whileLinked(pause(MPO_WIREMAP_START_DELAY_MS))
  await attempt.step(readFibersOfJob(), 'MPO Wiremap command timed out.')
  logInfo('Start Wiremap Notification for MPO Continuous Wiremap Data')
}

/** Testers for many fibers with one plug. */
export const mpoSequence: ConnectSequence = {
  family: { CopperTesterON: false, MPOTesterON: true },
  stages: [
    openLink('MPO Device Connect timed out.'),
    learnServices('MPO Retrieve Device Services timed out.'),
    identifyStage(family),
    {
      failure,
      run(attempt) {
        store.dispatch({ type: 'SET_DEVICEID', payload: calibratedTester() })
        attempt.tell(0, strings.bleText.FINALIZINGCONNECTION)
        return learnRole(attempt)
      },
    },
    synchroniseStage(family),
  ],
  jobType: () => ProfileType.MPOF,
  startOnJob: {
    failure,
    async run(attempt) {
      await startStream(attempt)
      await tellUnfinished()
    },
  },
}
