/*
 * Draws two testers side by side with the fibers between them, each fiber whole or broken. The
 * main function turns the flags into one set of shared route props and passes it with a fixed run
 * to the route component, which picks between the broken line, one joint arrow, or two arrows with
 * a label. A simplex drawing leaves out the outer route and keeps the inner one. The testers are
 * painted after the fibers, so they cover the line ends.
 */
import { DeviceColors, FiberColors } from '../theme'
import { Arrow, JointArrow, RouteLabel } from './fiberMarks'
import { TesterFigure } from './TesterFigure'

interface DualEndedProps {
  /** F1 carries light from the main to the remote tester, F2 back. */
  fiberConnection: { F1: boolean; F2: boolean }
  isSimplex?: boolean
  showDEBDArrows?: boolean
  showDeviceLable?: boolean
  /**
   * Counts above 2 look like 2.
   */
  jumperCount?: number
  fiberColor?: string
  borderColor?: string
  /**
   * Left undefined, it takes the border colour inside the tester figure.
   */
  buttonColor?: string
}

interface Run {
  route: 1 | 2
  left: number
  right: number
  /** Of its horizontal part. */
  y: number
  /**
   * Top edge of the label. At 5.2 a label 9.8 high ends at 15, just above the line at 17.7.
   */
  labelY: number
}

/**
 * The runs cross over: with testers at x 1.4 and 201.4, the outer one joins the main tester's left
 * port (1.4 + 9) to the remote one's right port (201.4 + 23), and the inner one the other two.
 * Moving a tester means moving these ends too.
 */
const outer: Run = { route: 1, left: 10.4, right: 224.4, y: 17.7, labelY: 5.2 }
const inner: Run = { route: 2, left: 24.4, right: 210.4, y: 46.4, labelY: 33.2 }
/**
 * Where the vertical legs end: 4 units below the testers' top edge at 67.3, inside the ports.
 */
const PORTS = 71.3
const [BREAK_START, BREAK_END] = [83.6, 156.6]

interface RouteProps {
  run: Run
  isConnected: boolean
  isBothWays: boolean
  hasLabel: boolean
  color: string
}

function FiberRoute({ run, isConnected, isBothWays, hasLabel, color }: RouteProps) {
  const { route, left, right, y, labelY } = run
  const line = { stroke: color, strokeWidth: 1.5 }
  // The outer run becomes two strokes, from 10.4 up and along to 83.6, then from 156.6 along and
  // down at 224.4, with a dot at each loose end.
  if (!isConnected) {
    return (
      <g data-part={`Disconnected Fiber ${route}`}>
        <path
          d={`M${left} ${PORTS}V${y}H${BREAK_START}M${BREAK_END} ${y}H${right}V${PORTS}`}
          {...line}
        />
        <circle cx={BREAK_START} cy={y} r="4" fill={color} />
        <circle cx={BREAK_END} cy={y} r="4" fill={color} />
      </g>
    )
  }
  // Light on route 2 runs right to left, so its arrows are mirrored.
  const isBack = route === 2
  return (
    <g data-part={`F${route} Info`}>
      <path d={`M${left} ${PORTS}V${y}H${right}V${PORTS}`} {...line} />
      {isBothWays ? (
        <JointArrow x={122.6} y={y} />
      ) : (
        <>
          <Arrow x={70} y={y} isBack={isBack} />
          <Arrow x={166} y={y} isBack={isBack} />
          {hasLabel && <RouteLabel x={112.6} y={labelY} route={route} />}
        </>
      )}
    </g>
  )
}

/** The main tester left, the remote one right, and the two fibers between them. */
export default function DEBDDevice({
  fiberConnection,
  isSimplex = false,
  showDEBDArrows = false,
  showDeviceLable,
  jumperCount = 0,
  fiberColor = FiberColors.MM,
  borderColor = DeviceColors.Brolvik,
  buttonColor,
}: DualEndedProps) {
  const { F1, F2 } = fiberConnection
  const common = { isBothWays: showDEBDArrows, hasLabel: !isSimplex, color: fiberColor }
  const figure = { y: 67.3, borderColor, buttonColor }
  // One lit fiber is enough for full strength. The fade reaches the testers and their names, but
  // not the fibers, PM or LS.
  const opacity = F1 || F2 ? 1 : 0.2
  // For simplex the view starts 10 units lower and so reaches y 170, which makes room for the
  // extra line of text at 167.
  return (
    <svg
      aria-hidden="true"
      width="100%"
      height="100%"
      viewBox={isSimplex ? '0 10 245 160' : '0 0 245 160'}
      fill="none"
    >
      <g strokeLinecap="round" strokeLinejoin="round">
        {!isSimplex && <FiberRoute run={outer} isConnected={F1} {...common} />}
        <FiberRoute run={inner} isConnected={F2} {...common} />
      </g>
      {jumperCount > 0 && <circle data-part="jumper" cx="36.7" cy="17.7" r="4" fill={fiberColor} />}
      {jumperCount > 1 && <circle data-part="jumper" cx="44.7" cy="45.7" r="4" fill={fiberColor} />}
      <g opacity={opacity}>
        <TesterFigure x={1.4} {...figure} />
        <TesterFigure x={201.4} {...figure} />
      </g>
      {showDeviceLable && (
        <g fill="var(--muted)" fontSize="14" textAnchor="middle">
          <text x="17" y="153.3" opacity={opacity}>
            Main
          </text>
          <text x="217.7" y="153.3" opacity={opacity}>
            Remote
          </text>
          {isSimplex && (
            <>
              <text x="17" y="167">
                PM
              </text>
              <text x="216.6" y="167">
                LS
              </text>
            </>
          )}
        </g>
      )}
    </svg>
  )
}
