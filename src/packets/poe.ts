// Power over Ethernet, as a copper tester with PoE measures it on a live port.
import { drawWhole } from '../core/numbers'
import type { PoEData } from '../core/records'

/** Nominal watts by type and class of the power source. */
export const POE_POWER_WATTS_BY_TYPE_AND_CLASS: Readonly<
  Record<number, Readonly<Record<number, number | undefined>> | undefined>
> = {
  1: { 3: 13 },
  2: { 4: 25.5 },
  3: { 4: 25.5, 5: 40, 6: 51 },
  4: { 7: 62, 8: 71.3 },
}

/** Each type with its highest classes; all have a nominal power. */
export const POE_PSE_CAPABILITY_COLUMNS = [
  { type: 1, highestClass: 3 },
  { type: 2, highestClass: 4 },
  { type: 3, highestClass: 4 },
  { type: 3, highestClass: 5 },
  { type: 3, highestClass: 6 },
  { type: 4, highestClass: 7 },
  { type: 4, highestClass: 8 },
] as const

export const resolvePoEWattage = (type: number, poeClass: number): number | undefined =>
  POE_POWER_WATTS_BY_TYPE_AND_CLASS[type]?.[poeClass]

/** What the port offers: as measured, else as its type and class promise. */
export function getPoEWattage(result: PoEData | null | undefined): number | undefined {
  if (!result?.isPoE) return undefined
  const { wattage, type, class: poeClass } = result
  if (wattage !== undefined && Number.isFinite(wattage) && wattage > 0) return wattage
  return resolvePoEWattage(type, poeClass)
}

const FRAME_LENGTH = 7

const pairCodes = { '-': 0, '12-36': 64, '45-78': 128, '12-36,45-78': 192 } as const
type PoEPair = keyof typeof pairCodes
const pairs = Object.keys(pairCodes) as PoEPair[]

/** The pairs that carry power, from the last byte of the frame; other bits say nothing. */
const getPoEPowerPair = (byte: number): PoEPair =>
  pairs.find(pair => pairCodes[pair] === (byte & 192)) ?? '-'

/** Null for a frame that is too short. */
export function decodePoEResult(bytes: readonly number[] | null | undefined): PoEData | null {
  if (!bytes || bytes.length < FRAME_LENGTH) return null
  const [kind = 0, dcHigh = 0, dcLow = 0, dc = 0, voltageLow = 0, voltageHigh = 0, pair = 0] = bytes
  const type = kind & 7
  const poeClass = (kind >> 3) & 31
  return {
    isPoE: true,
    type,
    class: poeClass,
    dcHigh,
    dcLow,
    dc,
    voltage: (voltageLow | (voltageHigh << 8)) / 10,
    wattage: resolvePoEWattage(type, poeClass),
    pair: getPoEPowerPair(pair),
  }
}

type Range = readonly [lowest: number, highest: number]

/** The frame of a simulated tester. The voltage is in tenths of a volt. */
export function generateRandomPoEInput(
  types: Range = [1, 3],
  classes: Range = [1, 8],
  voltages: Range = [10, 1000],
  pair: PoEPair = pairs[drawWhole(0, pairs.length - 1)] ?? '-',
): number[] {
  const voltage = drawWhole(...voltages)
  const kind = (drawWhole(...classes) << 3) | drawWhole(...types)
  return [kind, 0, 0, 0, voltage & 255, (voltage >> 8) & 255, pairCodes[pair]]
}
