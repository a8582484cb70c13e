// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { copyTemplateJob } from '../../projects/templateJobs'
import { LimitRepo } from '../../repositories/limitRepo'
import { CommonActions, getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, until, wait } from '../../ui/testFrame'
import CertificationSelectScreen from './CertificationSelectScreen'
import LimitsScreen from './LimitsScreen'

setUpPhone()

/**
 * Kept in a constant because the tests make other jobs current; each of them can still build its
 * own job from this one.
 */
const fiberJob = CurrentProfile

/**
 * Makes the job current, opens Limits above an empty details screen and types 1 as the short loss.
 * Each test therefore starts with a change that has not been saved yet.
 */
async function open(job = fiberJob): Promise<void> {
  setCurrentProfile(job)
  const routes = {
    ProfileDetailsScreen: { load: async () => ({ default: () => null }) },
    Limits: { load: async () => ({ default: LimitsScreen }) },
    CertificationSelect: { load: async () => ({ default: CertificationSelectScreen }) },
  }
  show(<StackView routes={routes} initialRouteName="ProfileDetailsScreen" />)
  // Limits is reached from the details screen, so that the back button has a screen to return to.
  act(() => navigationRef.navigate('Limits'))
  await wait(10)
  fireEvent.change(screen.getByTestId('ShortLoss'), { target: { value: '1' } })
}

/**
 * Goes back and checks that nothing was written on the way: the folder of the projects does not
 * even exist.
 */
async function leave(): Promise<void> {
  press('BackBtnClick')
  await wait(10)
  expect(getActiveRouteName()).toBe('ProfileDetailsScreen')
  expect(await phone.files.exists('Marvex/Projects')).toBe(false)
}

test('a job that becomes current does not get what was typed for the last one', async () => {
  await open()
  // The other job allows 3 where 1 has just been typed, so the field shows which of the two jobs
  // it belongs to.
  const other = { ...fiberJob, ProfileName: 'Other', Limit: { ...fiberJob.Limit, ShortLoss: 3 } }
  act(() => setCurrentProfile(other))
  expect(screen.getByTestId<HTMLInputElement>('ShortLoss').value).toBe('3')
  await leave()
  // Leaving normally saves the draft. Had the typed 1 survived the change of job, it would have
  // ended up in this limit.
  expect(CurrentProfile.Limit).toEqual(other.Limit)
})

test('a new limit says so where it has changed how many splices the job counts', async () => {
  // Four splices are not what a newly chosen limit brings, so the first choice has to reset them.
  const ProfileLimit = { ...fiberJob.ProfileLimit, NoOfSplice: 4 }
  await open({ ...fiberJob, ProfileLimit, Cable: { ...fiberJob.Cable, PerformanceGrade: 'OM4' } })
  await LimitRepo.loadLimitCertification()
  // Opens the list of one edition, taps its first limit and returns the text of the notice, or
  // undefined if there is none. The query throws while no row is drawn, which is why the tap sits
  // inside until.
  const choose = async () => {
    const params = { standard: 'TIA', category: 'TIA-568.3-D' }
    act(() => navigationRef.dispatch(CommonActions.navigate('CertificationSelect', params)))
    await until(() => fireEvent.click(screen.getAllByTestId('CertificationListItem')[0]!))
    await wait(50)
    expect(getActiveRouteName()).toBe('Limits')
    return screen.queryByTestId('CountsReset')?.textContent
  }
  expect(await choose()).toContain('connectors and splices')
  // The first choice has already reset the counts, so the second changes none and gives no notice.
  expect(await choose()).toBeUndefined()
})

test('a copper job has no such limits, and nobody has to fill them in', async () => {
  await open()
  // The fiber fields vanish with the change of job, and the 1 typed into them must not keep the
  // user on the screen.
  act(() => setCurrentProfile(copyTemplateJob(ProfileType.LPCU)!))
  expect(textOf('EditScreen')).toBe('No Data Available')
  await leave()
})

test.each([
  [ProfileLimit_Type.Certification, 'TIA', 8, 'Loss/KM', '2.75'],
  [ProfileLimit_Type.AppCertification, '10GBASE-S', 8, 'Loss', '12.75'],
  [ProfileLimit_Type.LossBudget, 'Loss Budget', 2, 'Loss', '12.75'],
])(
  'the values of a %s limit are not taken for others',
  async (Type, Name, rows, heading, longest) => {
    const Limit = { ...fiberJob.Limit, Name }
    await open({ ...fiberJob, Limit, ProfileLimit: { ...fiberJob.ProfileLimit, Type } })
    // A loss budget has just the two wavelength losses; the other kinds add counts and losses of
    // the parts, eight fields in all.
    expect(screen.getAllByRole('textbox')).toHaveLength(rows)
    expect(screen.getByRole('heading', { level: 3 }).textContent).toBe(heading)
    // Only the length of the sample counts: "2.75" stands for 4 characters and "12.75" for 5.
    expect(screen.getByTestId<HTMLInputElement>('ShortLoss').maxLength).toBe(longest.length)
  },
)

test('a wavelength without a value can be left open', async () => {
  await open({ ...fiberJob, Limit: { ...fiberJob.Limit, LongLoss: null as never } })
  fireEvent.change(screen.getByTestId('LongLoss'), { target: { value: '-' } })
  press('BackBtnClick')
  await wait(10)
  // The typed 1 is stored as a number, while the dash stays text.
  expect(CurrentProfile.Limit).toMatchObject({ ShortLoss: 1, LongLoss: '-' })
})

// None of these is a plain whole number, yet lenient reading would make one of each: parseFloat
// takes "1-2" for 1, Number takes "1e3" for 1000, and -0.4 rounds to zero.
test.each(['1-2', '1e3', '-0.4'])('a count of "%s" is not rounded to another one', async typed => {
  await open()
  const count = screen.getByTestId<HTMLInputElement>('NoOfSplice')
  count.focus()
  fireEvent.change(count, { target: { value: typed } })
  // Losing the focus must not rewrite the text either.
  count.blur()
  press('BackBtnClick')
  await wait(10)
  // The fault keeps the user on the screen with the text as typed, and the job keeps its counts.
  expect([getActiveRouteName(), count.value]).toEqual(['Limits', typed])
  expect(CurrentProfile.ProfileLimit).toEqual(fiberJob.ProfileLimit)
})

test('who cannot lower a limit as wanted leaves it as it is', async () => {
  // With isTIAorISO set, the job's own value of 3 is the most that may be entered.
  await open({ ...fiberJob, Limit: { ...fiberJob.Limit, isTIAorISO: true, ShortLoss: 3 } })
  const enter = (value: string) =>
    fireEvent.change(screen.getByTestId('ShortLoss'), { target: { value } })
  enter('9')
  expect(textOf('PopupModal')).toMatch(/cannot be greater than 3.OK$/)
  press('errOkBtn')
  // An empty loss cannot be saved, so going back asks first. The button pressed then leaves
  // without saving, and the 3 remains.
  enter('')
  press('BackBtnClick')
  await wait(10)
  expect(textOf('PopupModal')).toContain('Exit')
  press('errCancelBtn')
  expect(getActiveRouteName()).toBe('ProfileDetailsScreen')
  expect(CurrentProfile.Limit.ShortLoss).toBe(3)
})
