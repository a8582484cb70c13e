import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  setCalibrationDetailInfo,
  setCurrentDeviceInfo,
} from '../../../core/current'
import { pause } from '../../../core/pause'
import type { CalibrationModel, CalibrationRows } from '../../../core/records'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import {
  type MpoCalibration,
  type MpoChannelCalibration,
  mpoChannelCalibrationFrame,
} from '../../../packets/calibration'
import { newestCalibration } from '../../../tester/fiberStages'
import { calibratedTester } from '../../../tester/mpoRecord'

const READ_PAUSE_MS = 100
/** A tester that is still writing answers with what it had before. */
const SECOND_LOOK_MS = 500

/** By the wavelength's index in the record. */
const rowNames = ['calibration1310', 'calibration1550'] as const

function withRow(rows: CalibrationRows | undefined, channel: number, row: CalibrationModel) {
  const next = Array.isArray(rows) ? [...rows] : []
  while (next.length < channel) next.push({ Offset_Error: 0 })
  next[channel - 1] = row
  return next
}

/** From now on all levels and the data sheet go by it, and no reference that was taken before. */
function keepCalibration(channel: number, read: MpoCalibration): void {
  const { CALIBRATION_1310, CALIBRATION_1550 } = CurrentDeviceInfo
  const rows = {
    1310: withRow(CALIBRATION_1310, channel, read.calibration1310),
    1550: withRow(CALIBRATION_1550, channel, read.calibration1550),
  }
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    CALIBRATION_1310: rows[1310],
    CALIBRATION_1550: rows[1550],
    CalibrationDate: newestCalibration({ 850: 0, 1300: 0, ...rows }),
  })
  setCalibrationDetailInfo({
    ...CalibrationDetailInfo,
    Calibration_1310: rows[1310],
    Calibration_1550: rows[1550],
  })
  store.dispatch({ type: 'SET_DEVICEID', payload: calibratedTester() })
}

/** The tester rounds what it is given as the frame does. */
function holds(read: MpoCalibration, sent: MpoChannelCalibration): boolean {
  const {
    channel: _,
    Calibration_WaveLength: index,
    ...expected
  } = mpoChannelCalibrationFrame.decode(mpoChannelCalibrationFrame.encode(sent))
  const row = read[rowNames[index]!]
  return (Object.keys(expected) as (keyof typeof expected)[]).every(
    field => row[field] === expected[field],
  )
}

/**
 * Gives a channel of the connected tester its constants. Some writes arrive although the phone gives
 * them up, and others never: what the tester holds then tells. Goes on when nobody waits for it.
 */
export async function writeChannel(record: MpoChannelCalibration): Promise<void> {
  const tester = DeviceManagerProxy()
  const { MacAddress } = CurrentDeviceInfo
  const { channel } = record
  const refusal = await tester.writeMPOCalibration(record).then(
    () => undefined,
    (error: unknown) => error ?? new Error(),
  )
  const isKept = async (): Promise<boolean> => {
    await pause(READ_PAUSE_MS)
    const read = await tester.getMPOPowerMeterCalibration!(channel)
    const isThere = CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MacAddress === MacAddress
    if (!read || !isThere) return false
    keepCalibration(channel, read)
    return holds(read, record)
  }
  if (await isKept().catch(() => false)) return
  await pause(SECOND_LOOK_MS)
  if (!(await isKept())) throw refusal ?? new Error()
}
