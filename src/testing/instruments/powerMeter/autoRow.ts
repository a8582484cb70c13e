import type { SimplexMeasured } from '../simplex/simplexMeter'

/** A row of the automatic mode's table, in the order of its columns; none without any light. */
export function toAutoRow({
  levels,
}: SimplexMeasured): (string | number | undefined)[] | undefined {
  const { powers, temperature } = levels
  const { long, short } = powers
  if (!Number.isFinite(long.calibrated) || !Number.isFinite(short.corrected)) return undefined
  const reference = levels.reference?.NearMeasurement
  const base = {
    long: reference?.Loss_LongWaveLength ?? 0,
    short: reference?.Loss_ShortWaveLength ?? 0,
  }
  return [
    new Date().toLocaleString(),
    reference?.Temperature ?? 0,
    base.long,
    base.short,
    reference?.CorrectedPower_Without_Temperature_LongWaveLength ?? 0,
    reference?.CorrectedPower_Without_Temperature_ShortWaveLength ?? 0,
    temperature,
    long.level,
    short.level,
    long.calibrated,
    short.calibrated,
    long.corrected,
    short.corrected,
    base.long - long.corrected,
    base.short - short.corrected,
  ]
}
