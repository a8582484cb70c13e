/*
 * Draws a single tester with a fiber that leaves one port and comes back to another, closed with a
 * label and an arrow while F1 is set, otherwise open at the top with two loose ends. Up to two
 * jumper dots are painted last, over either form.
 */
import { DeviceColors, FiberColors } from '../theme'
import { Arrow, RouteLabel } from './fiberMarks'
import { TesterFigure } from './TesterFigure'

interface LoopbackProps {
  jumperCount?: number
  fiberColor?: string
  borderColor?: string
  buttonColor?: string
  /**
   * F1 alone decides between closed and open.
   */
  fiberConnection: { F1: boolean }
}

/**
 * The open loop takes this colour whatever fiberColor says; the jumper dots still follow
 * fiberColor.
 */
const GREY = FiberColors.Gray

/** One tester whose light returns to it. */
export default function LBDevice({
  jumperCount = 0,
  fiberColor = FiberColors.MM,
  borderColor = DeviceColors.Brolvik,
  buttonColor,
  fiberConnection,
}: LoopbackProps) {
  const dot = { r: 1.84, fill: fiberColor, stroke: fiberColor, strokeWidth: 0.74 }
  // The arrow moves from 24.1 to 27.1 to clear the second jumper dot, whose edge lies near 23.5.
  // At a scale of 0.39 the arrow is about 6.2 long, so it would start near 21 in the first place
  // and starts near 24 in the second.
  return (
    <svg aria-hidden="true" width="100%" height="100%" viewBox="0 0 48 116" fill="none">
      <rect x="7.92" y="51.26" width="32.17" height="64" fill="#fff" />
      <TesterFigure x={7.92} y={51.26} borderColor={borderColor} buttonColor={buttonColor} />
      {fiberConnection.F1 ? (
        <g data-part="loop" strokeLinejoin="round">
          <path d="M17.25 54.92V24.26L30.74 24.12V54.99" stroke={fiberColor} strokeWidth="1.5" />
          <RouteLabel x={19.4} y={5} route={1} />
          <Arrow x={jumperCount < 2 ? 24.1 : 27.1} y={24.05} scale={0.39} />
        </g>
      ) : (
        <g data-part="open loop" strokeLinecap="round" strokeLinejoin="round">
          <path
            d="M17.25 54.92V24.26H19.76M30.74 54.99V24.12H28.23"
            stroke={GREY}
            strokeWidth="0.97"
          />
          <circle cx="20.14" cy="24.26" r="1.84" fill={GREY} />
          <circle cx="27.85" cy="24.12" r="1.84" fill={GREY} />
        </g>
      )}
      {jumperCount > 0 && <circle data-part="jumper" cx="17.46" cy="41.75" {...dot} />}
      {jumperCount > 1 && <circle data-part="jumper" cx="21.25" cy="24.06" {...dot} />}
    </svg>
  )
}
