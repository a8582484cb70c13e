/*
 * Reads the fibers from the result once and shows them twice: the chosen one as a table of length,
 * delay and skew, and all as bars. Selector and graph share one chosen index, so a pick in either
 * moves both.
 */
import { useMemo } from 'react'
import type { MPOTestResult } from '../../core/records'
import { lengthOf } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { ValueTable } from '../../ui/ValueTable'
import { formatMpoNumber, readFibers } from './fiberFigures'
import { fiberName } from './fiberName'
import { MPOFiberNumberSelector } from './MPOFiberNumberSelector'
import { MPOLengthGraph } from './MPOLengthGraph'
import { useChosenFiber } from './useChosenFiber'

/** How long one fiber of an MPO cable is, above the lengths of all. */
export function MPOLengthDetails({ result }: { result: MPOTestResult }) {
  // The same array is handed on while the result stays the same; a new one would make the graph
  // rebuild its rows at each render.
  const fibers = useMemo(() => readFibers(result), [result])
  const { chosen, choose, chooseInGraph, view } = useChosenFiber(fibers.length)
  const fiber = fibers[chosen]
  // An empty record ends here, after the hooks, whose order must be the same in each render.
  if (!fiber) return <p>No MPO length data</p>

  const { RESULT, DELAY, DELAY_SKEW } = strings.SummaryAutoTestScreen
  const length = lengthOf(fiber.length)
  // A delay of null is formatted to nothing and ends as "-".
  const rows = [
    [`${strings.ProfileDetailsScreen.LENGTH} (${length.unit})`, length.value],
    [DELAY, fiber.delay],
    // That of a fiber without light is stored as zero.
    [DELAY_SKEW, fiber.delaySkew ?? 0],
  ] as const
  return (
    <section ref={view} data-testid="MPOLengthDetails">
      <ValueTable
        title={
          <MPOFiberNumberSelector
            labels={fibers.map((_, index) => fiberName(index + 1))}
            selected={chosen}
            onSelect={choose}
          />
        }
        columns={[RESULT]}
        rows={rows.map(([title, value]) => ({
          title,
          cells: [{ text: formatMpoNumber(value) || '-' }],
        }))}
      />
      <MPOLengthGraph fibers={fibers} selected={chosen} onSelect={chooseInGraph} />
    </section>
  )
}
