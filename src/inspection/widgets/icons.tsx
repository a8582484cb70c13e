// Small drawings of the inspection, on a grid of 24 or 48 points.
import type { ReactNode } from 'react'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { C, screenScale } from '../../ui/theme'

interface DrawingProps {
  size: number
  /** Points from side to side of the grid. */
  grid: number
  label?: string
  children: ReactNode
}

const Drawing = ({ size, grid, label, children }: DrawingProps) => (
  <svg
    viewBox={`0 0 ${grid} ${grid}`}
    style={{ flex: 'none', width: screenScale(size), height: screenScale(size) }}
    role="img"
    aria-label={label}
    aria-hidden={!label}
  >
    {children}
  </svg>
)

const verdicts = {
  PASS: { color: C.pass, mark: 'M7 12.5 10.5 16 17 8.5' },
  FAIL: { color: C.fail, mark: 'M8 8 16 16M16 8 8 16' },
} as const

interface StatusBadgeProps {
  /** "PASS" or "FAIL"; anything else only informs. */
  status?: string
  size?: number
}

export function StatusBadge({ status, size = 18 }: StatusBadgeProps) {
  const verdict = verdicts[status as keyof typeof verdicts]
  return (
    <Drawing size={size} grid={24} label={verdict ? status : 'INFO'}>
      <circle cx={12} cy={12} r={11} fill={verdict?.color ?? C.info} />
      <path
        d={verdict?.mark ?? 'M12 10.5V17'}
        fill="none"
        stroke={C.white}
        strokeWidth={2.4}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      {!verdict && <circle cx={12} cy={7} r={1.5} fill={C.white} />}
    </Drawing>
  )
}

/** How a circle on the picture is drawn. */
export const DashSwatch = ({ color = C.chrome }: { color?: string }) => (
  <svg
    viewBox="0 0 22 6"
    style={{ flex: 'none', width: screenScale(22), height: screenScale(6) }}
    aria-hidden
  >
    {[0.4, 8.4, 16.4].map(x => (
      <rect
        key={x}
        x={x}
        y={1.4}
        width={5.2}
        height={3.2}
        fill={color}
        stroke="#4A5560"
        strokeWidth={0.7}
      />
    ))}
  </svg>
)

export const DropdownArrow = ({ color = C.pass, size = 22 }: { color?: string; size?: number }) => (
  <Drawing size={size} grid={24}>
    <path d="M6 9 12 16 18 9Z" fill={color} />
  </Drawing>
)

const Disc = ({ size = 38, color, mark }: { size?: number; color: string; mark: string }) => (
  <Drawing size={size} grid={48}>
    <circle cx={24} cy={24} r={22} fill={color} />
    <path d={mark} fill={C.white} />
  </Drawing>
)

export const PlayIcon = ({ size }: { size?: number }) => (
  <Disc size={size} color={C.playCircle} mark="M19 14 35 24 19 34Z" />
)
export const StopIcon = ({ size }: { size?: number }) => (
  <Disc size={size} color={C.stopCircle} mark="M17 17H31V31H17Z" />
)

export const TorchIcon = () => <Picture source={IMAGE_CONSTANT.FiberProbeIcon} size={22} />
export const TestIcon = () => (
  <Picture source={IMAGE_CONSTANT.FiberTestIcon} size={19.3} tint="currentcolor" />
)
export const CameraIcon = ({ size = 38 }: { size?: number }) => (
  <Picture source={IMAGE_CONSTANT.FiberCameraIcon} size={size} />
)
