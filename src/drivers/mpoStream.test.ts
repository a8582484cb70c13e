import { expect, test } from 'vitest'
import { decodeMpoWiremapCommand } from '../packets/mpo'
import {
  followProgress,
  followRounds,
  getStreamCommand,
  getStreamLength,
  getStreamLimit,
} from './mpoStream'
import { raiseTesterEvent } from './testerEvents'

test.each([
  [{ adapterType: 12, fiberCount: 8 }, 12],
  [{ fiberCount: 24 }, 24],
  [{ adapterType: 0, fiberCount: 1.5 }, 16],
  [{ adapterType: 40 }, 32],
])('for %j the tester reads %i fibers', (job, length) => {
  expect(getStreamLength(job)).toBe(length)
})

test('the tester is told where each fiber of the job should arrive', () => {
  const wiremapConfiguration = [3, 4, 5].map(main => ({ main, remote: main + 1 }))
  const job = { adapterType: 8, wiremapConfiguration }
  const { status, number_of_fiber, sequence1 } = decodeMpoWiremapCommand(getStreamCommand(job))
  expect([status, number_of_fiber, sequence1.slice(0, 4)]).toEqual([1, 8, [4, 5, 6, 0]])
  expect(getStreamLimit(job)).toBe(8560)
})

test('only whole rounds over the fibers of the job are told', () => {
  const heard: number[] = []
  // What a fiber meets tells one round from the other here.
  const end = followRounds({ adapterType: 3 }, ([first]) => heard.push(first!.remote.fiber_count))
  const read = (remote: number, ...fibers: number[]) => {
    for (const fiber of fibers) {
      raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', {
        main: { fiber_count: fiber },
        remote: { fiber_count: remote },
      })
    }
  }
  read(10, 2, 3)
  read(11, 1, 2, 3)
  // Broken off, with a reading missing, and of another job.
  read(12, 1, 2)
  read(13, 1, 3)
  read(14, 1, 2, 3, 4)
  read(15, 1, 2, 3)
  expect(heard).toEqual([11])
  read(16, 1)
  expect(heard).toEqual([11, 15])
  end()
  read(17, 2, 3, 1)
  expect(heard).toEqual([11, 15])
})

test.each([
  [1, 9],
  [3, 11],
])('from fiber %i on, two rounds over four fibers are over after %i readings', (first, count) => {
  const shares: number[] = []
  const end = followProgress({ adapterType: 4 }, 2, share => shares.push(share))
  for (let index = 0; index < count; index++) {
    const main = { fiber_count: ((first - 1 + index) % 4) + 1 }
    raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', { main, remote: { fiber_count: 0 } })
  }
  end()
  expect([shares[0], shares.at(-2)! < 1, shares.at(-1)]).toEqual([1 / count, true, 1])
})
