import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { buyPhone, type StartPhone, tellStory } from './standIns/story'

// By hand: `STORIES=1000 PHONES=5 npx vitest run src/sync/stories.test.ts`. The log of a story that fails
// says what everybody did; `SEED=7 STORIES=1 RESULT=3` also tells where its third result went. With
// `ROLES=1` all have the rights of an organisation's members, with `OWNER=1` the first phone is that of a
// Google Drive's owner.
const { STORIES = 20, SEED = 1, PHONES = 2, RESULT, ROLES, OWNER } = process.env

const phones: StartPhone[] = []

beforeAll(async () => {
  while (phones.length < Number(PHONES)) phones.push(await buyPhone())
  vi.useFakeTimers({ toFake: ['Date'] })
}, 60_000)
afterEach(() => {
  vi.setSystemTime('2026-01-05T08:00:00Z')
})

const seeds = Array.from({ length: Number(STORIES) }, (_, index) => Number(SEED) + index)

test.each(seeds)('story %i loses nothing', async seed => {
  const log: string[] = []
  const followed = RESULT && `$&${RESULT}$&Pass`
  const faults = await tellStory(phones, {
    seed,
    isOneDrive: seed % 2 === 0,
    areRightsReal: Boolean(ROLES),
    hasOwner: Boolean(OWNER) || seed % 4 === 1,
    log,
    followed,
  })
  expect(faults, log.join('\n')).toEqual([])
})
