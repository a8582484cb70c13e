const lightOf = (color: string): number => {
  const [red, green, blue] = [1, 3, 5].map(at => {
    const share = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** White on fibers that are dark enough for it: a number on a yellow one would not be read. */
const numberColor = (fill: string): string => (lightOf(fill) <= 0.183 ? '#FFF' : '#000')

interface ConnectorDotProps {
  x: number
  y: number
  radius: number
  /** As "#rrggbb". */
  fill: string
  number: number
  fontSize: number
  /** "M3-R5" of a main position, "R5" of a remote one. */
  label: string
  isSelected?: boolean
}

/** A position of a connector. It grows sideways where its number has no room in a circle. */
export function ConnectorDot(props: ConnectorDotProps) {
  const { x, y, radius, fill, number, fontSize, label, isSelected } = props
  const half = Math.max(radius, 0.33 * fontSize * String(number).length + 2)
  return (
    <g aria-label={label}>
      <rect
        x={x - half}
        y={y - radius}
        width={2 * half}
        height={2 * radius}
        rx={radius}
        fill={fill}
        stroke={isSelected ? '#2B4560' : undefined}
        strokeWidth={2.5}
      />
      <text
        x={x}
        y={y + 0.35 * fontSize}
        textAnchor="middle"
        fontSize={fontSize}
        fontWeight={700}
        fill={numberColor(fill)}
      >
        {number}
      </text>
    </g>
  )
}
