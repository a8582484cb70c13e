// What a certificate of calibration says about a tester.
import { FiberDeviceType, NoxelDeviceType } from '../../core/constants'
import type { CalibrationRows, DeviceInfoModel } from '../../core/records'
import { formatEpochDateTime } from '../../core/times'
import { formatDecimalNumber, localizeDecimalString } from '../../i18n/decimals'
import { getLightSourceRows, type LightSourceMeasurements, type TesterKind } from './lightSource'

const { AT, MM, SM } = FiberDeviceType

/** The certificate is in English, in every language of the app. */
const kinds: Readonly<Record<TesterKind, { model: string; description: string }>> = {
  [AT]: { model: NoxelDeviceType.ATF, description: 'AT FIBER TEST KIT' },
  [SM]: { model: NoxelDeviceType.SMF, description: 'SM FIBER TEST KIT' },
  [MM]: { model: NoxelDeviceType.MMF, description: 'MM FIBER TEST KIT' },
}

/**
 * The type and the serial number both count, and the order of the tests decides. AT wins first, so
 * a number with "at" anywhere in it is AT even when the type says SM. What is left is SM by type,
 * by a leading "s" or by "sm" inside, and MM otherwise: "M10201" of type MM ends as MM.
 */
function kindOf({ FiberDeviceType: type }: DeviceInfoModel, serialNumber: string): TesterKind {
  const text = serialNumber.toLowerCase()
  if (type === AT || text.includes('at')) return AT
  return type === SM || text.startsWith('s') || text.includes('sm') ? SM : MM
}

/**
 * A date that is missing, empty, zero or a dash gives the fixed text instead of a formatted time.
 */
function calibrationDateOf({ CalibrationDate: date }: DeviceInfoModel): string {
  const isKnown = date && String(date) !== '-'
  return isKnown ? formatEpochDateTime(date) : 'As per device'
}

export function identifyTester(tester: DeviceInfoModel) {
  // The text ends at its first NUL, so "nox12\0" becomes "nox12". A missing or empty number
  // becomes a dash, which also ends up in the file name.
  const serialNumber = String(tester.SerialNumber ?? '').split('\0')[0] || '-'
  const kind = kindOf(tester, serialNumber)
  return {
    serialNumber,
    kind,
    ...kinds[kind],
    calibrationDate: calibrationDateOf(tester),
    fileName: `Calibration Certificate_${serialNumber.replace(/[\\/:*?"<>|]/g, '_')}`,
  }
}

export type TesterIdentity = ReturnType<typeof identifyTester>

/** dBm that the power meter shows at a wavelength of its calibration. */
export function getFiberAdapterPowerMeterValue(calibration: CalibrationRows | undefined): string {
  if (!calibration || Array.isArray(calibration)) return '-'
  const { Reference_Power: power, Offset_Error: offset } = calibration
  // A missing field becomes NaN, because Number(null) would be 0 and give a believable but wrong
  // power. With a power of -20 and an offset of 1.5 the value is -21.5, shown with two decimals.
  return formatDecimalNumber(Number(power ?? Number.NaN) - Number(offset ?? Number.NaN), 2) || '-'
}

/** A wavelength and its power in dBm. */
export type PowerRow = readonly [wavelength: string, power: string]

export const powerMeterRows = (tester: DeviceInfoModel): PowerRow[] => [
  ['850nm', getFiberAdapterPowerMeterValue(tester.CALIBRATION_850)],
  ['1300nm', getFiberAdapterPowerMeterValue(tester.CALIBRATION_1300)],
  ['1310nm', getFiberAdapterPowerMeterValue(tester.CALIBRATION_1310)],
  ['1550nm', getFiberAdapterPowerMeterValue(tester.CALIBRATION_1550)],
]

export const lightSourceRows = (kind: TesterKind, light: LightSourceMeasurements): PowerRow[] =>
  getLightSourceRows(kind, light).map(({ wavelength, power }) => [
    wavelength,
    localizeDecimalString(power),
  ])
