// The axes of the charts of an MPO result.
import { formatDecimalNumber } from '../../i18n/decimals'

export interface Axis {
  min: number
  max: number
  ticks: readonly { value: number; text: string }[]
}

/** Without the noise of sums: 0.6 / 0.2 is 3. */
const clean = (value: number): number => Number(value.toFixed(10))
const roundUp = (value: number, step: number): number =>
  clean(Math.ceil(clean(value / step)) * step)

const digitsOf = (value: number): number => (Number.isInteger(value) ? 0 : 1)

function makeAxis(min: number, max: number, step: number, digits = digitsOf): Axis {
  const count = Math.round((max - min) / step) + 1
  const ticks = Array.from({ length: count }, (_, tick) => clean(min + step * tick))
  return {
    min,
    max,
    ticks: ticks.map(value => ({ value, text: formatDecimalNumber(value, digits(value)) })),
  }
}

type Values = readonly (number | null)[]
const known = (values: Values): number[] => values.filter(value => value !== null)

/** So far a range goes with each step; wider ones have a power of ten. */
const lossSteps = [
  [2, 0.2],
  [4, 1],
  [8, 2],
  [20, 5],
  [40, 10],
] as const

/** In dB. Losses may be a little below zero. */
export function lossAxis(values: Values): Axis {
  const losses = known(values)
  const min = Math.min(0, Math.floor(Math.min(0, ...losses)))
  const top = Math.max(1, ...losses)
  const span = Math.max(-min, top)
  const [, step] = lossSteps.find(([most]) => span <= most) ?? [
    0,
    10 ** Math.floor(Math.log10(span)),
  ]
  // Turned numbers are read by their length.
  return makeAxis(min, roundUp(top, step), step, () => digitsOf(step))
}

/** For lengths and delays. */
export function lengthAxis(values: Values): Axis {
  const measured = known(values)
  const largest = measured.length > 0 ? Math.max(0, ...measured) : 5
  if (largest <= 2) return makeAxis(0, Math.max(0.2, roundUp(largest, 0.2)), 0.2)
  const max = largest <= 5 ? 5 : roundUp(largest, 10 ** Math.floor(Math.log10(largest)) / 2)
  return makeAxis(0, max, max / 5)
}

/** In percent of the axis. */
export const placeOn = ({ min, max }: Axis, value: number): number =>
  Math.min(100, Math.max(0, (100 * (value - min)) / (max - min)))
