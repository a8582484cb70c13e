// An MPO tester reads the fibers of its adapter in turn, again and again.
import { readNumber } from '../core/numbers'
import type { MPOFiberNotification, ProjectProfileModel } from '../core/records'
import { generateWiremapStatusPacketData } from '../packets/mpo'
import { onTesterEvent } from './testerEvents'

type StreamJob = Pick<ProjectProfileModel, 'adapterType' | 'fiberCount' | 'wiremapConfiguration'>

/** What the tester needs for one fiber. */
export const FIBER_MS = 315
const ADAPTER = { usual: 16, largest: 32 }

/** How many positions the tester reads for a job: all of its adapter, whether they are in use or not. */
export function getStreamLength(
  { adapterType, fiberCount }: Pick<StreamJob, 'adapterType' | 'fiberCount'>,
  usual: number = ADAPTER.usual,
): number {
  const isCount = (size = 0) => Number.isInteger(size) && size > 0
  const size = [adapterType, fiberCount, usual].map(readNumber).find(isCount) ?? ADAPTER.usual
  return Math.min(size, ADAPTER.largest)
}

/** The command that has a main tester read the fibers of a job. */
export const getStreamCommand = (job: StreamJob): number[] =>
  generateWiremapStatusPacketData({
    status: 1,
    number_of_fiber: getStreamLength(job),
    sequence1: (job.wiremapConfiguration ?? []).map(({ remote }) => remote),
  })

/** Milliseconds that a test or a reference may take: three rounds, of which the first is half over. */
export const getStreamLimit = (job: StreamJob): number => getStreamLength(job) * FIBER_MS * 3 + 1000

/** The tester's last word on each fiber, in their order. */
export type MpoRound = readonly MPOFiberNotification[]

/**
 * Tells each whole round over the fibers of a job, from now on: the one under way may have begun with
 * another cable. A round that was broken off, or that was for another job, is none.
 */
export function followRounds(job: StreamJob, report: (round: MpoRound) => void): () => void {
  const length = getStreamLength(job)
  let round: MPOFiberNotification[] = []
  const isWhole = () =>
    round.length === length && round.every(({ main }, index) => main.fiber_count === index + 1)
  const subscription = onTesterEvent('MPO_WIREMAP_RAW_STATUS', reading => {
    if (reading.main.fiber_count === 1) {
      const isOver = isWhole()
      const over = round
      round = []
      if (isOver) report(over)
    }
    round.push(reading)
  })
  return () => subscription.remove()
}

/** Tells with each fiber how far the tester is, from 0 to 1, with so many whole rounds. */
export function followProgress(
  job: StreamJob,
  rounds: number,
  report: (share: number) => void,
): () => void {
  const length = getStreamLength(job)
  let heard = 0
  let total = 0
  const subscription = onTesterEvent(
    'MPO_WIREMAP_RAW_STATUS',
    ({ main: { fiber_count: fiber } }) => {
      // First comes what is left of the round under way, last the fiber with which another one begins.
      if (total === 0) total = ((length + 1 - fiber) % length) + rounds * length + 1
      heard++
      report(Math.min(1, heard / total))
    },
  )
  return () => subscription.remove()
}
