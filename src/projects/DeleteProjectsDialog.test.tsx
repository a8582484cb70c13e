// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType, Role } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { store } from '../core/store'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { changeProjectSettings } from '../repositories/projectSettings'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { DeleteProjectsDialog } from './DeleteProjectsDialog'
import { copyTemplateJob } from './templateJobs'

setUpPhone()

/**
 * Shared by all tests, so the calls are cleared before each one; otherwise a count such as "once"
 * would include earlier tests.
 */
const ends = { onClose: vi.fn(), onResume: vi.fn(), onDoneLate: vi.fn(), onOpen: vi.fn() }

/**
 * Makes the job of a project the current one, which is what the dialog compares the selected names
 * with.
 */
const enter = async (project: string) =>
  setCurrentProfile(await ProfileRepo.getProjectProfile(project, 'Job'))

/** The user has selected some of the phone's projects; Tower is in use. */
async function ask(...names: string[]): Promise<void> {
  // The dialog takes the list of all projects from the store, not from the files, so the store
  // must be filled before it is shown.
  const payload = (await ProjectRepo.getAllProjectNames()).map(Name => ({ Name }))
  store.dispatch({ type: 'SET_ALL_PROJECT_PROFILE_DATA', payload })
  show(<DeleteProjectsDialog projects={names.map(Name => ({ Name }))} {...ends} />)
  await wait(10)
}

async function choose(name: string): Promise<void> {
  fireEvent.click(screen.getByText(name))
  await wait(10)
}

beforeEach(async () => {
  vi.clearAllMocks()
  setCurrentUser({ isLocal: true })
  // Three projects, so that two can go and one still remains; each has a job that can take over.
  for (const Name of ['Harbour', 'Mill', 'Tower']) {
    await ProjectRepo.createProject({ Name })
    const job = copyTemplateJob(ProfileType.LPCU)!
    await ProfileRepo.createProfile({
      ...job,
      ProfileName: 'Job',
      Project: { ...job.Project, Name },
    })
  }
  // Harbour and Mill can go after a plain question, while Tower needs a replacement first.
  await enter('Tower')
})

test('the user sees what will go, and it goes to the recycle bin', async () => {
  await ask('Harbour', 'Mill')
  expect(textOf('PopupModal')).toMatch(/will be deleted.*Harbour.*Mill/)
  press('errOkBtn')
  await wait(10)
  expect(ends.onClose).toHaveBeenCalledTimes(1)
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Tower'])
  // The job's settings lie in the bin under their project, so the content was moved rather than
  // just dropped from the list.
  expect(await phone.files.exists('Marvex/RecycleBin/Mill/Job/jobsettings.json')).toBe(true)
})

test('the project in use makes way for the job that the user chooses', async () => {
  await ask('Tower', 'Mill')
  // First the project, then its job. No OK follows: choosing the job also starts the deletion of
  // Tower and Mill.
  await choose('Harbour')
  await choose('Job')
  expect(CurrentProfile.Project.Name).toBe('Harbour')
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Harbour'])
})

// Mill leads to the plain question and Tower to the choice of another job. The note must show in
// both, as each gets it by a different prop.
test.each(['Mill', 'Tower'])('a manager hears that colleagues keep their %s', async name => {
  const sharedfodlerurl = 'folder'
  setCurrentUser({ isLocal: false, Email: 'ann@org', role: Role.MANAGER, sharedfodlerurl })
  const createdBy = 'bob@org'
  await changeProjectSettings(name, settings => ({ ...settings, IsLocal: false, createdBy }))
  await ask(name, 'Harbour')
  expect(screen.getByRole('dialog').textContent).toContain(`Your colleagues keep: ${name}`)
})

test('a tester that brings another job keeps its project from going', async () => {
  await ask('Mill')
  // Mill was not in use when the question appeared. The change has to turn the open question into
  // the choice of another job.
  await act(() => enter('Mill'))
  await wait(10)
  expect(screen.getByRole('dialog').textContent).toContain('Mill project is currently in use')
  press('SelectionBack')
  expect(ends.onResume).toHaveBeenCalledTimes(1)
})

test('the last projects stay', async () => {
  // These are all the projects in the store, so the dialog only explains, and its OK deletes
  // nothing.
  await ask('Harbour', 'Mill', 'Tower')
  expect(textOf('PopupModal')).toContain('Unable to Delete Project')
  press('errOkBtn')
  expect(await ProjectRepo.getAllProjectNames()).toHaveLength(3)
})

// In the second case the store still lists three projects, so the dialog asks as usual, and only
// the work itself can find that Mill is the last one.
test.each([
  ['the phone fails', () => vi.spyOn(phone.files, 'apply').mockRejectedValue(new Error('EIO'))],
  ['the others have gone meanwhile', () => ProjectRepo.deleteID(['Harbour', 'Tower'])],
])('the user is told when %s, and the project stays', async (_, goWrong) => {
  await ask('Mill')
  // Comes after the dialog is shown, so that the failure hits the deletion and not the
  // preparation.
  await goWrong()
  press('errOkBtn')
  await wait(10)
  expect(textOf('PopupModal')).toContain('Something went wrong')
  // Closes the notice of the failure. That `onClose` has one call shows that the failure did not
  // close the dialog by itself.
  press('errOkBtn')
  expect(ends.onClose).toHaveBeenCalledTimes(1)
  expect(await ProjectRepo.getAllProjectNames()).toContain('Mill')
})
