// Small pictures of the fibers between two testers, for the maker's bench and where cables are to be
// swapped. The other test screens draw `ui/setup/`.
import { FiberColors } from '../theme'
import { drawing, type ImageSource } from './drawing'

const grey = '#B9C3CC'
/** Two cables of the same kind, which only have to be told apart. */
const [one, other] = [FiberColors.MM, FiberColors.SM]

const box = (x: number, label: string, isConnected: boolean): string =>
  `<g transform="translate(${x} 30)" opacity="${isConnected ? 1 : 0.55}">
<rect width="56" height="84" rx="10" fill="#26323D"/><rect x="8" y="10" width="40" height="28" rx="4" fill="#fff"/>
<text x="28" y="30" font-family="Poppins, Roboto, sans-serif" font-weight="700" font-size="15" text-anchor="middle" fill="#174D6C">${label}</text>
<circle cx="28" cy="60" r="9" fill="#8FA3B3"/></g>`

const plug = (x: number, y: number, color: string): string =>
  `<rect x="${x - 5}" y="${y - 4}" width="10" height="8" rx="2" fill="${color}"/>`

const arrow = (x: number, y: number, way: 1 | -1, color: string): string =>
  `<path d="M${x - 5 * way} ${y - 6}l${10 * way} 6l${-10 * way} 6z" fill="${color}"/>`

const cross = (x: number, y: number): string =>
  `<circle cx="${x}" cy="${y}" r="11" fill="#fff"/><path d="M${x - 6} ${y - 6}l12 12M${x + 6} ${y - 6}l-12 12" stroke="#DE6057" stroke-width="4" stroke-linecap="round"/>`

/** One fiber between the two testers; a broken one is dashed, grey and crossed out. */
function fiber(y: number, way: 1 | -1, color: string | null): string {
  const shown = color ?? grey
  const dashes = color ? '' : ' stroke-dasharray="6 6"'
  return `<path d="M70 ${y}H250" stroke="${shown}" stroke-width="4"${dashes}/>${plug(71, y, shown)}${plug(249, y, shown)}${
    color ? arrow(160, y, way, shown) : cross(160, y)
  }`
}

/** Main tester left, remote right. A colour for the fiber there and the one back, null where none is. */
export const dualEnded = (there: string | null, back: string | null): ImageSource =>
  drawing(
    320,
    144,
    fiber(56, 1, there) +
      fiber(92, -1, back) +
      box(12, 'M', Boolean(there || back)) +
      box(252, 'R', Boolean(there || back)),
  )

/** One tester whose light returns to it. */
export const loopback = (color: string | null): ImageSource => {
  const shown = color ?? grey
  const dashes = color ? '' : ' stroke-dasharray="6 6"'
  return drawing(
    320,
    144,
    `<path d="M120 52H220a22 22 0 0 1 0 44H120" fill="none" stroke="${shown}" stroke-width="4"${dashes}/>${plug(121, 52, shown)}${plug(121, 96, shown)}${
      color ? arrow(180, 52, 1, shown) + arrow(180, 96, -1, shown) : cross(242, 74)
    }${box(62, 'M', Boolean(color))}`,
  )
}

export const unknownSetup: ImageSource = drawing(
  320,
  144,
  `${box(12, '?', false)}${box(252, '?', false)}<path d="M74 74H246" stroke="${grey}" stroke-width="4" stroke-dasharray="2 10" stroke-linecap="round"/><circle cx="160" cy="74" r="20" fill="#fff" stroke="${grey}" stroke-width="3"/><text x="160" y="83" font-family="Poppins, Roboto, sans-serif" font-weight="700" font-size="24" text-anchor="middle" fill="#174D6C">?</text>`,
)

/** Each cable moves to the other port. */
export const swappedCables: ImageSource = drawing(
  320,
  144,
  `<g fill="none" stroke-width="4"><path d="M70 56C150 56 170 92 250 92" stroke="${one}"/><path d="M70 92C150 92 170 56 250 56" stroke="${other}"/></g>${plug(71, 56, one)}${plug(249, 92, one)}${plug(71, 92, other)}${plug(249, 56, other)}${box(12, 'M', true)}${box(252, 'R', true)}`,
)
