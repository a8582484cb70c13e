/*
 * Checks how openApplication turns an application into a limit of the current job: which values it
 * takes over, when the name is marked as edited, and what saving stores. The tests change the
 * draft as the input fields would, with text, and then compare the stored job or the faults.
 */
import { describe, expect, test } from 'vitest'
import { CurrentProfile } from '../../core/currentProfile'
import type { AppCertificationNetWorkModel } from '../../core/records'
import { openApplication } from './applications'
import { getLimitDisplayName, type LimitEdit, openLimit } from './limitEdit'
import { beginWithNewJob, expectStored } from './limitFixture'
import { openLossBudget } from './lossBudget'

beginWithNewJob()

describe('the limit of an application', () => {
  const application: AppCertificationNetWorkModel = {
    Standard: 'IEEE 802.3',
    FiberGrade: 'OM3',
    LimitName: '10GBASE-SR',
    ShortWL: 2.6,
    LongWL: '-',
    Length: 300,
    Type: 'MMF',
  }

  test('is that of its standard, with the usual parts where a loss budget has left none', async () => {
    // A saved loss budget leaves the job without values for its parts, so the ones expected below
    // have to be filled in by openApplication.
    await openLossBudget(CurrentProfile).draft.save()
    const { draft } = openApplication(CurrentProfile, application)
    // The empty count is stored as 0 and 2.5 is rounded to 3. The end connectors are not touched
    // and get their usual 2.
    draft.change({ NoOfSplice: '', NoOfAdaptor: '2.5' })
    expect(await draft.save()).toBe(true)
    await expectStored({
      Limit: {
        Name: '10GBASE-SR',
        Standard: 'IEEE 802.3',
        Type: 'OM3',
        ProfileType: 'MMF',
        ...{ ShortLoss: 2.6, LongLoss: '-', EndAdapterLoss: 0.5, AdapterLoss: 0.75 },
        SpliceLoss: 0.3,
        isTIAorISO: false,
        IsEditedLimit: false,
      },
      ProfileLimit: {
        Type: 'App Certification',
        NoOfEndConnector: 2,
        NoOfAdaptor: 3,
        NoOfSplice: 0,
      },
    })
  })

  test('is marked while its losses are not those of the standard', async () => {
    const edit = openApplication(CurrentProfile, application)
    const name = ({ job, draft }: LimitEdit) => getLimitDisplayName(job, draft.state.read().values)
    // Neither change marks the name: the splice loss is not given by the standard, and "2.60" is
    // the same number as 2.6.
    edit.draft.change({ SpliceLoss: '9', ShortLoss: '2.60' })
    expect(name(edit)).toBe('10GBASE-SR')
    // More than the old limit allowed, which has no say any more.
    edit.draft.change({ ShortLoss: '9' })
    expect(name(edit)).toBe('#10GBASE-SR#')
    await edit.draft.save()
    // Opened again from the job, the limit keeps its mark. Opened from the application, it starts
    // with the standard's 2.6 again and has none.
    expect(name(openLimit(CurrentProfile))).toBe('#10GBASE-SR#')
    expect(name(openApplication(CurrentProfile, application))).toBe('10GBASE-SR')
  })

  test('brings a cable of its grade into the job', async () => {
    const cable = { ...CurrentProfile.Cable, Name: 'New cable', PerformanceGrade: 'OM3' }
    await openApplication(CurrentProfile, application, cable).draft.save()
    await expectStored({ Cable: cable, Limit: { Type: 'OM3' } })
  })

  test('that leaves a wavelength without any value has to get one', async () => {
    // A missing value is not the same as the dash, which leaves a wavelength open on purpose.
    // Saving returns false, and the first fault names the field.
    const { draft } = openApplication(CurrentProfile, { ...application, LongWL: undefined })
    expect([await draft.save(), draft.state.read().faults[0]?.field]).toEqual([false, 'LongLoss'])
  })
})
