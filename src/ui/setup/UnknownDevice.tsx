/*
 * Draws both possible set-ups side by side, with dashed fibers and question marks: a lone tester
 * with a loop on the left, and a pair joined by two fibers on the right. A slanted line parts
 * them, with a large question mark on its middle. Later shapes cover earlier ones, so the filled
 * rings hide what lies beneath.
 */
import { DeviceColors } from '../theme'
import { TesterFigure } from './TesterFigure'

const INK = '#6B7C9D'

interface QuestionProps {
  x: number
  y: number
  /** Of the ring, which is 16 units wide at 1. */
  scale?: number
  /**
   * Without it the ring is hollow, as the svg sets no fill.
   */
  fill?: string
}

/**
 * Drawn around 0, so x and y give the middle. The radius of 7.45 and half the stroke make 8; a
 * scale of 2.63 gives a ring about 42 wide.
 */
const Question = ({ x, y, scale = 1, fill }: QuestionProps) => (
  <g transform={`translate(${x} ${y}) scale(${scale})`} stroke={INK} strokeWidth="1.1">
    <circle r="7.45" fill={fill} />
    <path d="M-2.1-1.7C-2.1-4.5 2.2-4.5 2.2-1.7 2.2.1 0 .1 0 1.7" strokeLinecap="round" />
    <circle cy="3.6" r="0.7" fill={INK} stroke="none" />
  </g>
)

/**
 * Left edges of the testers. Adding 16.08 gives the middle of the round button, which the question
 * mark covers: 134 becomes 150.08. The values serve as keys too, so they must differ.
 */
const testers = [0, 134, 214]

/** It is not known yet whether the light returns to its tester or ends at another one. */
export default function UnknownDevice({ borderColor = DeviceColors.Brolvik as string }) {
  return (
    <svg aria-hidden="true" width="100%" height="100%" viewBox="0 0 247 123" fill="none">
      <path
        d="M143 59.3V1.3H236.9V59.3M156.8 59.3V30.3H223V59.3M8.9 59.3V31.3H23.4V59.3"
        stroke="#D0D0D0"
        strokeWidth="1.5"
        strokeLinecap="round"
        strokeLinejoin="round"
        strokeDasharray="5 5"
      />
      {testers.map(x => (
        <g key={x}>
          <TesterFigure
            x={x}
            y={58.3}
            borderColor={borderColor}
            buttonColor={DeviceColors.Brolvik}
          />
          <Question x={x + 16.08} y={95.25} fill="#000" />
        </g>
      ))}
      <Question x={17} y={15.2} />
      <Question x={195} y={15.2} />
      <path d="M107.9 1.6 78.3 121" stroke="#B3DBF0" />
      <Question x={95.2} y={56.2} scale={2.63} fill="#fff" />
    </svg>
  )
}
