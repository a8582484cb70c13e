/*
 * Draws a cord as a bracket-shaped line and puts a dot at each joint: none for one jumper, one for
 * two, two for three. A method it doesn't know gets the bare line.
 */
import { JumperType } from '../../core/constants'
import { FiberColors } from '../theme'

interface JumperLineProps {
  jumperMethod?: string
  fiberColor?: string
}

/** How many reference cords a jumper method joins. */
export default function JumperLine({
  jumperMethod = JumperType.ONEJUMPER,
  fiberColor = FiberColors.MM,
}: JumperLineProps) {
  // Three jumpers include the joint of two, on the left leg, and add one on the top line.
  const isThree = jumperMethod === JumperType.THREEJUMPER
  return (
    <svg aria-hidden="true" width="100%" height="100%" viewBox="0 0 47 19" fill={fiberColor}>
      <path
        d="M2.51 17.87V2.67H46.11V17.87"
        fill="none"
        stroke={fiberColor}
        strokeWidth="0.68"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      {(isThree || jumperMethod === JumperType.TWOJUMPER) && (
        <ellipse data-part="jumper" cx="2.51" cy="10.9" rx="2.51" ry="2.5" />
      )}
      {isThree && <ellipse data-part="jumper" cx="25.3" cy="2.5" rx="2.51" ry="2.5" />}
    </svg>
  )
}
