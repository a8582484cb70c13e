import { beforeEach, describe, expect, test } from 'vitest'
import { ProfileType, UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { type CopperValues, openCopperLimits } from './copperLimits'

const { METER, FEET } = UnitOptions

let platform: MemoryPlatform

beforeEach(() => {
  platform = useMemoryPlatform()
  setCurrentProfile(copyTemplateJob(ProfileType.LPCU)!)
  setCurrentSettingsInfo({ unitValue: METER })
})

describe('what is typed', () => {
  const invalid = 'Please enter a valid number'
  test.each([
    ['0150', '150', 'Value cannot be greater than 120 m.'],
    ['000', '0', undefined],
    ['.5', '0.5', undefined],
    ['.', '0.', undefined],
    ['', '', undefined],
    ['12.3456789', '12.34567', undefined],
    ['12a', '120', invalid],
    ['1.2.3', '120', invalid],
    ['-1', '120', invalid],
  ])('"%s" becomes "%s", with the remark: %s', (typed, taken, remark) => {
    const draft = openCopperLimits(CurrentProfile)
    draft.change({ Length: typed })
    const { values, faults } = draft.state.read()
    expect([values.Length, faults[0]?.text]).toEqual([taken, remark])
  })
})

test.each<[Partial<CopperValues>, string[]]>([
  [{ Resistance: '', Length: '0.' }, ['Resistance is required', 'Value should be greater than 0']],
  [{ Resistance: '29' }, ['Value cannot be greater than 25 Ω.']],
  [{ Resistance: '29', isResistanceEnabled: false }, []],
  [{ isResistanceEnabled: false, isLengthEnabled: false, Resistance: '', Length: '' }, []],
  [{ isClassEnabled: true }, ['Cable class is required']],
  [{ isClassEnabled: true, Class: 'Item 3' }, []],
])('$0 is answered with: $1', async (entry, texts) => {
  const before = CurrentProfile
  const draft = openCopperLimits(before)
  draft.change(entry)
  expect(await draft.save()).toBe(texts.length === 0)
  expect(draft.state.read().faults.map(({ text }) => text)).toEqual(texts)
  if (texts.length > 0) expect(CurrentProfile).toBe(before)
})

test('limits that cannot be saved are not tested by', async () => {
  const before = CurrentProfile.Limit
  platform.files.apply = () => Promise.reject(new Error('full'))
  const draft = openCopperLimits(CurrentProfile)
  draft.change({ Length: '80' })
  expect(await draft.save()).toBe(false)
  expect([draft.state.read().news, CurrentProfile.Limit]).toEqual(['notSaved', before])
})

test.each([
  [METER, '120', '100.5', '100.5'],
  [FEET, '393.7008', '328.084', '100.00'],
])('lengths in %s are stored in metres', async (unitValue, shown, typed, stored) => {
  setCurrentSettingsInfo({ unitValue })
  const draft = openCopperLimits(CurrentProfile)
  expect(draft.state.read().values.Length).toBe(shown)
  draft.change({ Length: typed, isResistanceEnabled: false })
  await draft.save()
  const { Project, ProfileName } = CurrentProfile
  const job = await ProfileRepo.getProjectProfile(Project.Name, ProfileName)
  const expected = { isResistanceEnabled: false, Resistance: '25', Length: stored }
  for (const { Limit } of [CurrentProfile, job]) expect(Limit).toMatchObject(expected)
})
