/*
 * Turns the figures of each fiber into a row with one bar, for the metric picked in the selector,
 * and hands the rows to the bar chart. Metric and order are kept here, while the selected fiber
 * belongs to the parent. Rows are built first; the axis and the sorted list are both derived from
 * them.
 */
import { useMemo, useState } from 'react'
import { Status } from '../../core/constants'
import { lengthOf, lengthUnit, nanoseconds, withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { describeStatus, formatString } from '../../i18n/texts'
import { SegmentedSelector } from '../../ui/SegmentedSelector'
import { lengthAxis } from './axes'
import { type BarRow, FiberBars } from './FiberBars'
import { type FiberFigures, isBad } from './fiberFigures'
import { type FiberOrder, nextOrder, sortFibers } from './fiberOrder'
import { GraphFrame } from './GraphFrame'

/**
 * Each title is a key of the CSV headers, not a text to show. The units are functions so that the
 * length unit is asked for while rendering, not once when the module loads.
 */
const metrics = {
  length: {
    title: 'MPO_Length',
    read: ({ length }: FiberFigures) => lengthOf(length),
    unit: () => `(${lengthUnit()})`,
  },
  delay: {
    title: 'MPO_Delay',
    read: ({ delay }: FiberFigures) => nanoseconds(delay),
    unit: () => 'ns',
  },
  delaySkew: {
    title: 'MPO_Delay_Skew',
    read: ({ delaySkew }: FiberFigures) => nanoseconds(delaySkew),
    unit: () => 'ns',
  },
} as const
type Metric = keyof typeof metrics

function toRow(figures: FiberFigures, fiber: number, metric: Metric): BarRow {
  const measured = metrics[metric].read(figures)
  // Anything but a number becomes null: the row stays, without a bar, and is sorted behind those
  // that have one.
  const value = typeof measured.value === 'number' ? measured.value : null
  // The verdict of the fiber itself: nothing here is judged by its length.
  const isFail = isBad(figures)
  // A remote number of 0 means no light arrived; the position stands in, so a dark fiber at index
  // 4 gets 5 at the remote end.
  const names = [String(figures.main), String(figures.remote || fiber + 1)] as const
  const verdict = isFail && describeStatus(Status.FAIL)
  const label = [`M${names[0]} - R${names[1]}`, withUnit(measured), verdict]
  return {
    fiber,
    names,
    bars: [{ value, isFail }],
    isFail,
    label: label.filter(Boolean).join(', '),
  }
}

interface MPOLengthGraphProps {
  fibers: readonly FiberFigures[]
  selected: number
  onSelect: (fiber: number) => void
}

/** The lengths or delays of all fibers. */
export function MPOLengthGraph({ fibers, selected, onSelect }: MPOLengthGraphProps) {
  const [metric, setMetric] = useState<Metric>('length')
  // Undefined keeps the order of the record. The order outlasts a change of metric.
  const [order, setOrder] = useState<FiberOrder>()
  const unit = metrics[metric].unit()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows hold lengths in the user's unit
  const rows = useMemo(
    () => fibers.map((fiber, index) => toRow(fiber, index, metric)),
    [fibers, metric, unit],
  )
  // Taken from the unsorted rows, so a new order leaves the scale alone.
  const axis = useMemo(() => lengthAxis(rows.map(({ bars }) => bars[0]!.value)), [rows])
  // Rows move but keep their own fiber index, by which selection finds them wherever they stand.
  const sorted = useMemo(() => sortFibers(rows, ({ bars }) => bars[0]!.value, order), [rows, order])
  const nameOf = (one: Metric) => strings.CSVHeaders[metrics[one].title]
  const title = formatString(strings.SummaryAutoTestScreen.FIBERGRAPH, nameOf(metric))
  const side = {
    order,
    onSort: () => setOrder(nextOrder(order)),
    sortLabel: `${strings.home_Autotest.MPO_DISPLAY_OPTIONS_TITLE}: ${nameOf(metric)}`,
  }
  const names = Object.keys(metrics) as Metric[]
  return (
    <GraphFrame
      title={title}
      controls={
        <SegmentedSelector
          options={names.map(value => ({ label: nameOf(value), value }))}
          value={metric}
          onChange={setMetric}
          hasLongNames
        />
      }
    >
      <FiberBars
        name={title}
        rows={sorted}
        sides={[side]}
        axis={axis}
        unit={unit}
        ends={['M', 'R']}
        selected={selected}
        onSelect={onSelect}
      />
    </GraphFrame>
  )
}
