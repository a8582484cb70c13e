// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { copyTemplateJob } from '../../projects/templateJobs'
import { AppCertificationNetWorkRepo } from '../../repositories/applicationRepos'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { setUpPhone, show, textOf, wait } from '../../ui/testFrame'

setUpPhone()

/**
 * Stands for screens of which only the route name matters here.
 */
const blank = { load: async () => ({ default: () => null }) }
const routes = {
  NewHomeScreen: blank,
  ProfileDetailsScreen: blank,
  AppCertiLimitList: { load: () => import('./AppCertiLimitListScreen') },
  AppNetworkCertification: { load: () => import('./AppNetworkCertificationScreen') },
}

/** The job has a cable of OM4. */
beforeEach(async () => {
  // Loads the screens and the applications beforehand, so that the short waits below need not
  // cover an import.
  const loads = Object.values(routes).map(({ load }) => load())
  await Promise.all([...loads, AppCertificationNetWorkRepo.loadNetworkAppCer()])
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  show(<StackView routes={routes} initialRouteName="ProfileDetailsScreen" />)
  await open()
})

async function open(): Promise<void> {
  act(() => navigationRef.navigate('AppCertiLimitList', { item: 'IEEE 802.3' }))
  await wait(10)
}

/** On the screen in front. */
async function tap(testID: string): Promise<string | null> {
  // Screens further down the stack can have elements with the same ID; the last one belongs to the
  // screen in front.
  fireEvent.click(screen.getAllByTestId(testID).at(-1)!)
  await wait(10)
  return getActiveRouteName()
}

async function choose(application: string): Promise<string | null> {
  fireEvent.click(screen.getByText(application))
  await wait(10)
  return getActiveRouteName()
}

test('limits for the cable stand first; one for another grade is asked about', async () => {
  // A row ends with its grade, so the last word is enough.
  const grades = screen.getAllByTestId('Application').map(row => row.textContent!.split(' ').at(-1))
  const fitting = grades.filter(grade => grade === 'OM4').length
  expect(fitting).toBeGreaterThan(1)
  // With three rows of OM4 the last must have index 2: a gap or a later OM4 would push it further
  // down.
  expect(grades.lastIndexOf('OM4')).toBe(fitting - 1)

  // The question keeps the list in front, and cancelling it leaves the user there with nothing
  // opened.
  expect(await choose('10GBASE-SR OM1')).toBe('AppCertiLimitList')
  expect(textOf('PopupModal')).toContain("made for OM1, but the job's cable is OM4")
  expect(await tap('errCancelBtn')).toBe('AppCertiLimitList')
  await choose('10GBASE-SR OM1')
  expect(await tap('errOkBtn')).toBe('AppNetworkCertification')
})

test('a limit that the job has yet to get is not lost unasked on the way home', async () => {
  const before = CurrentProfile.Limit
  expect(await choose('10GBASE-SR OM4')).toBe('AppNetworkCertification')
  // The limit is only shown and not yet saved, so the way home asks first and the route stays
  // until OK is tapped.
  expect(await tap('ProjectHomeBtn')).toBe('AppNetworkCertification')
  expect(await tap('errOkBtn')).toBe('NewHomeScreen')
  // Leaving for home has not given the limit to the job.
  expect(CurrentProfile.Limit).toEqual(before)

  await open()
  await choose('10GBASE-SR OM4')
  expect(await tap('SaveButton')).toBe('ProfileDetailsScreen')
  await open()
  await choose('10GBASE-SR OM4')
  // The same limit is now the job's own, so nothing would be lost and home opens without a
  // question.
  expect(await tap('ProjectHomeBtn')).toBe('NewHomeScreen')
})
