/** How light travels: everything that is drawn on or beside a fiber. */
const ARROW = '#33B798'
const LABEL = '#3F7EA3'

interface ArrowProps {
  /** The arrow's middle. */
  x: number
  y: number
  isBack?: boolean
}

/** A block arrow, 16 units long. */
export const Arrow = ({ x, y, isBack, scale = 1 }: ArrowProps & { scale?: number }) => (
  <path
    transform={`translate(${x} ${y}) scale(${isBack ? -scale : scale} ${scale})`}
    d="M-7.5-3H1.5V-6L7.5 0 1.5 6V3H-7.5Z"
    fill={ARROW}
    stroke={ARROW}
    strokeLinejoin="round"
  />
)

/** Light goes both ways. */
export const JointArrow = ({ x, y }: ArrowProps) => (
  <path
    transform={`translate(${x} ${y})`}
    d="M-13.1 0-8.1-5.2V-2.7H8.1V-5.2L13.1 0 8.1 5.2V2.7H-8.1V5.2Z"
    fill={ARROW}
    stroke={ARROW}
    strokeLinejoin="round"
  />
)

const digits = {
  1: 'M6.4 2.7 8.45 1V9.8',
  2: 'M6.8 3.1C6.8-.2 11.6-.2 11.6 2.9 11.6 5 8 6.6 6.9 9.05H12.2',
}

/** "F1" or "F2", 9.8 units high, drawn so that no font can change its size. */
export const RouteLabel = ({ x, y, route }: { x: number; y: number; route: 1 | 2 }) => (
  <path
    transform={`translate(${x} ${y})`}
    d={`M.75 9.8V.75H5.1M.75 5H4.6${digits[route]}`}
    stroke={LABEL}
    strokeWidth="1.5"
  />
)
