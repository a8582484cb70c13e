import { executeWithTimeout } from '../ble/timeLimit'
import { CopperDeviceType } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../core/current'
import { logInfo, toJson } from '../core/log'
import { isVersionAtLeast } from '../core/numbers'
import {
  AvailableUpdateFirmwareInfo,
  extractVersion,
  FirmwareFiles,
  getSTMFileName,
  readFirmwareImage,
  setAvailableUpdateFirmwareInfo,
} from '../drivers/firmwareFiles'
import type { FirmwareVersions } from './FirmwareUpdateModelComponent'

/** The images lie beside the app; a browser may have to fetch them. */
const IMAGE_LIMIT_MS = 5000

/** A missing part or version counts 0. */
const isSameVersion = (first = '', second = ''): boolean =>
  isVersionAtLeast(first, second) && isVersionAtLeast(second, first)

export interface FirmwareUpdate {
  versions: FirmwareVersions
  /** Names of the images that the tester would receive. */
  images: string[]
}

const versionOf = (image: string): string | undefined => extractVersion(image) ?? undefined

/** Remembers which versions the app carries for the connected tester. */
export function noteAvailableFirmware(): void {
  setAvailableUpdateFirmwareInfo({
    ...AvailableUpdateFirmwareInfo,
    STMVersion: versionOf(getSTMFileName()),
    ...(!CurrentDeviceInfo.CopperTesterON && {
      NRFVersion: versionOf(FirmwareFiles.Zip_NRF_FileName),
    }),
  })
}

/** Compares the connected tester with the images that the app carries for it; none when it has them. */
export function findFirmwareUpdate(): FirmwareUpdate | undefined {
  const { CopperTesterON, NRFVersion, STMVersion } = CurrentDeviceInfo
  const processorImage = getSTMFileName()
  const radioImage = FirmwareFiles.Zip_NRF_FileName
  const stm = versionOf(processorImage)
  const nrf = versionOf(radioImage)
  // Simulated testers have no firmware to replace.
  if (CurrentSettingsInfo.demoMode) return undefined
  const images: string[] = []
  if (!isSameVersion(stm, STMVersion)) images.push(processorImage)
  if (!CopperTesterON && !isSameVersion(nrf, NRFVersion)) images.push(radioImage)
  if (images.length === 0) return undefined
  const versions = CopperTesterON
    ? { current: { stm: STMVersion }, latest: { stm } }
    : { current: { nrf: NRFVersion, stm: STMVersion }, latest: { nrf, stm } }
  return { versions, images }
}

/** False where the app only has placeholders for the images. */
export async function canInstall({ images }: FirmwareUpdate): Promise<boolean> {
  try {
    await executeWithTimeout(Promise.all(images.map(readFirmwareImage)), IMAGE_LIMIT_MS)
    return true
  } catch (error) {
    logInfo(`The firmware update is not offered. ${toJson(error)}`)
    return false
  }
}

/** Testers of this variant are let go again unless their firmware is to be renewed. */
export const isUpdateOnlyTester = (): boolean =>
  CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_LITE &&
  !CurrentSettingsInfo.demoMode
