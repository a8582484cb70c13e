import { beforeEach, describe, expect, test } from 'vitest'
import { ProfileLimit_Type } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { LimitModel, ProfileLimitModel } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { ProfileRepo } from '../../repositories/profileRepo'
import { getLimitDisplayName, type LimitValues, openLimit } from './limitEdit'

const job = CurrentProfile
const losses = {
  ShortLoss: 3.5,
  LongLoss: 1.5,
  EndAdapterLoss: 0.75,
  AdapterLoss: 0.75,
  SpliceLoss: 0.3,
}
const tia: LimitModel = { Name: 'TIA grade', Standard: 'TIA', Type: 'OM1', ...losses }
const other: LimitModel = { ...tia, Name: 'House grade', Standard: 'ISO/IEC' }
const application: LimitModel = { ...other, Name: '10GBASE-S', isTIAorISO: false }
const budget: LimitModel = { ...application, Name: 'Loss Budget', Standard: '' }

const kindOf = (limit: LimitModel): ProfileLimit_Type => {
  if (limit.Name === budget.Name) return ProfileLimit_Type.LossBudget
  const isApplication = limit.Name.includes(application.Name)
  return isApplication ? ProfileLimit_Type.AppCertification : ProfileLimit_Type.Certification
}

let phone: MemoryPlatform

beforeEach(() => {
  phone = useMemoryPlatform()
})

/** Makes a job with the limit the current one, and opens it for editing. */
function open(limit: LimitModel, counts: Partial<ProfileLimitModel> = {}) {
  const ProfileLimit = { ...job.ProfileLimit, Type: kindOf(limit), ...counts }
  setCurrentProfile({ ...job, Limit: limit, ProfileLimit })
  return reopen()
}

function reopen() {
  const edit = openLimit(CurrentProfile)
  const { state } = edit.draft
  return {
    draft: edit.draft,
    values: () => state.read().values,
    told: () => state.read().faults[0]?.text,
    name: () => getLimitDisplayName(edit.job, state.read().values),
  }
}

const readStored = () => ProfileRepo.getProjectProfile(job.Project.Name, job.ProfileName)

const numbers = 'Please fill in all values in numbers.'
const negatives = 'Negative values are not allowed.'

test.each<[Partial<LimitValues>, string | undefined, LimitModel?]>([
  [{ ShortLoss: '-' }, undefined],
  [{ LongLoss: '-0.5' }, negatives],
  [{ SpliceLoss: '-' }, numbers],
  [{ SpliceLoss: '0.' }, numbers],
  [{ SpliceLoss: '.3' }, numbers],
  [{ SpliceLoss: '1e-1' }, numbers],
  [{ NoOfSplice: '' }, numbers],
  [{ NoOfSplice: '2.6' }, undefined],
  [{ NoOfSplice: '-1', SpliceLoss: '' }, negatives],
  [{ ShortLoss: '' }, numbers, budget],
  // A loss budget does not show its parts, so nobody could mend them.
  [{ NoOfSplice: '' }, undefined, budget],
])('$0 is answered with: $1', async (entry, text, limit = other) => {
  const { draft, told } = open(limit)
  draft.change(entry)
  const before = CurrentProfile
  expect([await draft.save(), told()]).toEqual([text === undefined, text])
  if (text) expect(CurrentProfile).toBe(before)
})

test('a wavelength without a value has to get one', async () => {
  const { draft, told } = open({ ...other, LongLoss: null as never })
  expect([await draft.saveChanges(), told()]).toEqual([false, numbers])
})

test.each([
  ['the standard', tia, '0.3', '0.4', 'Value cannot be greater than 0.3.'],
  ['a standard that was recognised', { ...other, isTIAorISO: true }, '0.3', '0.4', '0.3'],
  ['another standard', other, '0.3', '0.4', undefined],
  ['an application', application, '0.3', '99', undefined],
])('what %s allows', (_, limit, allowed, tooHigh, text) => {
  const { draft, values, told } = open(limit)
  draft.change({ SpliceLoss: allowed })
  expect([values().SpliceLoss, told()]).toEqual([allowed, undefined])
  draft.change({ SpliceLoss: tooHigh })
  expect(values().SpliceLoss).toBe(text ? allowed : tooHigh)
  expect(told() ?? '').toContain(text ?? '')
})

test('a value that was lowered can be raised again, up to that of the chosen limit', async () => {
  const first = open(tia)
  first.draft.change({ SpliceLoss: '0.1' })
  await first.draft.save()
  const { draft, told, name } = reopen()
  expect(name()).toBe('#TIA grade#')
  draft.change({ SpliceLoss: '0.30' })
  expect([told(), name()]).toEqual([undefined, 'TIA grade'])
  draft.change({ SpliceLoss: '0.31' })
  expect(told()).toBe('Value cannot be greater than 0.3.')
  await draft.save()
  expect((await readStored()).Limit).toMatchObject({ Name: 'TIA grade', IsEditedLimit: false })
})

test.each<[LimitModel, Partial<LimitValues>, string]>([
  [tia, { SpliceLoss: '0.2' }, '#TIA grade#'],
  [tia, { ShortLoss: '3.50', NoOfSplice: '4' }, 'TIA grade'],
  [other, { ShortLoss: '2' }, 'House grade'],
  [application, { ShortLoss: '2' }, '#10GBASE-S#'],
  [application, { SpliceLoss: '0.2' }, '10GBASE-S'],
  [{ ...application, Name: '#10GBASE-S#', OriginalValues: losses }, {}, '10GBASE-S'],
  [budget, { ShortLoss: '2' }, 'Loss Budget'],
])('a limit with $1 is called $2', async (limit, entry, expected) => {
  const { draft, name } = open(limit)
  draft.change(entry)
  expect(name()).toBe(expected)
  await draft.save()
  expect(CurrentProfile.Limit.Name).toBe(expected)
})

describe('a save', () => {
  test('puts numbers into the job, in memory and on disk, and keeps the rest', async () => {
    const { draft } = open({ ...tia, EditedLimitFields: [] })
    draft.change({ ShortLoss: '2.5', LongLoss: '-', NoOfAdaptor: '2.5', NoOfSplice: '1.4' })
    await draft.save()
    const expected = {
      Limit: {
        ...tia,
        Name: '#TIA grade#',
        ShortLoss: 2.5,
        LongLoss: '-',
        isTIAorISO: true,
        IsEditedLimit: true,
        OriginalValues: losses,
        CappedLimitMax: { ...tia, EditedLimitFields: [] },
      },
      ProfileLimit: { ...job.ProfileLimit, NoOfAdaptor: 3, NoOfSplice: 1 },
    }
    for (const { Limit, ProfileLimit } of [CurrentProfile, await readStored()]) {
      expect({ Limit, ProfileLimit }).toEqual(expected)
    }
  })

  test('of a loss budget makes the job one that is graded by it', async () => {
    const { draft } = open(budget, { Type: ProfileLimit_Type.Certification, NoOfEndConnector: 0 })
    draft.change({ ShortLoss: '2' })
    await draft.save()
    expect(CurrentProfile).toMatchObject({
      Limit: { ShortLoss: 2, OriginalValues: null },
      ProfileLimit: { Type: 'Loss Budget', NoOfEndConnector: 0 },
    })
  })

  test('that fails leaves the job its old limit, and the typed values to be tried again', async () => {
    const { draft, values } = open(tia)
    await draft.save()
    const stored = await readStored()
    const { apply } = phone.files
    phone.files.apply = () => Promise.reject(new Error('full'))
    draft.change({ SpliceLoss: '0.1' })
    expect(await draft.save()).toBe(false)
    expect(draft.state.read()).toMatchObject({ news: 'notSaved', isSaving: false })
    expect([CurrentProfile.Limit, values().SpliceLoss]).toEqual([stored.Limit, '0.1'])
    phone.files.apply = apply
    expect(await draft.save()).toBe(true)
    expect((await readStored()).Limit.SpliceLoss).toBe(0.1)
  })
})
