// MPO testers are calibrated channel by channel. When the phone dies in the middle, the tester is half old
// and half new, and this phone alone can know.
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../core/current'
import { logError, toJson } from '../core/log'
import { platform } from '../platform/platform'
import { getCleanDeviceSerialNumber } from './mpoCalibration'
import { tellHalfCalibrated } from './testerContext'

interface Place {
  channelNumber: number
  wavelength: 1310 | 1550
}

interface UnwrittenRow extends Place {
  /** Seconds since the epoch: an older row in the tester is the one from before. */
  since: number
}

const KEY = '@mpoCalibration.unfinished'
type BySerialNumber = Readonly<Record<string, readonly UnwrittenRow[]>>

/** Answers what is left to write in the connected tester. */
async function change(
  update: (rows: readonly UnwrittenRow[]) => readonly UnwrittenRow[],
): Promise<readonly UnwrittenRow[]> {
  // What a simulated tester was given goes with the app.
  if (CurrentSettingsInfo.demoMode) return []
  const serialNumber = getCleanDeviceSerialNumber(CurrentDeviceInfo)
  try {
    const all: BySerialNumber = JSON.parse((await platform.keyValue.get(KEY)) ?? '{}')
    const { [serialNumber]: before = [], ...others } = all
    const rows = update(before)
    if (rows.length === 0 && before.length === 0) return rows
    const next = rows.length > 0 ? { ...others, [serialNumber]: rows } : others
    await platform.keyValue.set(KEY, JSON.stringify(next))
    return rows
  } catch (error) {
    // It is needed only if the phone dies, too.
    logError(`What is left to calibrate is not noted | ${toJson(error)}`)
    return []
  }
}

const without = (rows: readonly UnwrittenRow[], places: readonly Place[]) =>
  rows.filter(
    row =>
      !places.some(
        place => place.channelNumber === row.channelNumber && place.wavelength === row.wavelength,
      ),
  )

/** Before the first of these rows is written into the connected tester. */
export async function noteUnfinished(places: readonly Place[]): Promise<void> {
  const since = Math.floor(Date.now() / 1000)
  const rows = places.map(({ channelNumber, wavelength }) => ({ channelNumber, wavelength, since }))
  await change(before => [...without(before, places), ...rows])
}

/** The tester has taken all of them. */
export async function noteFinished(places: readonly Place[]): Promise<void> {
  await change(before => without(before, places))
}

const isOlder = ({ channelNumber, wavelength, since }: UnwrittenRow): boolean => {
  const rows = CurrentDeviceInfo[`CALIBRATION_${wavelength}`]
  const row = Array.isArray(rows) ? rows[channelNumber - 1] : undefined
  return Number(row?.Calibration_Timestamp ?? 0) < since
}

/** For a tester that has just told its calibration. Another phone may have finished it. */
export async function tellUnfinished(): Promise<void> {
  const left = await change(before => before.filter(isOlder))
  if (left.length > 0) tellHalfCalibrated(CurrentDeviceInfo.MacAddress)
}
