/*
 * Checks that a job's test option goes with its configuration, and that a failed save changes
 * nothing. saveConfiguration touches both CurrentProfile and the kind of reference in the store,
 * so the tests look at both after it.
 */
import { beforeEach, expect, test } from 'vitest'
import { DeviceConfigurationType, ProfileType, TestOptionType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { store } from '../../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { watchFiles } from '../../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../../projects/templateJobs'
import { getTestOptions, saveConfiguration, saveTestOption } from './testOptions'

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
const {
  SINGLEFIBER: SINGLE,
  DUPLEXFIBER_SAMEID: SAME,
  DUPLEXFIBER_SEPARATEID: SEPARATE,
  CU_T568A,
  CU_T568B,
} = TestOptionType

let phone: MemoryPlatform

beforeEach(() => {
  phone = useMemoryPlatform()
  // The store outlives a test; without the reset, a 'Loopback' from one case would be found by the
  // next.
  store.dispatch({ type: 'RESET_APP_STATE' })
})

test('a copper job has a pinout, whatever configuration it carries', () => {
  // LL would offer three options to a fiber job, but the check for copper comes first.
  const job = { ProfileType: ProfileType.CUPOE, Configuration: LL }
  expect(getTestOptions(job)).toEqual([CU_T568A, CU_T568B])
})

// Without one that goes with it, a test would give no result.
test.each([
  [LL, SINGLE, DEUD, SAME, 'Dual Ended'],
  [LL, SEPARATE, DEBD, SEPARATE, 'Dual Ended'],
  [DEBD, SEPARATE, SIMPLEX, SINGLE, 'Dual Ended'],
  [DEUD, SAME, LL, SAME, 'Loopback'],
  [SIMPLEX, SINGLE, LL, SINGLE, 'Loopback'],
])('%s with "%s" becomes %s with "%s", and a reference %s', async (...facts) => {
  // From LL with SINGLE to DEUD, the old option is not among the new ones, so the first of them,
  // SAME, replaces it. With SIMPLEX the reference is left alone, hence 'Dual Ended' from the
  // reset.
  const [before, TestOption, Configuration, fitting, setup] = facts
  setCurrentProfile({ ...copyTemplateJob(ProfileType.MMF)!, Configuration: before, TestOption })
  await saveConfiguration(Configuration)
  expect(CurrentProfile).toMatchObject({ Configuration, TestOption: fitting })
  expect(getTestOptions(CurrentProfile)).toContain(fitting)
  expect(store.getState().autoConnectInfo.selectedsetRef).toBe(setup)
})

test('what cannot be saved is not tested by', async () => {
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  const before = CurrentProfile
  phone.files = watchFiles(phone.files, ({ isChange }) => {
    if (isChange) throw new Error('full')
  })
  await expect(saveConfiguration(LL)).rejects.toThrow('full')
  await expect(saveTestOption({ TestOption: SEPARATE })).rejects.toThrow('full')
  expect(CurrentProfile).toEqual(before)
  // LL would have set 'Loopback', but the store is only told after the job has been saved.
  expect(store.getState().autoConnectInfo.selectedsetRef).toBe('Dual Ended')
})
