// What the settings say about the connected tester.
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../core/current'
import { isCopperDevice, isCopperJob } from '../../core/kinds'
import { formatEpochDateTime } from '../../core/times'
import { findFirmwareUpdate } from '../../tester/firmwareCheck'

const isCopper = (): boolean => isCopperDevice() || isCopperJob()

export const isFiberConnected = (): boolean => CurrentDeviceInfo.IsConnected && !isCopper()

/** They are calibrated in another way. */
export const isMpoConnected = (): boolean =>
  CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MPOTesterON && !CurrentSettingsInfo.demoMode

/** Copper testers have no radio firmware of their own. */
export function getFirmwareVersion(): string {
  const { NRFVersion, STMVersion } = CurrentDeviceInfo
  return [!isCopperDevice() && NRFVersion, STMVersion].filter(Boolean).join(' / ')
}

/** "07/03/2024 09:05:01" of a fiber tester, "03/2024" of a copper one; empty while it is unknown. */
export function getCalibrationDate(): string {
  const { IsConnected, CalibrationDate, CalibrationTime } = CurrentDeviceInfo
  if (!IsConnected) return ''
  if (!isCopper())
    return CalibrationDate === undefined ? '' : formatEpochDateTime(CalibrationDate, '-')
  const { year = Number.NaN, month = Number.NaN } = CalibrationTime ?? {}
  if (!Number.isFinite(year) || !Number.isFinite(month)) return ''
  return `${String(month).padStart(2, '0')}/${year > 99 ? year : 2000 + year}`
}

/** Whether the app carries other firmware for the tester, newer or older. */
export const hasOtherFirmware = (): boolean =>
  Boolean(CurrentDeviceInfo.Name) && findFirmwareUpdate() !== undefined
