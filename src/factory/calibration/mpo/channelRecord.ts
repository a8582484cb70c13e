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
import type { MpoCalibration, MpoChannelCalibration } from '../../../packets/calibration'
import { newestCalibration } from '../../../tester/fiberStages'
import { calibratedTester } from '../../../tester/mpoCalibration'
import { isTaken, READ_PAUSE_MS } from '../keptRow'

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

/**
 * Gives a channel of the connected tester its constants; rejects when the tester has not taken them.
 * Goes on when nobody waits for it.
 */
export async function writeChannel(record: MpoChannelCalibration): Promise<void> {
  const tester = DeviceManagerProxy()
  const { MacAddress } = CurrentDeviceInfo
  const { channel, Calibration_WaveLength: index } = record
  const refusal = await tester.writeMPOCalibration(record).then(
    () => undefined,
    (error: unknown) => error ?? new Error(),
  )
  const readRow = async (): Promise<CalibrationModel | 0> => {
    await pause(READ_PAUSE_MS)
    const read = await tester.getMPOPowerMeterCalibration!(channel)
    const isThere = CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MacAddress === MacAddress
    if (!read || !isThere) return 0
    keepCalibration(channel, read)
    return read[rowNames[index]!]
  }
  if (!(await isTaken(record, readRow))) throw refusal ?? new Error()
}
