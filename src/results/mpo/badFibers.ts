/*
 * Names the failed fibers of a cable in one short text, with runs of numbers drawn together.
 */
import { type AnyTestResult, isMPOResult } from '../../core/records'
import { isBad, readFibers } from './fiberFigures'
import { fiberName } from './fiberName'

/** "5, 8, 9, 14–16" */
function joinNumbers(numbers: readonly number[]): string {
  // Numbers must ascend for runs to form: 5, 8, 9, 14, 15, 16 gives [5], [8, 9] and [14, 15, 16].
  // Only three or more become a range.
  const runs: number[][] = []
  for (const number of numbers) {
    const run = runs.at(-1)
    if (run?.at(-1) === number - 1) run.push(number)
    else runs.push([number])
  }
  return runs.map(run => (run.length > 2 ? `${run[0]}–${run.at(-1)}` : run.join(', '))).join(', ')
}

/** "Fiber 5, 8, 9", in their order. */
export const nameFibers = (numbers: readonly number[]): string => fiberName(joinNumbers(numbers))

/** For which of its fibers an MPO cable has failed. */
export function nameBadFibers(result: AnyTestResult): string | undefined {
  const bad = isMPOResult(result) ? readFibers(result).filter(isBad) : []
  return bad.length > 0 ? nameFibers(bad.map(({ main }) => main)) : undefined
}
