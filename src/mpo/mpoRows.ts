// The fibers of an MPO tester as display rows.
import type { MPOFiberEntry, MPOMeasurement } from '../core/records'
import { formatDecimalNumber } from '../i18n/decimals'
import { lengthOf, nanoseconds } from '../i18n/measuredValues'

export interface WavelengthLoss {
  wavelength: 'W1' | 'W2'
  value: string
}

/** One fiber as the MPO views draw it; without losses when the far end saw none. */
export interface MPOWireRow {
  main_fiber?: number
  remote_fiber?: number
  mainLoss?: WavelengthLoss[]
  remoteLoss?: WavelengthLoss[]
  delay?: string
  length?: string
}

type Entries = readonly (MPOFiberEntry | null | undefined)[] | null | undefined

const listOf = (entries: Entries): readonly (MPOFiberEntry | null | undefined)[] =>
  Array.isArray(entries) ? entries : []

const lossesOf = (w1: number | undefined, w2: number | undefined): WavelengthLoss[] => [
  { wavelength: 'W1', value: formatDecimalNumber(w1, 2) },
  { wavelength: 'W2', value: formatDecimalNumber(w2, 2) },
]

const longFirst = (end?: MPOMeasurement) =>
  lossesOf(end?.Loss_LongWaveLength, end?.Loss_ShortWaveLength)
const shortFirst = (end?: MPOMeasurement) =>
  lossesOf(end?.Loss_ShortWaveLength, end?.Loss_LongWaveLength)

function convertEntry(
  entry: MPOFiberEntry | null | undefined,
  losses: (end?: MPOMeasurement) => WavelengthLoss[],
): MPOWireRow {
  if (!entry) return {}
  const fibers = {
    main_fiber: entry.rawData?.main.fiber_count,
    remote_fiber: entry.rawData?.remote.fiber_count,
  }
  if (fibers.remote_fiber === 0) return fibers
  return {
    ...fibers,
    mainLoss: losses(entry.NearMeasurement),
    remoteLoss: losses(entry.FarMeasurement),
  }
}

/** Rows with losses, delay and length in the user's unit. */
export function convertMPOWiremapData(entries: Entries): MPOWireRow[] {
  return listOf(entries).map(entry => {
    const row = convertEntry(entry, longFirst)
    if (!entry || !row.mainLoss) return row
    const length = lengthOf(entry.NearMeasurement?.LengthMeasurement ?? 0)
    return {
      ...row,
      delay: `${nanoseconds(entry.Delay).text}ns`,
      length: `${length.text} (${length.unit})`,
    }
  })
}

/** Nothing calls this. Rows for light source and power meter; none when no fiber has data at both ends. */
export function convertMPOLSPMPowerWiremapData(entries: Entries): MPOWireRow[] {
  const rows = listOf(entries).map(entry => convertEntry(entry, shortFirst))
  return rows.some(row => row.mainLoss) ? rows : []
}
