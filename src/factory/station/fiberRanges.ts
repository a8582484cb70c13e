// What the maker allows new fiber devices, as his cloud tells it for each type.
import { FiberDeviceType } from '../../core/constants'
import { deepCopy } from '../../core/json'
import { tellReaders } from '../../core/readers'
import type { Side } from '../../measurement/formulas'
import type { DeviceUnderTest } from '../deviceUnderTest'

/** Under which the cloud keeps the ranges of a device. */
export type RangesFor = 'MM' | 'SM' | 'Tvk2'

/** By their names in the record and in the cloud's document. */
export const rangeGroups = {
  AutotestShortlenconfig: 'autoTestShortLengthConfig',
  AutotestLonglenconfig: 'autoTestLongLengthConfig',
  AutotestShortLossconfig: 'autotestShortLossConfig',
  AutotestLongLossconfig: 'autotestLongLossConfig',
  SetRefLossconfig: 'setRefLossConfig',
} as const
export type RangeGroup = keyof typeof rangeGroups

export const boundMarks = ['LR', 'UR'] as const
export const rangeWavelengths = [850, 1300, 1310, 1550] as const
type BoundName = `${RangeGroup}${(typeof boundMarks)[number]}${(typeof rangeWavelengths)[number]}`

/** Empty where the document has none, missing as long as there was no document. */
export type Bound = number | string | undefined

export interface PreProductionTestDataModel extends Partial<Record<BoundName, Bound>> {
  /** For other devices than these the ranges mean nothing. */
  rangesFor?: RangesFor
  DeviceType?: 0 | 1
  CompanyID?: unknown
  UniqueDeviceId?: unknown
  JOBID?: unknown
  SERIALNUMBER?: string
  PCBNUMBER?: unknown
  Hardwareversion?: unknown
  Responsivity850?: unknown
  Responsivity1300?: unknown
  Responsivity1310?: unknown
  Responsivity1550?: unknown
  TIARegister?: unknown
  ADCResolution?: unknown
}

export let PreProductionTestInfo: Readonly<PreProductionTestDataModel> = {}
export function setPreProductionTestInfo(info: PreProductionTestDataModel): void {
  PreProductionTestInfo = deepCopy(info)
  tellReaders()
}

const { MM, AT, SM } = FiberDeviceType

export function rangesFor(device: DeviceUnderTest): RangesFor | undefined {
  const { FiberDeviceType: type, CopperTesterON } = device
  if (CopperTesterON) return 'Tvk2'
  if (type === SM) return 'SM'
  return type === MM || type === AT ? 'MM' : undefined
}

/** Of both kinds of fiber at which the maker's ranges are named, those of the device. */
export const isSingleMode = ({ FiberDeviceType: type }: DeviceUnderTest): boolean => type === SM

export interface Range {
  lower: Bound
  upper: Bound
}

export function rangeOf(group: RangeGroup, side: Side, device: DeviceUnderTest): Range {
  const wavelengths = isSingleMode(device)
    ? ({ short: 1310, long: 1550 } as const)
    : ({ short: 850, long: 1300 } as const)
  const wavelength = wavelengths[side]
  return {
    lower: PreProductionTestInfo[`${group}LR${wavelength}`],
    upper: PreProductionTestInfo[`${group}UR${wavelength}`],
  }
}

/** Both bounds are inside. An empty one counts as 0, a missing one lets nothing pass. */
export const isReferenceWithin = (level: number, { lower, upper }: Range): boolean =>
  Number(lower ?? Number.NaN) <= level && level <= Number(upper ?? Number.NaN)

/** Both bounds are inside. An empty lower one sets no limit, any other that is missing lets nothing pass. */
export function isTestWithin(value: number, { lower, upper }: Range): boolean {
  const isAbove = lower === '' || Number(lower ?? Number.NaN) <= value
  return isAbove && upper !== '' && value <= Number(upper ?? Number.NaN)
}

const boundText = (bound: Bound): string =>
  typeof bound === 'number' && Number.isFinite(bound) ? String(bound) : '0'

export const describeRange = ({ lower, upper }: Range): string =>
  `[${boundText(lower)}]-[${boundText(upper)}]`
