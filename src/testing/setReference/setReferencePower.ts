import { FiberDeviceType } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { readNumber } from '../../core/numbers'
import type { SetRefFarMeasurement } from '../../core/records'

/** dBm. Multimode light sources are weaker. */
const lowestPower: Readonly<Record<FiberDeviceType, number>> = {
  [FiberDeviceType.SM]: -7,
  [FiberDeviceType.MM]: -26,
  [FiberDeviceType.AT]: -26,
  [FiberDeviceType.MPO]: -7,
}

/** Dirty or loose cords: what is measured against such a reference looks better than it is. */
export function isReferencePowerLow(
  ends: readonly (SetRefFarMeasurement | undefined)[],
  tester: FiberDeviceType = CurrentDeviceInfo.FiberDeviceType ?? FiberDeviceType.SM,
): boolean {
  const threshold = lowestPower[tester] ?? lowestPower[FiberDeviceType.SM]
  return ends
    .flatMap(end => [end?.Loss_ShortWaveLength, end?.Loss_LongWaveLength])
    .map(readNumber)
    .some(level => level !== undefined && level < threshold)
}
