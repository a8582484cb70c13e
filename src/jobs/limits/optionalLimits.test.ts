/*
 * Covers the limits on length, delay and delay skew of an MPO job: how typed text is tidied, in
 * which form a length is stored, and when saving is refused. The tests get their draft from one
 * helper, which first sets the unit and the current job that the draft reads. Saved values are
 * looked for both in the current job and in the repository.
 */
import { beforeEach, expect, test } from 'vitest'
import { ProfileType, UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { LimitModel } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { type OptionalLimits, openOptionalLimits } from './optionalLimits'

const { METER, FEET } = UnitOptions

let platform: MemoryPlatform

/**
 * The settings must be in place before the draft is opened, because the stored length is turned
 * into the user's unit at that moment.
 */
function open(limit: Partial<LimitModel> = {}, unitValue: UnitOptions = METER) {
  setCurrentSettingsInfo({ unitValue })
  const job = copyTemplateJob(ProfileType.MPOF)!
  setCurrentProfile({ ...job, Limit: { ...job.Limit, ...limit } })
  return openOptionalLimits(CurrentProfile)
}

beforeEach(() => {
  platform = useMemoryPlatform()
})

test.each([
  ['', ''],
  ['-5', '5'],
  ['1.2.3', '1.23'],
  ['007', '7'],
  ['000', '0'],
  ['.5', '0.5'],
  ['.', '0.'],
  ['123456789', '12345678'],
])('"%s" becomes "%s" while it is typed', (typed, taken) => {
  // The limit is switched on first, as the text of a limit that the same entry switches off would
  // be emptied.
  const draft = open({ isMPODelayLimitEnabled: true })
  draft.change({ MPODelayLimit: typed })
  expect(draft.state.read().values.MPODelayLimit).toBe(taken)
})

const length = (MPOLengthLimit: string) => ({ isMPOLengthLimitEnabled: true, MPOLengthLimit })

test.each<[string, UnitOptions, Partial<LimitModel>, string, Partial<OptionalLimits>, string]>([
  ['in metres as typed', METER, {}, '', length('12.50'), '12.50'],
  ['in feet as metres', FEET, {}, '', length('100'), '30.47999902464003'],
  ['as it was where nobody changes it', FEET, length('100'), '328.08', {}, '100'],
  ['with a comma as it was', METER, length('12,50'), '12.5', {}, '12,50'],
  ['not at all once it is off', METER, length('9'), '9', { isMPOLengthLimitEnabled: false }, ''],
])('a length is stored %s', async (_, unit, limit, shown, entry, stored) => {
  const draft = open(limit, unit)
  expect(draft.state.read().values.MPOLengthLimit).toBe(shown)
  // The shown text is entered again, so a field that was touched but reads the same still counts
  // as unchanged. Stored '12,50' is shown as '12.5' and must stay '12,50'.
  draft.change({ MPOLengthLimit: shown, ...entry })
  expect(await draft.save()).toBe(true)
  const { Project, ProfileName } = CurrentProfile
  const job = await ProfileRepo.getProjectProfile(Project.Name, ProfileName)
  for (const { Limit } of [CurrentProfile, job]) {
    expect(Limit).toMatchObject({ MPOLengthLimit: stored, MPODelayLimit: '' })
  }
})

test('a limit that is on needs a value, and the job keeps its old ones until all are saved', async () => {
  // Zero is as little a value as none at all, so both limits are reported, in the order of the
  // table in optionalLimits.
  const draft = open({ ...length('0'), isMPODelaySkewLimitEnabled: true })
  const before = CurrentProfile
  expect(await draft.save()).toBe(false)
  expect(draft.state.read().faults.map(({ field }) => field)).toEqual([
    'MPOLengthLimit',
    'MPODelaySkewLimit',
  ])
  draft.change({ MPOLengthLimit: '5', MPODelaySkewLimit: '0.5' })
  expect(draft.state.read().faults).toEqual([])
  // Lets the write fail after the values have passed the check. The current job must then still
  // equal the one from before.
  platform.files.apply = () => Promise.reject(new Error('full'))
  expect(await draft.save()).toBe(false)
  expect([draft.state.read().news, CurrentProfile]).toEqual(['notSaved', before])
})
