import { normalizeManufacturerBytes } from '../ble/advertising'
import { CopperDeviceType, FiberDeviceType, isMPOFeatureEnabled } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { getCopperDeviceLabel, isQeb } from '../core/edition'
import type { DeviceInfoModel } from '../core/records'
import { getAdvertisedBatteryPercentage } from '../drivers/copperBattery'
import { strings } from '../i18n/strings'
import type { BlePeripheral } from '../platform/bleCentral'
import { IMAGE_CONSTANT, type ImageSource } from '../ui/images'

export interface TesterKind {
  family: 'fiber' | 'copper' | 'mpo' | 'unknown'
  image: ImageSource
}

const fiber = (image: ImageSource): TesterKind => ({ family: 'fiber', image })
const copper = (image: ImageSource): TesterKind => ({ family: 'copper', image })

const kinds: Readonly<Record<FiberDeviceType | CopperDeviceType, TesterKind>> = {
  [FiberDeviceType.MM]: fiber(IMAGE_CONSTANT.MMIcon),
  [FiberDeviceType.SM]: fiber(IMAGE_CONSTANT.SMIcon),
  [FiberDeviceType.AT]: fiber(IMAGE_CONSTANT.ATIcon),
  [FiberDeviceType.MPO]: { family: 'mpo', image: IMAGE_CONSTANT.MPO_SM_Icon },
  [CopperDeviceType.COPPER_LITE]: copper(IMAGE_CONSTANT.CULite),
  [CopperDeviceType.COPPER_LITE_PLUS]: copper(IMAGE_CONSTANT.CUIcon),
  [CopperDeviceType.COPPER_POE]: copper(IMAGE_CONSTANT.CUPOEIcon),
}

const unknown: TesterKind = { family: 'unknown', image: IMAGE_CONSTANT.UnknownTester }

type Code = keyof typeof kinds
const isKnown = (code: number | undefined): code is Code => code !== undefined && code in kinds

const MPO_MARK = 'MP'
/** What names hold, for testers whose radio hides their type; the first that fits decides. */
const marks: readonly (readonly [mark: string, code: FiberDeviceType])[] = [
  [MPO_MARK, FiberDeviceType.MPO],
  ['MM', FiberDeviceType.MM],
  ['SM', FiberDeviceType.SM],
  ['AT', FiberDeviceType.AT],
]

const isOffered = (code: Code): boolean => code !== FiberDeviceType.MPO || isMPOFeatureEnabled

/** Browsers keep from pages what a tester advertises of itself. */
export const hidesKind = ({ advertising }: BlePeripheral): boolean => !advertising.manufacturerData

/** What testers turned out to be that hide their kind. */
const learned = new Map<string, TesterKind>()

/** What kind of tester is on the air; only a guess where the radio hides it. */
export function kindOfPeripheral(peripheral: BlePeripheral): TesterKind {
  const { id, advertising } = peripheral
  const [code] = normalizeManufacturerBytes(advertising)
  if (isKnown(code) && isOffered(code)) return kinds[code]
  const known = hidesKind(peripheral) && learned.get(id)
  if (known) return known
  const name = advertising.localName ?? ''
  const found = marks.find(([mark, marked]) => isOffered(marked) && name.includes(mark))
  if (found) return kinds[found[1]]
  return hidesKind(peripheral) ? unknown : kinds[CopperDeviceType.COPPER_LITE_PLUS]
}

export const batteryOfPeripheral = ({ advertising }: BlePeripheral): number | undefined =>
  getAdvertisedBatteryPercentage(normalizeManufacturerBytes(advertising))

export function kindOfConnected(device: DeviceInfoModel): TesterKind {
  const code = device.FiberDeviceType ?? device.CopperDeviceType
  return kinds[isKnown(code) ? code : FiberDeviceType.MM]
}

/** What users call testers of its kind. */
export function kindName({ CopperTesterON, CopperDeviceType, ...device }: DeviceInfoModel): string {
  const { CUD, FID, MPO } = strings.DeviceType
  if (CopperTesterON) return isQeb ? getCopperDeviceLabel(CopperDeviceType) : CUD
  return device.MPOTesterON || device.FiberDeviceType === FiberDeviceType.MPO ? MPO : FID
}

/** The list of testers knows the connected one from now on. */
export function learnKind(device: DeviceInfoModel): void {
  if (device.MacAddress) learned.set(device.MacAddress, kindOfConnected(device))
}

/** The simulated MPO tester, while the app has nothing to do with it. */
export function shouldHideMPOPeripheral({ advertising, name = '' }: BlePeripheral): boolean {
  if (isMPOFeatureEnabled || !CurrentSettingsInfo.demoMode) return false
  const [code] = normalizeManufacturerBytes(advertising)
  return code === FiberDeviceType.MPO || (advertising.localName ?? name).includes(MPO_MARK)
}
