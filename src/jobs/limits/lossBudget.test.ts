/*
 * Takes the loss budget draft from opening to the stored job. The tests start from a new multimode
 * job, change the draft with text as a user types it and save. What was saved is then looked for
 * in the job in use and in the copy read back from the repository.
 */
import { describe, expect, test } from 'vitest'
import { CurrentProfile } from '../../core/currentProfile'
import type { LimitEdit } from './limitEdit'
import { beginWithNewJob, expectStored } from './limitFixture'
import { openLossBudget } from './lossBudget'

// Called at the top level, so its hook also runs before the tests inside the describe block.
beginWithNewJob()

const valuesOf = ({ draft }: LimitEdit) => draft.state.read().values

describe('a loss budget', () => {
  test('begins with the usual one, and takes the place of a certification limit', async () => {
    const { draft } = openLossBudget(CurrentProfile)
    draft.change({ LongLoss: '-' })
    expect(await draft.save()).toBe(true)
    await expectStored({
      Limit: {
        Name: 'Loss Budget',
        Standard: '',
        Type: 'OM4',
        ...{ ShortLoss: 3, LongLoss: '-', EndAdapterLoss: 0, AdapterLoss: 0, SpliceLoss: 0 },
        isTIAorISO: false,
      },
      ProfileLimit: { Type: 'Loss Budget', NoOfEndConnector: 0, NoOfAdaptor: 0, NoOfSplice: 0 },
    })
  })

  test('brings a cable into the job for whose grade no standard has a limit', async () => {
    const cable = { ...CurrentProfile.Cable, Name: 'New cable', PerformanceGrade: 'OM9' }
    await openLossBudget(CurrentProfile, cable).draft.save()
    await expectStored({ Cable: cable, Limit: { Name: 'Loss Budget' } })
  })

  test('that the job has is shown as it is', async () => {
    const first = openLossBudget(CurrentProfile)
    first.draft.change({ ShortLoss: '2.5' })
    await first.draft.save()
    // The text '2.5' comes back as a number. LongLoss is still 3, since a job that has a loss
    // budget is opened without being given a new one.
    expect(valuesOf(openLossBudget(CurrentProfile))).toMatchObject({ ShortLoss: 2.5, LongLoss: 3 })
  })

  test.each(['-2', '', '.', '3-'])('of "%s" dB is refused', async entry => {
    const before = CurrentProfile
    const { draft } = openLossBudget(before)
    draft.change({ ShortLoss: entry })
    expect(await draft.save()).toBe(false)
    expect(draft.state.read().faults).toMatchObject([{ field: 'ShortLoss' }])
    // Compares identity: a refused save must not even replace the job by an equal copy.
    expect(CurrentProfile).toBe(before)
  })
})
