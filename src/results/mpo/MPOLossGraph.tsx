/*
 * Draws two bars for each fiber, one per direction, for the wavelength slot given by the parent.
 * The array of directions sets the order: its index picks the bar, the side of the chart and the
 * side that is sorted by, so these must stay aligned. Both halves share one axis, which keeps
 * their bars comparable.
 */
import { useMemo, useState } from 'react'
import { Status } from '../../core/constants'
import { decibels, withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { describeStatus } from '../../i18n/texts'
import { lossAxis } from './axes'
import { type BarRow, FiberBars } from './FiberBars'
import { type FiberFigures, type Slot, type Way, ways } from './fiberFigures'
import { type FiberOrder, nextOrder, sortFibers } from './fiberOrder'
import { GraphFrame } from './GraphFrame'

/** As the two halves of the graph and the columns of the table stand. */
export const directions = [
  { way: 'remote', title: 'M ← R' },
  { way: 'main', title: 'M → R' },
] as const satisfies readonly { way: Way; title: string }[]

function toRow(figures: FiberFigures, fiber: number, slot: Slot): BarRow {
  const { losses, limits, hasFailed, isMisled } = figures
  const bars = directions.map(({ way }) => {
    const [value, limit] = [losses[way][slot], limits[way][slot]]
    // A bar is also marked when the record holds no failed verdict: 0.8 against a limit of 0.75 is
    // beyond, 0.75 itself is not. If either is null, the verdict of the record decides alone.
    const isBeyond = value !== null && limit !== null && value > limit
    return { value, isFail: hasFailed[way][slot] || isBeyond }
  })
  // A misled fiber marks its row even if neither bar fails or there is no bar at all.
  const isFail = isMisled || bars.some(bar => bar.isFail)
  const name = String(fiber + 1)
  const values = bars.map(({ value }) => withUnit(decibels(value)))
  const label = [name, ...values, isFail && describeStatus(Status.FAIL)].filter(Boolean).join(', ')
  return { fiber, names: [name, name], bars, isFail, label }
}

interface MPOLossGraphProps {
  fibers: readonly FiberFigures[]
  slot: Slot
  selected: number
  onSelect: (fiber: number) => void
}

/** The losses of all fibers, in both directions. */
export function MPOLossGraph({ fibers, slot, selected, onSelect }: MPOLossGraphProps) {
  // One order for the whole chart, since a row holds both bars and can only stand in one place.
  const [sorted, sort] = useState<{ side: number; order: FiberOrder }>({
    side: 0,
    order: undefined,
  })
  const { side, order } = sorted
  const rows = useMemo(
    () =>
      sortFibers(
        fibers.map((fiber, index) => toRow(fiber, index, slot)),
        ({ bars }) => bars[side]!.value,
        order,
      ),
    [fibers, slot, side, order],
  )
  const axis = useMemo(
    () => lossAxis(fibers.flatMap(({ losses }) => ways.map(way => losses[way][slot]))),
    [fibers, slot],
  )
  // Has to come after the hooks, which must run in each render.
  if (fibers.length === 0) return <p>No MPO loss data</p>

  const title = strings.SummaryAutoTestScreen.LOSSGRAPH
  const sides = directions.map(({ way, title }, index) => {
    const own = index === side ? order : undefined
    return {
      title,
      limit: fibers.map(({ limits }) => limits[way][slot]).find(limit => limit !== null),
      order: own,
      // The side not sorted by has no order of its own, so a press there starts from the beginning
      // rather than going on from the other side's order.
      onSort: () => sort({ side: index, order: nextOrder(own) }),
      sortLabel: `${strings.home_Autotest.MPO_DISPLAY_OPTIONS_TITLE}: ${title}`,
    }
  })
  return (
    <GraphFrame title={title}>
      <FiberBars
        name={title}
        rows={rows}
        sides={sides}
        axis={axis}
        unit="dB"
        selected={selected}
        onSelect={onSelect}
      />
    </GraphFrame>
  )
}
