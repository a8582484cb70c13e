// @vitest-environment happy-dom
// Another job may become current while a limit is being chosen for the last one.
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { CabelModel } from '../../core/records'
import { copyTemplateJob } from '../../projects/templateJobs'
import { CablesRepo } from '../../repositories/cablesRepo'
import { LimitRepo } from '../../repositories/limitRepo'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'

setUpPhone()

/**
 * The first three screens draw nothing, as they merely have to exist as places to go to. The
 * others are the real ones.
 */
const routes = {
  NewHomeScreen: { load: async () => ({ default: () => null }) },
  ProfileDetailsScreen: { load: async () => ({ default: () => null }) },
  Limits: { load: async () => ({ default: () => null }) },
  SelectCablesType: { load: () => import('../choices/SelectCablesTypeScreen') },
  CertificationSelect: { load: () => import('./CertificationSelectScreen') },
  AppNetworkCertification: { load: () => import('./AppNetworkCertificationScreen') },
  LossBudget: { load: () => import('./LossBudgetScreen') },
}

const job = copyTemplateJob(ProfileType.MMF)!
/**
 * Differs from the first job in its name alone, so whatever changes on the screen comes from the
 * switch and not from another cable or limit.
 */
const other = { ...job, ProfileName: 'Other' }

beforeEach(async () => {
  // Loads the modules beforehand, so the short waits in the tests need not cover a first import.
  await Promise.all(Object.values(routes).map(({ load }) => load()))
  await LimitRepo.loadLimitCertification()
  setCurrentProfile(job)
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
})

test('a cable that waits for a limit is not for the other job', async () => {
  const pendingCable = { Name: 'New cable', PerformanceGrade: 'OM1' } as CabelModel
  const params = { standard: 'TIA', category: 'TIA-568.3-D', pendingCable }
  act(() => navigationRef.navigate('CertificationSelect', params))
  await wait(10)
  // Asks for the row anew each time, because the list can be drawn again with other rows when the
  // job changes.
  const readFirst = () => screen.getAllByTestId('CertificationListItem')[0]
  expect(readFirst()?.textContent).toContain('OM1')
  act(() => setCurrentProfile(other))
  await wait(10)
  // OM1 was the grade of the waiting cable; OM4 is that of the other job's own.
  expect(readFirst()?.textContent).toContain('OM4')
  readFirst()?.click()
  await wait(10)
  // The limit that was pressed goes into the other job, which must keep its own cable: the waiting
  // one has been dropped.
  expect(CurrentProfile).toMatchObject({ Cable: other.Cable, Limit: { Category: 'TIA-568.3-D' } })
})

test('a cable in question is not for the other job', async () => {
  await CablesRepo.loadCable()
  act(() => navigationRef.navigate('SelectCablesType', { item: 'Generic MMF' }))
  await wait(10)
  const chooseFirst = () => act(() => screen.getAllByTestId('CableItemName')[0]!.click())
  const isAsked = () => screen.queryByTestId('PopupModal') !== null
  chooseFirst()
  expect(isAsked()).toBe(true)
  act(() => setCurrentProfile(other))
  // Checked without a wait, so the question has to vanish together with the switch. Otherwise an
  // answer could still put the cable into the wrong job.
  expect(isAsked()).toBe(false)
  await wait(10)
  // The question can be asked again for the new job, which shows that it was taken back and not
  // blocked for good.
  chooseFirst()
  expect(isAsked()).toBe(true)
})

test('an application that was chosen is not for the other job', async () => {
  const application = { LimitName: '10GBASE-SR', ShortWL: 2.6, LongWL: '-' }
  act(() => navigationRef.navigate('AppNetworkCertification', { application }))
  await wait(10)
  // Proves that the application did arrive for the first job; without this the notice below could
  // have another cause.
  expect(textOf('LimitRow')).toContain('10GBASE-SR')
  // Its own limit could not be saved as it is.
  act(() => setCurrentProfile({ ...other, Limit: { ...other.Limit, LongLoss: undefined } }))
  // The chosen application is forgotten, and the screen does not offer the other job's incomplete
  // limit for saving in its place.
  expect(textOf('Notice')).toBe('No Data Available')
  expect(screen.queryByTestId('SaveButton')).toBeNull()
  press('BackBtnClick')
  await wait(10)
  // The screen was opened straight from the first one, so going back ends there.
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})

test('a copper job cannot get a loss budget', async () => {
  act(() => navigationRef.navigate('LossBudget'))
  await wait(10)
  press('SaveButton')
  await wait(10)
  // The fiber job does get its budget, so the missing button at the end is due to the copper job.
  expect(CurrentProfile.Limit.Name).toBe('Loss Budget')
  act(() => navigationRef.navigate('LossBudget'))
  await wait(10)
  // The job changes while the screen is open. A check made just on opening would miss this.
  act(() => setCurrentProfile(copyTemplateJob(ProfileType.LPCU)!))
  expect(screen.queryByTestId('SaveButton')).toBeNull()
})
