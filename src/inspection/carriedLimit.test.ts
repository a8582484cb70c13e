import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Platform } from '../platform/platform'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { Profile } from './limitChoices'

let limits: typeof import('./carriedLimit')
let phone: ReturnType<typeof useMemoryPlatform>

/** As if the app had been started anew. */
async function startApp(): Promise<void> {
  vi.resetModules()
  const { setPlatform } = await import('../platform/platform')
  setPlatform(phone as unknown as Platform)
  limits = await import('./carriedLimit')
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2025, 2, 7, 23, 59), toFake: ['Date'] })
  phone = useMemoryPlatform()
  await startApp()
})
afterEach(() => vi.useRealTimers())

test('a chosen limit holds until midnight, and in another run of the app after its first inspection', async () => {
  limits.noteInspected()
  expect(await limits.carriedOverLimit()).toBeNull()
  await limits.rememberLimit(Profile.SM_APC)
  expect(await limits.carriedOverLimit()).toBe(Profile.SM_APC)

  await startApp()
  expect(await limits.carriedOverLimit()).toBeNull()
  limits.noteInspected()
  expect(await limits.carriedOverLimit()).toBe(Profile.SM_APC)

  vi.setSystemTime(new Date(2025, 2, 8, 0, 1))
  expect(await limits.carriedOverLimit()).toBeNull()
})

test('a limit that cannot be stored or read holds up nothing', async () => {
  limits.noteInspected()
  phone.keyValue.set = phone.keyValue.get = () => Promise.reject(new Error('full'))
  expect(await limits.rememberLimit(Profile.SM_APC)).toBe(false)
  expect(await limits.carriedOverLimit()).toBeNull()
})

const { MULTIMODE, SM_PC_26, SM_APC } = Profile

test.each([
  ['nothing is carried over', SM_PC_26, null, 'SINGLEMODE', SM_PC_26],
  ['both are of the kind of the job', SM_PC_26, SM_APC, 'SINGLEMODE', SM_APC],
  ['only the carried one is of another kind', SM_PC_26, MULTIMODE, ' singlemode ', SM_PC_26],
  ['the fiber itself is of another kind', SM_PC_26, SM_APC, 'MULTIMODE', SM_APC],
  ['nobody knows the kind of the job', SM_PC_26, MULTIMODE, undefined, MULTIMODE],
])('an end face begins with the right limit when %s', (_, current, carried, jobType, expected) => {
  expect(limits.resolveInitialLimit(current, carried, jobType)).toBe(expected)
})
