/*
 * Draws counts as labelled vertical bars over a grid, in a single SVG element. The space that the
 * labels need is taken off the height first, then the ticks are worked out from the largest count,
 * and the last tick sets the top of the vertical scale. Both scales are built anew in each render,
 * and the bars, their edges and their texts are all placed through them.
 */
import { scaleBand, scaleLinear } from 'd3-scale'
import { countTicks } from './axis'

export interface BarLook {
  /** Share of its slot that a bar fills. */
  width: number
  fill: string
  /** A line along the top of each bar. */
  edge?: string
}

interface BarChartProps {
  /** One for each bar, from left to right. */
  labels: readonly string[]
  /**
   * Their number decides how many bars there are. Each takes the label at its own position, or an
   * empty one if there is none.
   */
  counts: readonly number[]
  /** What the bars stand for, under them. */
  title: string
  countTitle: string
  look: BarLook
  width?: number
  height?: number
  /** Parts of the axis of counts. */
  segments?: number
}

const LEFT = 60
const RIGHT = 10
const TOP = 20
const BOTTOM = 60
const GRID = '#e3e3e3'

/** Labels stand on end under their bars. */
const labelSpace = (labels: readonly string[]): number =>
  Math.max(60, ...labels.map(({ length }) => 2 * length))

/** Plain SVG without styles: screens draw it, and reports print it. */
export function BarChart(props: BarChartProps) {
  const { labels, counts, title, countTitle, look } = props
  const { width = 460, height = 290, segments = 5 } = props
  // The default height of 290 with short labels leaves 290 - 60 - 60 = 170 as the base line. Long
  // labels move it up, which makes the bars shorter.
  const bottom = height - BOTTOM - labelSpace(labels)
  // The 0 keeps an empty list from giving minus infinity.
  const ticks = countTicks(Math.max(0, ...counts), segments)
  // The range runs backwards because y grows downwards in SVG.
  const y = scaleLinear([0, ticks.at(-1) ?? 1], [bottom, TOP])
  // Slots belong to positions and not to labels. The outer padding is half the inner one, so every
  // bar stands in the middle of its slot: five bars of width 0.4 share 390 pixels, each slot has
  // 78, each bar 31.2, and the first begins at 60 + 23.4 = 83.4.
  const x = scaleBand(counts.keys(), [LEFT, width - RIGHT])
    .paddingInner(1 - look.width)
    .paddingOuter((1 - look.width) / 2)
  const bars = counts.map((count, index) => {
    const left = x(index) ?? 0
    return { count, label: labels[index] ?? '', left, middle: left + x.bandwidth() / 2 }
  })
  // The middle of the plot, not of the picture, as the left margin is wider.
  const center = (LEFT + width - RIGHT) / 2
  return (
    <svg
      xmlns="http://www.w3.org/2000/svg"
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
      role="img"
      aria-label={`${title}. ${bars.map(({ label, count }) => `${label}: ${count}`).join(', ')}`}
    >
      {ticks.map(tick => (
        <g key={tick}>
          <line x1={LEFT} x2={width - RIGHT} y1={y(tick)} y2={y(tick)} stroke={GRID} />
          <text x={LEFT - 10} y={y(tick) + 4} fontSize={12} textAnchor="end">
            {tick}
          </text>
        </g>
      ))}
      <text
        transform={`translate(14 ${(TOP + bottom) / 2}) rotate(-90)`}
        fontSize={13}
        fontWeight={600}
        textAnchor="middle"
      >
        {countTitle}
      </text>
      {bars.map(({ count, label, left, middle }) => (
        <g key={label}>
          <rect
            x={left}
            y={y(count)}
            width={x.bandwidth()}
            height={bottom - y(count)}
            fill={look.fill}
          />
          {look.edge && (
            <line
              x1={left}
              x2={left + x.bandwidth()}
              y1={y(count)}
              y2={y(count)}
              stroke={look.edge}
              strokeWidth={2}
            />
          )}
          <text x={middle} y={y(count) - 6} fontSize={11} fontWeight={600} textAnchor="middle">
            {count}
          </text>
          <text
            transform={`translate(${middle - 3} ${bottom + Math.min(2 * label.length, 15)}) rotate(90)`}
            fontSize={11}
          >
            {label}
          </text>
        </g>
      ))}
      <text x={center} y={height - 10} fontSize={13} fontWeight={600} textAnchor="middle">
        {title}
      </text>
    </svg>
  )
}
