/**
 * Draws one tester in its own coordinates, starting at 0, and moves the whole group to x and y.
 * The drawings around it place their fiber ends by the outer ports, whose middles lie about 9.3
 * and 22.7 units from the left edge and 5 below the top, so a change to the ports must be followed
 * there.
 */
interface TesterFigureProps {
  /** Its top left corner. */
  x: number
  y: number
  /**
   * Fills the outline of the body; the dark front is laid over it.
   */
  borderColor: string
  buttonColor?: string
}

/** One handheld tester, 32.17 units wide and 64 high; its ports stand in the notch at the top. */
export const TesterFigure = ({
  x,
  y,
  borderColor,
  buttonColor = borderColor,
}: TesterFigureProps) => (
  <g transform={`translate(${x} ${y})`}>
    <path
      d="M4.4 0Q5.2 0 5.2 1V4.4Q5.2 6.04 6.8 6.04H25.4Q27 6.04 27 4.4V1Q27 0 27.8 0A4.4 4.4 0 0 1 32.17 4.4V59.6A4.4 4.4 0 0 1 27.77 64H4.4A4.4 4.4 0 0 1 0 59.6V4.4A4.4 4.4 0 0 1 4.4 0Z"
      fill={borderColor}
    />
    <rect x="1.5" y="7.6" width="29.17" height="54.9" rx="3.2" fill="#151A1D" />
    <rect x="6.76" y="3.73" width="5.14" height="2.81" rx="0.88" fill="#A7A7A7" />
    <rect x="14.97" y="3.73" width="2.2" height="2.81" rx="0.88" fill="#FFB94A" />
    <rect x="20.09" y="3.73" width="5.14" height="2.81" rx="0.88" fill="#A7A7A7" />
    {['#E35117', '#32A1FF', '#00DF16'].map((color, bar) => (
      <rect
        key={color}
        x={8.63 + 5.555 * bar}
        y="16.45"
        width="3.79"
        height="1.32"
        rx="0.66"
        fill={color}
      />
    ))}
    <circle cx="16.08" cy="36.95" r="3.35" fill={buttonColor} />
    <path
      d="M14.96 35.7a1.75 1.75 0 1 0 2.24 0M16.08 34.9v1.9"
      stroke="#fff"
      strokeWidth="0.55"
      strokeLinecap="round"
    />
  </g>
)
