// Which fiber of an MPO cable arrives where.
import { Polarities } from '../core/constants'
import type { FiberPair } from '../core/records'
import { strings } from '../i18n/strings'
import { remoteFibers } from '../packets/mpo'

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
