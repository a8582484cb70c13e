// How a cable at the tester is wired, and which polarity that is.
import { Polarities } from '../core/constants'
import type { FiberPair } from '../core/records'
import type { MPOWireRow } from './mpoRows'
import { generateCenteredMapping } from './polarity'

export interface CableWiring {
  /** Undefined when no fiber arrives. */
  polarity: Polarities | undefined
  fiberCount: number
  mapping: readonly FiberPair[]
}

type Row = Pick<MPOWireRow, 'main_fiber' | 'remote_fiber'>

/** The first that fits is meant: of a single fiber nobody can tell. */
const rules = [Polarities.POLARITY_A, Polarities.POLARITY_B, Polarities.POLARITY_C] as const

/** `rows` are those of a whole round, in the order of their main fibers. */
export function detectCablePolarity(rows: readonly Row[]): CableWiring {
  const connected = rows.flatMap(({ main_fiber: main, remote_fiber: remote }) =>
    main && remote ? [{ main, remote }] : [],
  )
  const fiberCount = connected.at(-1)?.main ?? 0
  if (fiberCount === 0) return { polarity: undefined, fiberCount, mapping: [] }

  const open = new Set(rows.filter(row => !row.remote_fiber).map(row => row.main_fiber))
  for (const polarity of rules) {
    const ruled = generateCenteredMapping(polarity, fiberCount, fiberCount)
    if (connected.every(({ main, remote }) => ruled[main - 1]?.remote === remote)) {
      return { polarity, fiberCount, mapping: ruled.filter(({ main }) => !open.has(main)) }
    }
  }
  return { polarity: Polarities.CUSTOM, fiberCount, mapping: connected }
}
