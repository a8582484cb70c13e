import type { CSSProperties } from 'react'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { useListKeys } from '../../ui/useListKeys'
import { type Axis, placeOn } from './axes'
import styles from './FiberBars.module.css'
import type { FiberOrder } from './fiberOrder'

interface Bar {
  /** Null where there is none. */
  value: number | null
  isFail: boolean
}

export interface BarRow {
  /** Of the fiber among all, from 0. */
  fiber: number
  /** At both ends of its row. */
  names: readonly [string, string]
  /** One for each side. */
  bars: readonly Bar[]
  /** It stands out, also without a bar. */
  isFail: boolean
  /** For whom the bars cannot be seen. */
  label: string
}

export interface BarSide {
  title?: string
  limit?: number | null
  order: FiberOrder
  onSort: () => void
  /** Of the button that sorts. */
  sortLabel: string
}

interface FiberBarsProps {
  name: string
  rows: readonly BarRow[]
  /** Bars grow from the left edge; those of a second side from the right one. */
  sides: readonly BarSide[]
  axis: Axis
  unit: string
  /** Of which the rows have the numbers. */
  ends?: readonly [string, string]
  selected: number
  onSelect: (fiber: number) => void
}

const edges = ['left', 'right'] as const
type Edge = (typeof edges)[number]

const signs = { asc: '▲', desc: '▼' }

/** Above the numbers of the fibers at one end. */
const Corner = ({ side, end }: { side?: BarSide; end?: string }) => (
  <div className={styles.corner}>
    {side && <SortButton {...side} />}
    {end}
  </div>
)

const SortButton = ({ order, onSort, sortLabel }: BarSide) => (
  <button
    type="button"
    aria-label={sortLabel}
    aria-pressed={order !== undefined}
    className={styles.sort}
    onClick={onSort}
    data-testid="SortFibers"
  >
    {order ? signs[order] : <Picture source={IMAGE_CONSTANT.Restore} size={16} />}
  </button>
)

const Ticks = ({ title, axis, edge }: { title?: string; axis: Axis; edge: Edge }) => (
  <div className={styles.ticks}>
    {title && <strong>{title}</strong>}
    {axis.ticks.map(({ value, text }) => (
      <span key={text} className={styles[edge]} style={{ [edge]: at(axis, value) }}>
        {text}
      </span>
    ))}
  </div>
)

const at = (axis: Axis, value: number): string => `${placeOn(axis, value)}%`

/** From zero to its value. */
function DrawnBar({ bar, axis, edge }: { bar: Bar; axis: Axis; edge: Edge }) {
  if (bar.value === null) return <span className={styles.track} />
  const [start, end] = [placeOn(axis, 0), placeOn(axis, bar.value)]
  const place = { [edge]: `${Math.min(start, end)}%`, width: `${Math.abs(end - start)}%` }
  return (
    <span className={styles.track}>
      <span className={classNames(styles.bar, bar.isFail && styles.beyond)} style={place} />
    </span>
  )
}

/** A row of bars for each fiber of an MPO cable. That of a bad fiber is red. */
export function FiberBars(props: FiberBarsProps) {
  const { name, rows, sides, axis, unit, ends, selected, onSelect } = props
  const { active, list, option } = useListKeys(rows.length, index => onSelect(rows[index]!.fiber))
  const [first, second] = sides
  return (
    <div className={classNames(styles.chart, second && styles.mirrored)}>
      <div className={styles.axis}>
        <Corner side={first} end={ends?.[0]} />
        <Ticks title={first!.title} axis={axis} edge="left" />
        <span className={styles.unit}>{unit}</span>
        {second && <Ticks title={second.title} axis={axis} edge="right" />}
        <Corner side={second} end={ends?.[1]} />
      </div>
      <div className={styles.plot} style={{ '--rows': rows.length } as CSSProperties}>
        <div
          {...list}
          role="listbox"
          aria-label={name}
          className={styles.rows}
          data-testid="FiberBars"
        >
          {rows.map(({ fiber, names, bars, isFail, label }, index) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus
            <div
              key={fiber}
              {...option(index)}
              role="option"
              aria-label={label}
              aria-selected={fiber === selected}
              className={classNames(
                styles.row,
                isFail && styles.failed,
                bars.every(({ value }) => value === null) && styles.empty,
                index === active && styles.active,
              )}
            >
              <span className={styles.name}>{names[0]}</span>
              <DrawnBar bar={bars[0]!} axis={axis} edge="left" />
              <span className={styles.sign}>
                {isFail && <Picture source={IMAGE_CONSTANT.Fail_Circle} size={16} />}
              </span>
              {bars[1] && <DrawnBar bar={bars[1]} axis={axis} edge="right" />}
              <span className={styles.name}>{names[1]}</span>
            </div>
          ))}
        </div>
        <div className={styles.limits}>
          {sides.map(({ limit }, index) => (
            <span key={index} className={styles.limited}>
              {limit != null && (
                <span className={styles.limit} style={{ [edges[index]!]: at(axis, limit) }} />
              )}
            </span>
          ))}
        </div>
      </div>
    </div>
  )
}
