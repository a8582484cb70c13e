import { CopperDeviceType } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../core/current'
import { isVersionAtLeast } from '../core/numbers'
import type { FirmwareVersions } from '../firmware/FirmwareUpdateModelComponent'
import {
  AvailableUpdateFirmwareInfo,
  extractVersion,
  FirmwareFiles,
  getSTMFileName,
  setAvailableUpdateFirmwareInfo,
} from '../firmware/firmwareFiles'

/** A missing part or version counts 0. */
const isSameVersion = (first = '', second = ''): boolean =>
  isVersionAtLeast(first, second) && isVersionAtLeast(second, first)

/** Compares the connected tester with the images that the app carries for it; none when it has them. */
export function findFirmwareUpdate(): FirmwareVersions | undefined {
  const { CopperTesterON, NRFVersion, STMVersion } = CurrentDeviceInfo
  const stm = extractVersion(getSTMFileName()) ?? undefined
  const nrf = extractVersion(FirmwareFiles.Zip_NRF_FileName) ?? undefined
  setAvailableUpdateFirmwareInfo({
    ...AvailableUpdateFirmwareInfo,
    STMVersion: stm,
    ...(!CopperTesterON && { NRFVersion: nrf }),
  })
  // Simulated testers have no firmware to replace.
  if (CurrentSettingsInfo.demoMode) return undefined
  const versions = CopperTesterON
    ? { current: { stm: STMVersion }, latest: { stm } }
    : { current: { nrf: NRFVersion, stm: STMVersion }, latest: { nrf, stm } }
  const isCurrent =
    isSameVersion(stm, STMVersion) && (CopperTesterON || isSameVersion(nrf, NRFVersion))
  return isCurrent ? undefined : versions
}

/** Testers of this variant may stay connected only for a firmware update. */
export const isUpdateOnlyTester = (): boolean =>
  CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_LITE &&
  !CurrentSettingsInfo.demoMode
