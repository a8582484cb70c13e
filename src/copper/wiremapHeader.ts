/*
 * Writes the strip above a wiremap: the verdict on the left and the remote ID on the right, either
 * of which can be switched off. Text widths are estimated from a table of letters, since nothing
 * here can measure a font. The estimate sets the font sizes, and a verdict that still doesn't fit
 * is cut. The function adds to the drawing state it is given and returns the heading's words and
 * height separately.
 */
import { strings } from '../i18n/strings'
import type { WiremapFaults } from '../measurement/wiremapVerdict'
import type { DrawingState, Heading, Layout } from './wiremapPicture'

const MARGIN = 20
const GAP = 10
const LARGEST = 14
const SMALLEST = 9
const BAR_HEIGHT = 22
const BASELINE = 15

/** About how wide a letter is, as a share of the font size. */
const widths: [RegExp, number][] = [
  [/[ liIt.:,!|]/, 0.34],
  [/[MWmw@]/, 1],
  [/[A-Z]/, 0.72],
  [/[0-9]/, 0.62],
]
const charWidthUnits = (character: string): number =>
  widths.find(([letters]) => letters.test(character))?.[1] ?? 0.58

const textWidthUnits = (text: string): number =>
  [...text].reduce((width, character) => width + charWidthUnits(character), 0)

function ellipsizeToFit(text: string, size: number, room: number): string {
  // Room for the ellipsis is set aside first. In a room of 45 at size 9 there are 5 units, less
  // 0.58, so "FAIL: Miswire" becomes "FAIL: M…". With no room at all the ellipsis still remains.
  let left = room / size - textWidthUnits('…')
  let fitting = ''
  for (const character of text) {
    left -= charWidthUnits(character)
    if (left < 0) break
    fitting += character
  }
  return `${fitting}…`
}

/** Both texts in one size where that can be read; else the verdict gives way. */
function fitTexts(status: string, remote: string, { width, scale }: Layout) {
  // Two margins and the gap take 50 at scale 1, so a width of 400 leaves 350. The lower bound
  // keeps the room positive in a very narrow drawing.
  const room = Math.max(4 * scale, width - (2 * MARGIN + GAP) * scale)
  const [largest, smallest] = [LARGEST * scale, SMALLEST * scale]
  const [statusWidth, remoteWidth] = [textWidthUnits(status), textWidthUnits(remote)]
  // "PASS" with "Remote ID: 1" comes to 9.38 units, which would allow a size of 37, so the
  // largest, 14, applies. If both texts are empty, the tiny divisor gives infinity, and the
  // largest size again.
  const shared = Math.min(largest, room / (statusWidth + remoteWidth || Number.MIN_VALUE))
  if (shared >= smallest) return { status, statusSize: shared, remoteSize: shared }
  // The remote ID is never cut; it shrinks below the smallest size if it must, and the verdict
  // gets what is left.
  const remoteSize = Math.min(smallest, room / (remoteWidth || Number.MIN_VALUE))
  const left = Math.max(0, room - remoteWidth * remoteSize)
  const isWhole = statusWidth * smallest <= left
  return {
    status: isWhole ? status : ellipsizeToFit(status, smallest, left),
    statusSize: smallest,
    remoteSize,
  }
}

/** In words, such as "Miswire, Short". */
export function nameFaults(faults: WiremapFaults): string {
  const texts = strings.SummaryAutoTestScreen
  // The order of this list is the order of the words, whichever fault was found first.
  const words = [
    faults.isMiswire && texts.MISWIRE,
    faults.isSplit && texts.SPLIT_PAIR,
    faults.isShort && texts.SHORT,
    faults.isOpen && texts.OPEN,
    faults.isCrossover && texts.CROSSOVER,
  ].filter(Boolean)
  return words.join(', ') || texts.WIREMAP_FAILURE
}

const verdictText = (isGood: boolean, faults: WiremapFaults): string =>
  isGood ? 'PASS' : `FAIL: ${nameFaults(faults)}`

interface HeaderOptions {
  isGood: boolean
  faults: WiremapFaults
  remoteId: number | string
  showHeader: boolean
  showRemoteId: boolean
}

export function buildHeaderText(
  state: DrawingState,
  layout: Layout,
  { isGood, faults, remoteId, showHeader, showRemoteId }: HeaderOptions,
): Heading {
  const { scale, width } = layout
  const remote = showRemoteId ? `${strings.SummaryAutoTestScreen.REMOTE} ID: ${remoteId}` : ''
  const verdict = showHeader ? verdictText(isGood, faults) : ''
  // A text that is switched off is empty and has no width, which leaves the whole room to the
  // other.
  const fitted = fitTexts(verdict, remote, layout)
  const common = { y: BASELINE * scale, weight: 'bold' } as const
  if (showHeader) {
    const fill = isGood ? '#1B8819' : '#E53935'
    state.rects.push({ x: 0, y: 0, width, height: BAR_HEIGHT * scale, fill })
    state.texts.push({
      ...common,
      x: MARGIN * scale,
      text: fitted.status,
      size: fitted.statusSize,
      anchor: 'start',
      color: '#FFF',
    })
  }
  if (showRemoteId) {
    state.texts.push({
      ...common,
      x: width - MARGIN * scale,
      text: remote,
      size: fitted.remoteSize,
      anchor: 'end',
      color: showHeader ? '#FFF' : '#000',
    })
  }
  // The verdict is returned uncut, and the height is that of the bar even when no bar was drawn.
  return { verdict, remote, isGood, height: BAR_HEIGHT * scale }
}
