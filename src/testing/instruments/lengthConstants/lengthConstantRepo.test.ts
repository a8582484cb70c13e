import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { ProfileRepo } from '../../../repositories/profileRepo'
import { LearnLengthConstantRepo, resetDefaultConstants } from './lengthConstantRepo'

const original = CurrentProfile
beforeEach(() => {
  useMemoryPlatform()
  setCurrentProfile(original)
})
afterEach(() => vi.restoreAllMocks())

test('a job that has learned some pairs takes the default for the others', () => {
  expect(LearnLengthConstantRepo.loadPairConstants(2)).toEqual({ pair_1_2: 50, pair_3_6: 50 })
  setCurrentProfile({ ...original, LengthConstants: { pair_1_2: 48.2 } })
  expect(LearnLengthConstantRepo.loadPairConstants()).toEqual({
    ...resetDefaultConstants(),
    pair_1_2: 48.2,
  })
})

test('learned constants are current only once the job is written', async () => {
  const learned = { ...resetDefaultConstants(), pair_4_5: 51.4 }
  vi.spyOn(ProfileRepo, 'createProfile').mockRejectedValueOnce(new Error('disk full'))
  await expect(LearnLengthConstantRepo.save(learned)).rejects.toThrow('disk full')
  expect(CurrentProfile.LengthConstants).toBeUndefined()

  await LearnLengthConstantRepo.save(learned)
  expect(CurrentProfile.LengthConstants).toEqual(learned)
  expect(CurrentProfile.jobModificationTime).toBeGreaterThan(0)
})
