import { arc, type PieArcDatum, pie } from 'd3-shape'

export interface Slice {
  name: string
  /** Absent where nobody knows it. */
  value: number | undefined
  color: string
}

const RADIUS = 100
const RIGHT = Math.PI / 2

/** The first slice begins on the right, the others follow clockwise. */
const layOut = pie<Slice>()
  .sort(null)
  .value(({ value = 0 }) => value)
  .startAngle(RIGHT)
  .endAngle(RIGHT + 2 * Math.PI)

const outline = arc<PieArcDatum<Slice>>().innerRadius(0).outerRadius(RADIUS)

/** Plain SVG without styles: screens draw it, and reports print it. */
export function PieChart({ slices }: { slices: readonly Slice[] }) {
  const drawn = layOut(slices.filter(({ value }) => value))
  return (
    <svg
      xmlns="http://www.w3.org/2000/svg"
      width={2 * RADIUS}
      height={2 * RADIUS}
      viewBox={`0 0 ${2 * RADIUS} ${2 * RADIUS}`}
      role="img"
      aria-label={slices.map(({ name, value }) => `${name}: ${value ?? '-'}`).join(', ')}
    >
      <g transform={`translate(${RADIUS} ${RADIUS})`}>
        {drawn.map(slice => (
          <path key={slice.data.name} d={outline(slice) ?? ''} fill={slice.data.color} />
        ))}
      </g>
    </svg>
  )
}
