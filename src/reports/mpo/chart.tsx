// Charts of an MPO cable: a row for each fiber, with a bar on one or two sides. Plain SVG in units of
// its own, which the page draws as large as it has room.
import { scaleLinear } from 'd3-scale'
import type { ReactElement } from 'react'
import { formatDecimalNumber, localizeDecimalString } from '../../i18n/decimals'
import { roundStep } from '../../ui/charts/axis'

export const MpoChartPalette = {
  sectionBlue: '#2E76AD',
  barColor: '#3498DB',
  pass: '#27AE60',
  fail: '#E74C3C',
  limit: '#d8301e',
  grid: '#dde0e2',
} as const

export interface ChartRow {
  /** Of the fiber at its two ends. */
  names: readonly [main: string, remote: string]
  /** They stand out. */
  isFail?: boolean
}

export interface ChartSide {
  /** Of each row; null where there is none. */
  values: readonly (number | null)[]
  title: string
  titleColor: string
  color: string
  unit: string
  decimals: number
  /** Bars beyond it take the colour of a failure. */
  limit: number | null
}

export interface ChartSvgOptions {
  /** From the top. */
  rows: readonly ChartRow[]
  /** Grows to the left where there is a right side, else to the right. */
  left: ChartSide
  right?: ChartSide
  title?: string
  axisTitle?: string
  /** Says what the dashed line is. */
  limitText?: string
}

export const CHART_WIDTH = 320
const LEFT = 30
const RIGHT = CHART_WIDTH - 30
/** Beyond the bars, where their values stand below each other. */
const VALUE_SPACE = 40
const BARS = RIGHT - LEFT - 2 * VALUE_SPACE
const CENTER = (LEFT + RIGHT) / 2
const DASHES = '4 2'

const INTERVALS = 4
const STEPS = [1, 1.2, 1.5, 2, 2.5, 3, 4, 5, 6, 7.5, 8, 10]

/** Ticks from 0 to at least the largest value. Small axes end right there, so that bars stay long. */
export function chartTicks(values: readonly (number | null)[]): number[] {
  const largest = Math.max(1, ...values.map(value => value ?? 0))
  // Shifted as a decimal text: 3.14 * 100 is more than 314.
  const step =
    largest <= INTERVALS
      ? Math.ceil(Number(`${largest}e2`)) / 100 / INTERVALS
      : roundStep(largest / INTERVALS, STEPS)
  return Array.from({ length: INTERVALS + 1 }, (_, tick) => tick * step)
}

const tickText = (tick: number, last: number): string =>
  last < INTERVALS ? formatDecimalNumber(tick, 2) : localizeDecimalString(Number(tick.toFixed(2)))

const TOP = 21
const FIRST_ROW = TOP + 7
/** For the numbers of the axis, and for what is said of it. */
const AXIS = 16
const CAPTION = 14

/** What a chart needs around its rows. */
export const frameHeight = ({ axisTitle, limitText }: ChartSvgOptions): number =>
  FIRST_ROW + AXIS + (axisTitle || limitText ? CAPTION : 0)

interface PlacedSide extends ChartSide {
  ticks: readonly number[]
  x: (value: number) => number
  titleX: number
  /** Where its values end. */
  valueX: number
}

function placeSide(side: ChartSide, start: number, end: number): PlacedSide {
  const ticks = chartTicks([...side.values, side.limit])
  return {
    ...side,
    ticks,
    x: scaleLinear([0, ticks.at(-1)!], [start, end]),
    titleX: (start + end) / 2,
    valueX: (end < start ? end : RIGHT) - 3,
  }
}

interface RowLook {
  bottom: number
  barHeight: number
  labelSize: number
  middleOf: (row: number) => number
  baselineOf: (row: number) => number
}

/** The bars of a side with their values, over its limit. */
function Bars({ side, look }: { side: PlacedSide; look: RowLook }) {
  const { values, limit, color, unit, decimals, valueX, x } = side
  const { bottom, barHeight, labelSize, middleOf, baselineOf } = look
  const bars = values.flatMap((value, row) => {
    if (value === null) return []
    const isBeyond = limit !== null && value > limit
    // A loss below zero has no bar, only its number.
    const ends = [x(0), x(Math.max(0, value))]
    const text = `${formatDecimalNumber(value, decimals)} ${unit}`
    return { row, text, ends, fill: isBeyond ? MpoChartPalette.fail : color }
  })
  const longest = Math.max(0, ...bars.map(({ text }) => text.length))
  return (
    <g>
      {bars.map(({ row, ends, fill }) => (
        <rect
          key={row}
          x={Math.min(...ends)}
          y={middleOf(row) - barHeight / 2}
          width={Math.abs(ends[1]! - ends[0]!)}
          height={barHeight}
          fill={fill}
        />
      ))}
      {limit !== null && (
        <line
          className="limit"
          x1={x(limit)}
          x2={x(limit)}
          y1={TOP}
          y2={bottom}
          stroke={MpoChartPalette.limit}
          strokeDasharray={DASHES}
        />
      )}
      {bars.map(({ row, text, fill }) => (
        <text
          key={row}
          x={valueX}
          y={baselineOf(row)}
          fontSize={Math.min(labelSize, (2 * VALUE_SPACE) / (longest + 1))}
          fontWeight="bold"
          textAnchor="end"
          fill={fill}
        >
          {text}
        </text>
      ))}
    </g>
  )
}

/** Its title and grid, with a number at each line. */
function Axis({ side, isFirst, bottom }: { side: PlacedSide; isFirst: boolean; bottom: number }) {
  const { title, titleX, titleColor, ticks, x } = side
  return (
    <g textAnchor="middle">
      <text x={titleX} y={TOP - 6} fontSize={9} fontWeight="bold" fill={titleColor}>
        {title}
      </text>
      {ticks.map(tick => (
        <g key={tick} strokeWidth={0.5}>
          <line x1={x(tick)} x2={x(tick)} y1={TOP} y2={bottom} stroke={MpoChartPalette.grid} />
          <line x1={x(tick)} x2={x(tick)} y1={bottom} y2={bottom + 4} stroke="#333" />
          {/* Both sides begin at the same place. */}
          {(tick > 0 || isFirst) && (
            <text x={x(tick)} y={bottom + 12} fontSize={7.5} fill="#333">
              {tick === 0 ? 0 : tickText(tick, ticks.at(-1)!)}
            </text>
          )}
        </g>
      ))}
    </g>
  )
}

/** At both ends of each row. */
function Names({ rows, look }: { rows: readonly ChartRow[]; look: RowLook }) {
  const { labelSize, middleOf, baselineOf } = look
  return rows.map(({ names, isFail }, row) => (
    <g
      key={row}
      fontSize={labelSize}
      fontWeight={isFail ? 'bold' : undefined}
      fill={isFail ? MpoChartPalette.fail : '#111'}
    >
      <line x1={LEFT - 4} x2={LEFT} y1={middleOf(row)} y2={middleOf(row)} stroke="#222" />
      <text x={LEFT - 6} y={baselineOf(row)} textAnchor="end">
        {names[0]}
      </text>
      <line x1={RIGHT} x2={RIGHT + 4} y1={middleOf(row)} y2={middleOf(row)} stroke="#222" />
      <text x={RIGHT + 6} y={baselineOf(row)}>
        {names[1]}
      </text>
    </g>
  ))
}

/** Says what the dashed line is. A long text begins further left. */
function Legend({ text, y }: { text: string; y: number }) {
  const start = RIGHT - Math.max(70, 15 + 4 * text.length)
  return (
    <g>
      <line
        x1={start}
        x2={start + 12}
        y1={y - 3}
        y2={y - 3}
        stroke={MpoChartPalette.limit}
        strokeDasharray={DASHES}
      />
      <text x={start + 15} y={y} fontSize={8} fill="#333">
        {text}
      </text>
    </g>
  )
}

export function generateChartSvg(options: ChartSvgOptions, rowHeight: number): ReactElement {
  const { rows, left, right, title, axisTitle, limitText } = options
  const bottom = FIRST_ROW + rows.length * rowHeight
  const height = frameHeight(options) + rows.length * rowHeight
  const caption = bottom + AXIS + 9
  const sides = right
    ? [placeSide(left, CENTER, CENTER - BARS / 2), placeSide(right, CENTER, CENTER + BARS / 2)]
    : [placeSide(left, LEFT, RIGHT - VALUE_SPACE)]
  // Letters as large as their row lets them be.
  const labelSize = Math.min(8.5, 0.85 * rowHeight)
  const middleOf = (row: number) => FIRST_ROW + (row + 0.5) * rowHeight
  const baselineOf = (row: number) => middleOf(row) + 0.36 * labelSize
  const look = { bottom, barHeight: 0.45 * rowHeight, labelSize, middleOf, baselineOf }
  const centered = { x: CENTER, textAnchor: 'middle', fill: '#111' } as const
  return (
    <svg
      xmlns="http://www.w3.org/2000/svg"
      className="length-chart"
      aria-hidden
      viewBox={`0 0 ${CHART_WIDTH} ${height}`}
      fontFamily="Arial, sans-serif"
    >
      <rect x={LEFT} y={TOP} width={RIGHT - LEFT} height={bottom - TOP} fill="#f7fbff" />
      {title && (
        <text {...centered} y={TOP - 6} fontSize={10} fontWeight="bold">
          {title}
        </text>
      )}
      {sides.map((side, index) => (
        <Axis key={index} side={side} isFirst={index === 0} bottom={bottom} />
      ))}
      <Names rows={rows} look={look} />
      {sides.map((side, index) => (
        <Bars key={index} side={side} look={look} />
      ))}
      {right && <line x1={CENTER} x2={CENTER} y1={TOP} y2={bottom} stroke="#37556F" />}
      {limitText && <Legend text={limitText} y={caption} />}
      {axisTitle && (
        <text {...centered} y={caption} fontSize={9}>
          {axisTitle}
        </text>
      )}
      <path d={`M${LEFT} ${TOP}V${bottom}H${RIGHT}V${TOP}`} fill="none" stroke="#333" />
    </svg>
  )
}
