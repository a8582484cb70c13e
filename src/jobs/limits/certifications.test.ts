import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { CabelModel } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { LimitRepo } from '../../repositories/limitRepo'
import { chooseLimit, findCategories, findLimits, findStandards, isLimitOf } from './certifications'

const { MMF, SMF, ATF, LPCU, MPOF } = ProfileType

const header =
  'Limit Name,Standard,Type,End Adapter Loss,Adapter Loss,Splice Loss,Loss 850/1310,Loss 1300/1550,Category'

const ownLimits = [
  'One,House,OM4,0.5,0.5,0.2,3,1,',
  'Two,House,OM4,0.5,0.5,0.2,3,1,Halls',
  'Three,House,OM4,0.5,0.5,0.2,3,1,Other',
]

beforeEach(async () => {
  setCurrentProfile(copyTemplateJob(MMF)!)
  const phone = useMemoryPlatform()
  await phone.files.write('Marvex/MASTER/Limits/own.csv', [header, ...ownLimits].join('\n'))
  await LimitRepo.loadLimitCertification()
  await vi.waitFor(async () => expect(await findStandards()).toContain('House'))
})

const cableOf = (PerformanceGrade: string) => ({ PerformanceGrade }) as CabelModel

test('limits without a category stand among the others', async () => {
  const categories = await findCategories('House')
  const names = categories.map(({ name, limits }) => [name, ...limits.map(({ Name }) => Name)])
  expect(names).toEqual([
    ['Other', 'One', 'Three'],
    ['Halls', 'Two'],
  ])
})

test.each([
  [MMF, undefined, ['OM4']],
  [MMF, ' om1 ', ['OM1']],
  [ATF, undefined, ['OM4']],
  [SMF, undefined, ['OS2']],
  [MPOF, undefined, ['OS2']],
  [MPOF, 'OM3', ['OM3']],
  // Limits of another family, and a cable of no grade.
  [SMF, 'OM3', []],
  [SMF, '', ['OS2']],
  [LPCU, undefined, []],
])('a %s job with a new cable of grade %j takes limits for %o', async (type, grade, expected) => {
  setCurrentProfile(copyTemplateJob(type)!)
  const cable = grade === undefined ? undefined : cableOf(grade)
  const categories = await findCategories('TIA', cable)
  const grades = categories.flatMap(({ limits }) => limits.map(({ Type }) => Type))
  expect([...new Set(grades)]).toEqual(expected)
})

test('a limit enters the job together with the cable that waits for it', async () => {
  const { Limit, ProfileLimit } = CurrentProfile
  setCurrentProfile({
    ...CurrentProfile,
    Limit: { ...Limit, CappedLimitMax: Limit, isMPOLengthLimitEnabled: true, MPOLengthLimit: '90' },
    ProfileLimit: { ...ProfileLimit, NoOfSplice: 4 },
  })
  const cable = cableOf('OM1')
  const [limit] = await findLimits('TIA', 'TIA-568.3-D', cable)
  await chooseLimit(limit!, cable)
  expect(CurrentProfile).toMatchObject({
    Cable: cable,
    ProfileLimit: { Type: ProfileLimit_Type.Certification, NoOfEndConnector: 2, NoOfSplice: 0 },
  })
  // What an MPO job judges besides its losses has nothing to do with the standard.
  expect(CurrentProfile.Limit).toEqual({
    ...limit,
    isTIAorISO: true,
    isMPOLengthLimitEnabled: true,
    MPOLengthLimit: '90',
  })
  expect(isLimitOf(CurrentProfile, limit!)).toBe(true)
})

test.each([
  ['TIA', true],
  ['ISO/IEC', true],
  ['House', false],
])('what %s allows cannot be raised: %s', async (standard, isCapped) => {
  const [category] = await findCategories(standard)
  await chooseLimit(category!.limits[0]!)
  expect(CurrentProfile.Limit.isTIAorISO).toBe(isCapped)
})
