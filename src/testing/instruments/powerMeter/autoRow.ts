import { endColumns } from '../../../measurement/continuousReport'
import { lossesAgainst, reportEnd } from '../../../measurement/fiberResults'
import type { SimplexMeasured } from '../simplex/simplexMeter'

/** A row of the automatic mode's table, in the order of its columns; none without any light. */
export function toAutoRow({ levels }: SimplexMeasured): (string | number)[] | undefined {
  const { long, short } = levels.powers
  if (!Number.isFinite(long.calibrated) || !Number.isFinite(short.corrected)) return undefined
  const reference = levels.reference?.NearMeasurement
  const end = reportEnd(levels, lossesAgainst(reference, levels), reference)
  return [new Date().toLocaleString(), ...endColumns.map(column => end[column])]
}
