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
import { platform } from '../platform/platform'
import type { FirmwareVersions } from './FirmwareUpdateModelComponent'

/** The images lie beside the app; a browser may have to fetch them. */
const IMAGE_LIMIT_MS = 5000

/** A missing part or version counts 0. */
const isSameVersion = (first = '', second = ''): boolean =>
  isVersionAtLeast(first, second) && isVersionAtLeast(second, first)

export interface FirmwareUpdate {
  versions: FirmwareVersions
  /** Names of the images that the tester is to receive; none for a part that has its own already. */
  processor?: string
  radio?: string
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

/**
 * False for a link that was only found again: its tester has yet to tell what it is, and would not
 * survive the image of another kind.
 */
export const isTesterIdentified = (): boolean =>
  CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.SerialNumber !== undefined

/**
 * Compares the connected tester with the images that the app carries for it; none when it has them.
 * By force it is to receive them all the same.
 */
export function findFirmwareUpdate({ isForced = false } = {}): FirmwareUpdate | undefined {
  const { CopperTesterON, NRFVersion, STMVersion } = CurrentDeviceInfo
  // Simulated testers have no firmware to replace.
  if (CurrentSettingsInfo.demoMode || !isTesterIdentified()) return undefined
  const processorImage = getSTMFileName()
  const radioImage = FirmwareFiles.Zip_NRF_FileName
  const stm = versionOf(processorImage)
  const nrf = versionOf(radioImage)
  const isProcessorDue = isForced || !isSameVersion(stm, STMVersion)
  const isRadioDue = !CopperTesterON && (isForced || !isSameVersion(nrf, NRFVersion))
  if (!isProcessorDue && !isRadioDue) return undefined
  return {
    versions: CopperTesterON
      ? { current: { stm: STMVersion }, latest: { stm } }
      : { current: { nrf: NRFVersion, stm: STMVersion }, latest: { nrf, stm } },
    processor: isProcessorDue ? processorImage : undefined,
    radio: isRadioDue ? radioImage : undefined,
  }
}

/** Images by their names. Rejects unless all of them are there. */
export async function readImages(names: readonly string[]): Promise<Map<string, Uint8Array>> {
  const images = await executeWithTimeout(Promise.all(names.map(readFirmwareImage)), IMAGE_LIMIT_MS)
  return new Map(images.map((image, index) => [names[index]!, image]))
}

export type UpdateObstacle =
  /** The app only has a placeholder. */
  | 'noImage'
  /** A browser cannot reach the tester's radio, and half an update helps nobody. */
  | 'needsAndroid'

/** What keeps the app from installing an update. */
export async function findUpdateObstacle({
  processor,
  radio,
}: FirmwareUpdate): Promise<UpdateObstacle | undefined> {
  try {
    await readImages([processor, radio].filter(name => name !== undefined))
  } catch (error) {
    logInfo(`The firmware update is not offered. ${toJson(error)}`)
    return 'noImage'
  }
  return radio && !platform.radioUpdate ? 'needsAndroid' : undefined
}

export const canInstall = async (update: FirmwareUpdate): Promise<boolean> =>
  (await findUpdateObstacle(update)) === undefined

/** False while all that the app carries are placeholders. */
export async function carriesFirmware(): Promise<boolean> {
  for (const name of Object.values(FirmwareFiles)) {
    if (await readImages([name]).catch(() => undefined)) return true
  }
  return false
}

/** Testers of this variant are let go again unless their firmware is to be renewed. */
export const isUpdateOnlyTester = (): boolean =>
  CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_LITE &&
  !CurrentSettingsInfo.demoMode

/** The oldest radio firmware that an MPO tester may have. */
const MIN_MPO_NRF_VERSION = '4.2.0'

export const isUnsupportedMPONrfVersion = (version = ''): boolean =>
  // Simulated testers have no firmware to speak of.
  !CurrentSettingsInfo.demoMode &&
  version.trim() !== '' &&
  !isVersionAtLeast(version, MIN_MPO_NRF_VERSION)
