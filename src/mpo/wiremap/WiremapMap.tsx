/*
 * Draws the two ends of a cable as columns of dots and a line for each pair of the wiring. The
 * pairs are indexed by main and by remote position, so that a dot at either end finds its wire and
 * takes the colour of that wire's main fiber. Where the user may edit, controls of the same
 * geometry lie over the dots and report the end and position that he taps; the wiring itself is
 * changed by the owner.
 */
import { memo } from 'react'
import type { FiberPair } from '../../core/records'
import { strings } from '../../i18n/strings'
import { ConnectorDot } from './ConnectorDot'
import { TappablePositions } from './TappablePositions'
import { useWireMapLayout } from './useWireMapLayout'
import styles from './WiremapMap.module.css'
import { getFiberColor, UNWIRED, type WiremapStyle } from './wiremapStyle'
import type { End, Wiring } from './wiringEdits'

/** Of wires that have a colour of their own: they are seen among 32. */
const BAD_WIDTH = 3

/** Colours by the number of the main fiber. */
export type WireColors = Readonly<Record<number, string>>

/** The light of this fiber does not arrive: its wire ends right after its main position. */
function LostWire({ x, y, color }: { x: number; y: number; color: string }) {
  // From x the line runs 16 to the right, and the two strokes after it go between x + 11 and x +
  // 21, 5 above and below y: a cross around the end of the wire.
  const d = `M${x} ${y}h16m-5 -5l10 10m0 -10l-10 10`
  return (
    <g fill="none" strokeLinecap="round">
      {/* Keeps wires that cross it away. */}
      <path d={d} stroke="#FFF" strokeWidth={8} />
      <path d={d} stroke={color} strokeWidth={BAD_WIDTH} />
    </g>
  )
}

interface WiremapMapProps {
  width: number
  /** Positions at each end. */
  count: number
  /**
   * The pairs, and the main position that waits for its remote one.
   */
  wiring: Wiring
  colors: WireColors
  /** Of all wires that have none of their own, in place of the colours of the fibers. */
  wireColor?: string
  style: WiremapStyle
  /** Lets the user wire the positions. */
  onTap?: (end: End, position: number) => void
}

/** Which main position meets which remote one. */
export const WiremapMap = memo((props: WiremapMapProps) => {
  const { width, count, wiring, colors, wireColor, style, onTap } = props
  const { leftX, rightX, dotRadius, totalHeight, getY } = useWireMapLayout(width, count, style)
  const { pairs, selected } = wiring
  // Where two pairs share a position, the later one counts for its dot and label, while both lines
  // are drawn.
  const leaving = new Map(pairs.map(pair => [pair.main, pair]))
  const arriving = new Map(pairs.map(pair => [pair.remote, pair]))
  // A colour for this one fiber goes before the common one, and that before the colour of its
  // number. The lines ask style.wireLineColor in between, so that one recolours wires but not
  // dots.
  const colorOf = ({ main }: FiberPair) => colors[main] ?? wireColor ?? getFiberColor(main)
  // Positions count from 1 but getY counts from 0, hence the "- 1" wherever a position is placed.
  const positions = Array.from({ length: count }, (_, index) => index + 1)

  const { DISTANCE1, DISTANCE2 } = strings.home_Autotest
  // Remote 0 stands for a fiber that arrives nowhere, as in "M2-R0".
  const mainLabels = positions.map(
    position => `M${position}-R${leaving.get(position)?.remote ?? 0}`,
  )
  // As const, "main" and "remote" stay literal types, which onTap needs for its end.
  const ends = [
    { end: 'main', name: DISTANCE1, x: leftX, wires: leaving, labels: mainLabels, selected },
    {
      end: 'remote',
      name: DISTANCE2,
      x: rightX,
      wires: arriving,
      labels: positions.map(position => `R${position}`),
      selected: undefined,
    },
  ] as const
  // Later shapes of an svg cover earlier ones: the lines run from middle to middle, and the dots
  // come last to hide their ends.
  return (
    <div className={styles.map}>
      <svg
        role="img"
        aria-label={mainLabels.join(', ')}
        width={width}
        height={totalHeight}
        data-testid="WiremapMap"
      >
        <g strokeWidth={style.wireStrokeWidth} strokeLinecap="round">
          {pairs.map(pair => (
            <line
              key={`${pair.main}-${pair.remote}`}
              x1={leftX}
              y1={getY(pair.main - 1)}
              x2={rightX}
              y2={getY(pair.remote - 1)}
              strokeWidth={colors[pair.main] && BAD_WIDTH}
              stroke={colors[pair.main] ?? style.wireLineColor ?? colorOf(pair)}
            />
          ))}
        </g>
        {positions.map(position => {
          // A cross needs both a missing pair and a colour of its own. A position that is merely
          // not wired yet gets none.
          const color = leaving.has(position) ? undefined : colors[position]
          const place = { x: leftX + dotRadius, y: getY(position - 1) }
          return color && <LostWire key={position} {...place} color={color} />
        })}
        {ends.map(({ end, x, wires, labels, selected }) =>
          positions.map((position, index) => {
            const wire = wires.get(position)
            return (
              <ConnectorDot
                key={`${end}${position}`}
                x={x}
                y={getY(index)}
                radius={dotRadius}
                fill={wire ? colorOf(wire) : UNWIRED}
                number={position}
                fontSize={style.fiberNumberFontSize}
                label={labels[index]!}
                isSelected={position === selected}
              />
            )
          }),
        )}
      </svg>
      {onTap &&
        ends.map(({ end, wires: _, ...positions }) => (
          <TappablePositions
            key={end}
            {...positions}
            getY={getY}
            gap={style.dotGap}
            radius={dotRadius}
            onTap={position => onTap(end, position)}
            testID={`${end}Position`}
          />
        ))}
    </div>
  )
})
