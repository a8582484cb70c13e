// How a wiring changes when the user taps a position of one of its ends.
import { Polarities } from '../../core/constants'
import type { FiberPair } from '../../core/records'
import { getPolarityMapping } from '../polarity'

export interface Wiring {
  pairs: readonly FiberPair[]
  /** The main position that gets the next wire. */
  selected?: number
}

export type End = keyof FiberPair

const without = (pairs: readonly FiberPair[], { main, remote }: Partial<FiberPair>): FiberPair[] =>
  pairs.filter(pair => pair.main !== main && pair.remote !== remote)

/** A wire goes when either of its ends is tapped, and comes by a tap on its main and its remote end. */
function tapOwn({ pairs, selected }: Wiring, end: End, position: number): Wiring {
  if (pairs.some(pair => pair[end] === position)) {
    return { pairs: without(pairs, { [end]: position }) }
  }
  if (end === 'main') return { pairs, selected: selected === position ? undefined : position }
  if (selected === undefined) return { pairs }
  const wire = { main: selected, remote: position }
  return { pairs: [...without(pairs, wire), wire] }
}

/** The polarity leaves one wire for each position: it comes or goes. */
function tapRuled(
  { pairs }: Wiring,
  end: End,
  position: number,
  rule: readonly FiberPair[],
): Wiring {
  const wire = rule.find(pair => pair[end] === position)
  if (!wire) return { pairs }
  const isThere = pairs.some(({ main, remote }) => main === wire.main && remote === wire.remote)
  if (isThere) return { pairs: without(pairs, { main: wire.main }) }
  return { pairs: [...without(pairs, wire), wire] }
}

/** After a tap on a position of an adapter with `count` of them. The same pairs: nothing has changed. */
export const tapPosition = (
  wiring: Wiring,
  end: End,
  position: number,
  polarity: Polarities | undefined,
  count: number,
): Wiring =>
  polarity === Polarities.CUSTOM
    ? tapOwn(wiring, end, position)
    : tapRuled(wiring, end, position, getPolarityMapping(polarity, count))
