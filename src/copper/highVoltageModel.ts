/*
 * Builds the picture that replaces a wiremap when the cable carries a voltage: a red bar, a
 * warning sign and the voltage of each of four pairs. Everything is laid out on a page of 420 by
 * 240 and multiplied by one scale to reach the wanted width. The result has the same shape as an
 * ordinary wiremap model, so the same renderers can draw it.
 */
import { formatDecimalNumber, localizeDecimalString } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { createState, type WireMapModel } from './wiremapPicture'

const WIDTH = 420
const HEIGHT = 240
const BAR_HEIGHT = 44
export const RED = '#E53935'

/**
 * A missing value reads "0.0V", and a dash stays a dash without a unit. Otherwise one decimal is
 * shown, as in 12.34 giving "12.3V"; if the formatting yields nothing, the value is shown as it
 * came.
 */
function volts(value: number | string = '0.0'): string {
  if (value === '-') return value
  return `${formatDecimalNumber(value, 1) || localizeDecimalString(value)}V`
}

/** In place of a wiremap: a cable that carries a voltage must be seen at once. */
export function buildHighVoltageModel(
  targetWidth: number,
  voltages: readonly (number | string)[] = [],
): WireMapModel {
  // A target width of 392 gives about 0.933, and so a height of 224.
  const s = targetWidth / WIDTH
  const state = createState()
  const page = { x: 0, y: 0, width: WIDTH * s, height: HEIGHT * s }
  // The order matters, as later rectangles cover earlier ones: the page, its border, then the bar
  // on top.
  state.rects.push(
    { ...page, fill: '#FFFFFF', rx: 8 * s },
    {
      x: 0.5 * s,
      y: 0.5 * s,
      width: page.width - s,
      height: page.height - s,
      fill: 'transparent',
      stroke: '#D9D9D9',
      strokeWidth: s,
      rx: 7.5 * s,
    },
    { ...page, height: BAR_HEIGHT * s, fill: RED },
  )
  const corners = [
    [47, 188],
    [187, 188],
    [117, 76],
  ]
  state.polygons.push({
    points: corners.map(corner => corner.map(place => place * s).join(',')).join(' '),
    fill: '#FFC107',
    stroke: '#030101',
    strokeWidth: 4 * s,
    renderLayer: 'fixedAspect',
  })
  // Numbers are scaled and letters are passed through as path commands. H takes a single x, which
  // works because both axes have the same scale.
  const bolt = ['M', 121, 103, 'L', 101, 141, 'H', 115, 'L', 107, 173, 'L', 129, 137, 'H', 116, 'Z']
  state.paths.push({
    d: bolt.map(part => (typeof part === 'number' ? part * s : part)).join(' '),
    fill: '#1F1F1F',
    stroke: '#1F1F1F',
    strokeWidth: s,
    renderLayer: 'fixedAspect',
  })
  const { HIGH_VOLTAGE, PAIR } = strings.SummaryAutoTestScreen
  const bold = { weight: 'bold' } as const
  state.texts.push({
    ...bold,
    x: 220 * s,
    y: 31 * s,
    text: HIGH_VOLTAGE,
    size: 24 * s,
    anchor: 'middle',
    color: '#ffffff',
  })
  // The rows stand at 88, 122, 156 and 190 before scaling. A list with fewer than four voltages
  // still fills all rows, the missing ones with "0.0V".
  for (const pair of [0, 1, 2, 3]) {
    const row = { ...bold, y: (88 + 34 * pair) * s, size: 16 * s, baseline: 'middle' } as const
    const label = `${PAIR} ${pair + 1}:`
    state.texts.push(
      { ...row, x: 246 * s, text: label, anchor: 'start', color: '#394056' },
      { ...row, x: 365 * s, text: volts(voltages[pair]), anchor: 'end', color: RED },
    )
  }
  // The bounds repeat the outermost corners of the triangle, 47 to 187 across and 76 to 188 down.
  // They must change along with the corners, or the sign is cut or misplaced on the screen.
  return {
    ...state,
    heading: { verdict: HIGH_VOLTAGE, remote: '', isGood: false, height: BAR_HEIGHT * s },
    width: page.width,
    height: page.height,
    scale: s,
    clipRadius: 8 * s,
    renderMode: 'highVoltage',
    fixedAspectBounds: { minX: 47 * s, maxX: 187 * s, minY: 76 * s, maxY: 188 * s },
  }
}
