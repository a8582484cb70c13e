// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { createDefaultData } from '../../projects/defaultData'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { addJob } from './jobActions'
import ProfileListScreen from './ProfileListScreen'

setUpPhone()

/**
 * Renders nothing: for these two routes the tests look at the name of the active route alone.
 */
const blank = { load: async () => ({ default: () => null }) }
const routes = {
  NewHomeScreen: blank,
  ProfileDetailsScreen: blank,
  ProfileListScreen: { load: async () => ({ default: ProfileListScreen }) },
}

// Tower starts without a job, and the current job is a template's, whose project is Local Default.
// The tests below tell by that project name whether a job of Tower has become current.
beforeEach(async () => {
  setCurrentUser({ isLocal: true })
  await createDefaultData()
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  await ProjectRepo.createProject({ Name: 'Tower' })
})

/**
 * Starts on the home screen and goes on from there, so that the list has a screen beneath it to
 * which goBack can lead.
 */
async function open(itemName = 'Tower'): Promise<void> {
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(10)
  act(() => navigationRef.navigate('ProfileListScreen', { itemName }))
  await wait(300)
}

async function tap(name: string): Promise<void> {
  fireEvent.click(screen.getByText(name))
  await wait(100)
}

test('a project without jobs asks for the first one, and is left without it', async () => {
  await open()
  // The question for a first job is forced here, so its cancel goes back a screen instead of just
  // closing the dialog.
  press('generalCancelBtn')
  await wait(100)
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})

test('the jobs of a colleague are waited for, and shown as they come', async () => {
  setCurrentUser({ isLocal: false, Email: 'ann@example.com', sharedfodlerurl: 'folder' })
  // Made by somebody else, so the empty project does not ask this user for a first job.
  await ProjectRepo.createProject({ Name: 'Annex' }, {}, { createdBy: 'bob@example.com' })
  await open('Annex')
  expect(screen.queryByTestId('generalModalTextInput1')).toBeNull()
  // Added while the list is open and without its dialog, so the row has to come from a refresh of
  // the list.
  await addJob({ ProjectName: 'Annex', ProfileName: 'Roof' }, ProfileType.SMF)
  await wait(1000)
  expect(screen.getByText('Roof')).toBeTruthy()
})

test('two presses make one job, whose details open', async () => {
  await open()
  // The spaces around the name are there to be cut off: the stored job is expected as 'Floor'.
  fireEvent.change(screen.getByTestId('generalModalTextInput1'), { target: { value: ' Floor ' } })
  press('generalOkBtn')
  // Comes before the first press has been worked off. A second job, or a complaint that the name
  // is taken, would show below.
  press('generalOkBtn')
  await wait(300)
  expect(getActiveRouteName()).toBe('ProfileDetailsScreen')
  expect(await ProfileRepo.listAll('Tower')).toMatchObject([{ ProfileName: 'Floor' }])
  expect(CurrentProfile).toMatchObject({ ProfileName: 'Floor', Project: { Name: 'Tower' } })
})

test('a job that is not made is told, and no other one is opened', async () => {
  await open()
  // Replaced after the list is open, so that the set-up and the first load still work and the
  // making of the job is what fails.
  phone.files.apply = () => Promise.reject(new Error('full'))
  fireEvent.change(screen.getByTestId('generalModalTextInput1'), { target: { value: 'Floor' } })
  press('generalOkBtn')
  await wait(300)
  expect(textOf('popupErrMsg')).toBe('Something went wrong, Your Job is not created!')
  expect([getActiveRouteName(), CurrentProfile.Project.Name]).toEqual([
    'ProfileListScreen',
    'Local Default',
  ])
})

test('a lost job keeps its place among the others, and is opened once it is restored', async () => {
  for (const ProfileName of ['Floor', 'Roof']) {
    await addJob({ ProjectName: 'Tower', ProfileName }, ProfileType.SMF)
  }
  // Takes away the record of Roof but not its folder, so the job is still listed, without a
  // record.
  await phone.files.remove('Marvex/Projects/Tower/Roof/jobsettings.json')
  await open()
  await tap('Roof')
  expect(textOf('PopupModal')).toMatch(/getting job data.*Project: Tower.*Job: Roof.*Restore/)
  // Floor became current when the list opened, as the first job with a record. The tap on Roof
  // must leave that so until Roof can be read.
  expect(CurrentProfile.ProfileName).toBe('Floor')
  // One press does both: the restore, and then the opening of the restored job.
  press('errOkBtn')
  await wait(300)
  expect([getActiveRouteName(), CurrentProfile.ProfileName]).toEqual([
    'ProfileDetailsScreen',
    'Roof',
  ])
})
