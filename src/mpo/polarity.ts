// Which fiber of an MPO cable arrives where, and the colour that it keeps on its way.
import { Polarities } from '../core/constants'
import type { FiberPair } from '../core/records'
import { strings } from '../i18n/strings'
import { remoteFibers } from '../packets/mpo'

export const FIBER_COLORS = [
  ...['#CFB000', '#FA8D28', '#FF6E7E', '#EB4839', '#AF4B8C', '#8430DE', '#007f81', '#06BF08'],
  ...['#003342', '#C61982', '#728492', '#3D0270', '#8F3265', '#0e5052', '#0084ac', '#B88FF7'],
  ...['#CE1126', '#39B555', '#9b862c', '#f59667', '#215808', '#00828E', '#305e4a', '#815d0e'],
  ...['#42b4a9', '#E08582', '#80229B', '#BB3951', '#544883', '#D17A8E', '#262D35', '#809BBB'],
] as const

/** More fibers than there are colours begin again with the first one. */
export const getFiberColor = (fiber: number): string =>
  FIBER_COLORS[(fiber - 1) % FIBER_COLORS.length]!

type Pairs = readonly FiberPair[]

const isComplete = (pairs: Pairs | undefined, count: number): pairs is Pairs =>
  pairs?.length === count &&
  pairs.every(({ main, remote }) => Math.min(main, remote) >= 1 && Math.max(main, remote) <= count)

/** A wiring of the user's own counts where it is complete; anything unknown is straight. */
export function getPolarityMapping(
  polarity: Polarities | undefined,
  count: number,
  custom?: Pairs,
): Pairs {
  if (polarity === Polarities.CUSTOM && isComplete(custom, count)) return custom
  const remoteFiber =
    polarity === Polarities.POLARITY_B || polarity === Polarities.POLARITY_C
      ? remoteFibers[polarity]
      : remoteFibers.POLARITY_A
  return Array.from({ length: count }, (_, index) => ({
    main: index + 1,
    remote: remoteFiber(index + 1, count),
  }))
}

/**
 * The fibers of a smaller cable lie in the middle of the adapter, and the polarity turns the adapter
 * as a whole. A wiring of the user's own begins at the first position.
 */
export function generateCenteredMapping(
  polarity: Polarities | undefined,
  fiberCount: number,
  adapterCount: number,
  custom?: Pairs,
): Pairs {
  if (fiberCount >= adapterCount || polarity === Polarities.CUSTOM) {
    return getPolarityMapping(polarity, fiberCount, custom)
  }
  const before = Math.floor((adapterCount - fiberCount) / 2)
  return getPolarityMapping(polarity, adapterCount).slice(before, before + fiberCount)
}

/** In the user's language; empty where it is unknown. */
export const getPolarityLabel = (polarity: Polarities | undefined): string =>
  polarity && Object.hasOwn(Polarities, polarity) ? strings.AdapterPolarityScreen[polarity] : ''
