// What the wiremap says of each fiber beside its numbers.
import {
  WiremapDisplayDirection,
  type WiremapDisplaySettings,
  WiremapDisplayWavelength,
} from '../../core/state/mpoWiremapDisplay'
import type { MPOWireRow, WavelengthLoss } from '../mpoRows'
import type { WiremapStyle } from './wiremapStyle'

type ShownLoss = boolean | ('W1' | 'W2')[]

export interface WireDetailConfig {
  showDelay: boolean
  showLength: boolean
  showFields: boolean
  /** True for both wavelengths, else the one that is shown. */
  showMainLoss: ShownLoss
  showRemoteLoss: ShownLoss
}

export function getWireDetailConfigFromDisplaySettings({
  showDelay,
  showLength,
  showLoss,
  wavelengths,
  direction,
}: WiremapDisplaySettings): WireDetailConfig {
  const loss = wavelengths === WiremapDisplayWavelength.BOTH || [wavelengths]
  const shows = (way: WiremapDisplayDirection): ShownLoss =>
    showLoss && (direction === way || direction === WiremapDisplayDirection.BOTH) && loss
  return {
    showDelay,
    showLength,
    showFields: true,
    showMainLoss: shows(WiremapDisplayDirection.MAIN_TO_REMOTE),
    showRemoteLoss: shows(WiremapDisplayDirection.REMOTE_TO_MAIN),
  }
}

export interface ValueLine {
  text: string
  /** Only losses have one. */
  wavelength?: WavelengthLoss['wavelength']
}

/** One fiber with its values above its wire. */
export interface Band {
  row: MPOWireRow
  main: readonly ValueLine[]
  middle: readonly ValueLine[]
  remote: readonly ValueLine[]
  top: number
  /** Where its wire lies. */
  wireY: number
}

const lossLines = (
  losses: MPOWireRow['mainLoss'],
  shown: WireDetailConfig['showMainLoss'] = true,
): ValueLine[] =>
  (losses ?? [])
    .filter(({ wavelength }) => (typeof shown === 'boolean' ? shown : shown.includes(wavelength)))
    .map(({ value, wavelength }) => ({ text: value, wavelength }))

const textLine = (text: string | undefined, isShown = true): ValueLine[] =>
  text && isShown ? [{ text }] : []

/** Each fiber below the one before it, in the order of the rows. */
export function layOutBands(
  rows: readonly MPOWireRow[],
  /** What it does not name is shown. */
  config: Partial<WireDetailConfig>,
  style: WiremapStyle,
): { bands: Band[]; height: number } {
  const { detailTextLineHeight, wireTextGap, connectorRadius, detailWirePadding, wireRowGap } =
    style
  let height = 0
  const bands = rows.map(row => {
    const lines = {
      main: lossLines(row.mainLoss, config.showMainLoss),
      middle: [
        ...textLine(row.delay, config.showDelay),
        ...textLine(row.length?.replace(/[()]/g, ''), config.showLength),
      ],
      remote: lossLines(row.remoteLoss, config.showRemoteLoss),
    }
    const count = Math.max(1, ...Object.values(lines).map(({ length }) => length))
    const top = height
    const wireY = top + count * detailTextLineHeight + wireTextGap
    height = wireY + connectorRadius + detailWirePadding + wireRowGap
    return { row, ...lines, top, wireY }
  })
  return { bands, height }
}
