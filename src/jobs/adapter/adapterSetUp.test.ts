import { beforeEach, expect, test } from 'vitest'
import { Polarities, ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { ProjectProfileModel } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import {
  type AdapterSetUp,
  chooseAdapter,
  choosePolarity,
  countFibers,
  findNearestAdapterType,
  openSetUp,
  readSetUp,
  wireByHand,
} from './adapterSetUp'

const { POLARITY_A, POLARITY_B, CUSTOM } = Polarities

let platform: MemoryPlatform

beforeEach(() => {
  platform = useMemoryPlatform()
  setCurrentProfile(copyTemplateJob(ProfileType.MPOF)!)
})

/** "12 B 8: 3-10 4-9 …": the adapter, the polarity, the fibers and their wires. */
const tell = (setUp: AdapterSetUp): string => {
  const wires = setUp.wiremapConfiguration.map(({ main, remote }) => `${main}-${remote}`)
  const polarity = setUp.polarityType.replace('POLARITY_', '')
  return `${setUp.adapterType} ${polarity} ${setUp.fiberCount}: ${wires.join(' ')}`
}

const straight = (first: number, last: number): string =>
  Array.from({ length: last - first + 1 }, (_, i) => `${first + i}-${first + i}`).join(' ')

test.each<[string, Partial<ProjectProfileModel>, string]>([
  ['a job without any', {}, `12 A 8: ${straight(3, 10)}`],
  [
    'more fibers than positions',
    { fiberCount: 20, adapterType: 12 },
    `12 A 12: ${straight(1, 12)}`,
  ],
  ['unreadable counts', { fiberCount: 'x' as never, adapterType: 40 }, '32 A 1: 16-16'],
  [
    'wires of its own, unsorted',
    {
      polarityType: CUSTOM,
      wiremapConfiguration: [2, 1].map(main => ({ main, remote: 3 - main })),
    },
    '12 CUSTOM 8: 1-2 2-1',
  ],
  ['its own wiring without a wire', { polarityType: CUSTOM }, '12 CUSTOM 8: '],
])('%s opens', (_, job, expected) => {
  expect(tell(readSetUp(job))).toBe(expected)
})

test('the wires follow what is chosen, until the user makes them', () => {
  const twelve = chooseAdapter(readSetUp(CurrentProfile), 12)
  expect(tell(twelve)).toBe(`12 A 12: ${straight(1, 12)}`)
  const eight = countFibers(twelve, 8)
  expect(tell(eight)).toBe(`12 A 8: ${straight(3, 10)}`)
  expect(tell(countFibers(twelve, 0))).toBe('12 A 1: 6-6')
  expect(tell(countFibers(twelve, 40))).toBe(tell(twelve))
  const reversed = choosePolarity(eight, POLARITY_B)
  expect(tell(reversed)).toBe('12 B 8: 3-10 4-9 5-8 6-7 7-6 8-5 9-4 10-3')

  const own = choosePolarity(reversed, CUSTOM)
  expect(own.wiremapConfiguration).toEqual(reversed.wiremapConfiguration)
  const wired = wireByHand(own, [...own.wiremapConfiguration.slice(6), { main: 1, remote: 2 }])
  expect(tell(wired)).toBe('12 CUSTOM 3: 1-2 9-4 10-3')
  expect(tell(countFibers(wired, 6))).toBe(`12 CUSTOM 6: ${straight(1, 6)}`)
  expect(tell(choosePolarity(wired, POLARITY_A))).toBe('12 A 3: 5-5 6-6 7-7')
  const empty = wireByHand(reversed, [])
  expect(tell(empty)).toBe('12 B 0: ')
})

test.each([
  [1, 8],
  [9, 12],
  [24, 24],
  [33, 32],
])('a cable of %i fibers needs an adapter of %i', (fibers, size) => {
  expect(findNearestAdapterType(fibers)).toBe(size)
})

test('the job keeps its wiring until the new one is on disk', async () => {
  const before = CurrentProfile
  const draft = openSetUp(before)
  draft.change(choosePolarity(draft.state.read().values, POLARITY_B))
  const { apply } = platform.files
  platform.files.apply = () => Promise.reject(new Error('full'))
  expect(await draft.save()).toBe(false)
  expect([draft.state.read().news, CurrentProfile]).toEqual(['notSaved', before])

  platform.files.apply = apply
  expect(await draft.save()).toBe(true)
  const { Project, ProfileName } = CurrentProfile
  const stored = await ProfileRepo.getProjectProfile(Project.Name, ProfileName)
  for (const job of [CurrentProfile, stored]) {
    expect(job).toMatchObject({ polarityType: POLARITY_B, customWiremap: [] })
    expect(job.wiremapConfiguration![0]).toEqual({ main: 1, remote: 16 })
  }

  draft.change(choosePolarity(draft.state.read().values, CUSTOM))
  await draft.save()
  expect(CurrentProfile.customWiremap).toEqual(CurrentProfile.wiremapConfiguration)
})
