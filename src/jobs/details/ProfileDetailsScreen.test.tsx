// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ProfileType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { ProjectProfileModel } from '../../core/records'
import { watchFiles } from '../../platform/standIns/watchedFiles'
import { saveCurrentJob } from '../../projects/currentJob'
import { copyTemplateJob, initializeDefaultFiberLimits } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { persistCurrentLabel } from '../../testRun/labelAdvance'
import { navigationRef, useNavigation } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { returnToJob } from '../returnToJob'
import ProfileDetailsScreen from './ProfileDetailsScreen'

setUpPhone()

const folder = 'Marvex/Projects/Tower 7/Floor 2'
const jobFile = `${folder}/jobsettings.json`
/**
 * Asks the repository and not CurrentProfile, so a change made in memory alone does not pass for a
 * saved one.
 */
const readStored = () => ProfileRepo.getProjectProfile('Tower 7', 'Floor 2')
/**
 * The folder may not exist yet, which counts as nothing queued.
 */
const countQueued = async () =>
  (await phone.files.exists('Marvex/QueueLogs'))
    ? (await phone.files.list('Marvex/QueueLogs')).length
    : 0

/**
 * The names have to agree with `folder` above, since the tests reach the job's files by that path.
 */
const jobOf = (type: ProfileType, ProfileName: string): ProjectProfileModel => {
  const job = copyTemplateJob(type)!
  return { ...job, ProfileName, Project: { ...job.Project, Name: 'Tower 7' } }
}

/**
 * An editor reduced to its way back: the button saves nothing and just calls returnToJob.
 */
const Editor = () => {
  const navigation = useNavigation()
  return (
    <button type="button" data-testid="Saved" onClick={() => returnToJob(navigation)}>
      Save
    </button>
  )
}
/**
 * Routes load their screens lazily, so a component is wrapped as a module with a default export.
 */
const load = (Screen: () => React.ReactNode) => ({ load: async () => ({ default: Screen }) })
const blank = load(() => null)

/** Over a test that goes on. */
async function open(changes: Partial<ProjectProfileModel> = {}): Promise<void> {
  // Writes the job's file before the screen opens. It is not queued, so that countQueued later
  // counts only what the test itself has caused.
  await saveCurrentJob(changes, { isQueued: false })
  const routes = {
    TestScreen: blank,
    NewHomeScreen: blank,
    ProfileListScreen: blank,
    ProfileDetailsScreen: load(ProfileDetailsScreen),
    Limits: load(Editor),
  }
  // The stack is built one screen at a time, with TestScreen at the bottom as a test under way
  // would leave it.
  show(<StackView routes={routes} initialRouteName="TestScreen" />)
  act(() => navigationRef.navigate('NewHomeScreen'))
  act(() => navigationRef.navigate('ProfileDetailsScreen'))
  // Gives the lazily loaded screen time to appear before the first tap.
  await wait(50)
}

async function tap(testID: string): Promise<void> {
  press(testID)
  await wait(50)
}

const stack = () => navigationRef.getRootState()?.routes.map(({ name }) => name) ?? []
const beneath = ['TestScreen', 'NewHomeScreen']

/**
 * Reading still works; only changes throw. A test that wants to write again keeps the earlier
 * `phone.files` and puts it back.
 */
const refuseWrites = () => {
  phone.files = watchFiles(phone.files, ({ isChange }) => {
    if (isChange) throw new Error('full')
  })
}

beforeEach(async () => {
  await initializeDefaultFiberLimits()
  setCurrentProfile(jobOf(ProfileType.MMF, 'Floor 2'))
})
// The signed-in user is shared by all tests, so one who is in the cloud must not stay for the
// next.
afterEach(() => setCurrentUser({ isLocal: true }))

test('editors lead back to it, and Back to the jobs of its project; a running test stays', async () => {
  await open()
  // The second round shows that the way back leaves a screen from which the editor opens again,
  // with nothing piled up in the stack.
  for (const _ of [1, 2]) {
    await tap('JobLimit')
    expect(stack()).toEqual([...beneath, 'ProfileDetailsScreen', 'Limits'])
    await tap('Saved')
    expect(stack()).toEqual([...beneath, 'ProfileDetailsScreen'])
  }
  await tap('BackBtnClick')
  // The list takes the place of the job's details, while the two screens beneath stay. It is told
  // the project by `itemName`.
  expect(stack()).toEqual([...beneath, 'ProfileListScreen'])
  expect(navigationRef.getCurrentRoute()?.params).toEqual({ itemName: 'Tower 7' })
})

test('only a limit that was changed is called edited', async () => {
  const { Limit, LabelScheme } = CurrentProfile
  // None of this counts as an edit: the limit equals its own OriginalValues, and another label
  // scheme or operator is an ordinary setting.
  await open({
    Limit: { ...Limit, isTIAorISO: true, OriginalValues: Limit },
    LabelScheme: { ...LabelScheme, Name: '#A#' },
    OperatorDetails: { userName: '#5', email: '' },
  })
  const rows = ['JobLimit', 'JobLabels', 'JobOperator']
  const edited = () => rows.filter(row => textOf(row)?.includes('Edited'))
  expect(edited()).toEqual([])
  // The spread carries OriginalValues along, so the new ShortLoss now differs from the one kept
  // there.
  const lowered = { ...CurrentProfile.Limit, ShortLoss: 0.1 }
  await act(() => saveCurrentJob({ Limit: lowered }))
  expect(edited()).toEqual(['JobLimit'])
})

test('a locked job can be read, and says why it cannot be changed', async () => {
  setCurrentUser({ isLocal: false, role: Role.VIEWER, Email: 'ann@example.com' })
  await open({ IsLocal: false, IsLock: true })
  expect(textOf('Remark')).toContain('Locked by a manager')
  // These rows remain buttons although the job is locked, so `disabled` is what has to stop a tap.
  for (const row of ['JobLimit', 'JobOperator', 'restrDefaultBtn']) {
    expect(screen.getByTestId<HTMLButtonElement>(row).disabled).toBe(true)
  }
  // Leaving is still possible: the home button removes the details and ends at NewHomeScreen.
  await tap('ProjectHomeBtn')
  expect(stack()).toEqual(beneath)
})

test('a job whose file is damaged is shown as it is known, and comes back so', async () => {
  await saveCurrentJob({ Operator: 'Ann' })
  // Cuts the file off in the middle of its JSON, while CurrentProfile still holds the whole job.
  await phone.files.write(jobFile, '{"Version":')
  // The screen is shown without `open`, which would save the job first and so repair the file.
  const routes = { ProfileDetailsScreen: load(ProfileDetailsScreen), NewHomeScreen: blank }
  show(<StackView routes={routes} initialRouteName="ProfileDetailsScreen" />)
  await wait(50)
  expect(textOf('JobLimit')).toContain('MultiMode REF Grade')
  // Looking at the job must not write over the damaged file; that waits until the user has
  // confirmed.
  expect(await phone.files.readText(jobFile)).toBe('{"Version":')
  await tap('RestoreLostJob')
  await tap('errOkBtn')
  expect(screen.queryByTestId('RestoreLostJob')).toBeNull()
  expect(await readStored()).toMatchObject({ Operator: 'Ann', Id: CurrentProfile.Id })
})

test('a typed operator is kept with the job and sent to the cloud, once there is a name', async () => {
  await open()
  await tap('JobOperator')
  const type = (value: string) =>
    fireEvent.change(screen.getByTestId('OperatorName'), { target: { value } })
  // Two spaces are trimmed to nothing, so the popup asks for a name and saves nothing.
  type('  ')
  await tap('errOkBtn')
  expect(textOf('PopupModal')).toContain('Please Enter Operator Name.')
  type(' Ann ')
  const { files } = phone
  refuseWrites()
  await tap('errOkBtn')
  expect(textOf('PopupModal')).toContain('went wrong')
  // The failed save must not leave the new name in memory either.
  expect(CurrentProfile.Operator).toBe('Default')
  phone.files = files
  // The popup has kept the typed name, so a second OK is enough.
  await tap('errOkBtn')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  expect(textOf('JobOperator')).toBe('Operator Ann-')
  const operator = { Operator: 'Ann', OperatorDetails: { userName: 'Ann', email: '' } }
  expect(await readStored()).toMatchObject(operator)
  // Exactly one: neither the refused name nor the failed save has queued anything.
  expect(await countQueued()).toBe(1)
})

test('a member is chosen by name', async () => {
  setCurrentUser({ isLocal: false, role: Role.MANAGER, Email: 'ann@example.com' })
  await open({ OperatorDetails: { userName: 'Bob', email: 'bob@example.com' } })
  await tap('JobOperator')
  // Bob has an e-mail and is thus a member, so the list is shown without a text field.
  expect(screen.queryByTestId('OperatorName')).toBeNull()
  const choices = screen.getAllByTestId('OperatorChoice')
  // textContent joins name and e-mail without a space. The first member's name is her own e-mail,
  // which is shown as 'You'.
  expect(choices.map(choice => choice.textContent)).toEqual([
    'Youann@example.com',
    'Bobbob@example.com',
    'Other',
  ])
  fireEvent.click(choices[2]!)
  expect(screen.getByTestId<HTMLInputElement>('OperatorName').value).toBe('')
  fireEvent.click(choices[0]!)
  await tap('errOkBtn')
  // What is kept is the member's name, not the 'You' on the screen. Here name and e-mail are the
  // same, so it appears twice.
  expect(CurrentProfile.Operator).toBe('ann@example.com (ann@example.com)')
})

test('a restored job has the settings of a new one, and keeps what makes it this job', async () => {
  const Cable = { ...CurrentProfile.Cable, Name: 'Blue trunk' }
  const OperatorDetails = { userName: 'Ann', email: 'a@b.c' }
  // The new list has more labels, among them that of the next test.
  const LabelScheme = { ...CurrentProfile.LabelScheme, End: 'A-0009' }
  await open({ Cable, Operator: 'Ann', OperatorDetails, LabelScheme })
  // Moves the job on to a label of its own, so that the restored job can be seen to keep it.
  await persistCurrentLabel('A-0007', CurrentProfile)
  // The result has to survive the restoring, the logo has to go.
  await phone.files.write(`${folder}/TestResults/one.json`, '{}')
  await phone.files.write(`${folder}/companyLogo.png`, '')
  const before = CurrentProfile
  const { files } = phone
  // First the restoring fails, and neither memory nor file may differ from `before` afterwards.
  refuseWrites()
  await tap('restrDefaultBtn')
  expect(textOf('PopupModal')).toContain('Tower 7: Floor 2')
  await tap('errOkBtn')
  expect(textOf('PopupModal')).toContain('went wrong')
  expect(CurrentProfile).toEqual(before)
  phone.files = files
  expect(await readStored()).toEqual(before)

  // A test is being saved just now.
  void persistCurrentLabel('A-0008', CurrentProfile)
  // The label 'A-0008' is still being saved when OK is pressed. Restoring must not bring back
  // 'A-0007', which `before` has, or the next test would use a label twice.
  await tap('errOkBtn')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  const { Id, Operator } = before
  // The cable 'Blue trunk' is replaced by that of the template, whereas the Id, the operator and
  // the current label are kept.
  const kept = { Id, Operator, OperatorDetails, LabelScheme: { CurrentLabel: 'A-0008' } }
  expect(await readStored()).toMatchObject({ ...kept, Cable: { Name: 'MultiMode OM4' } })
  expect(textOf('JobCable')).toContain('MultiMode OM4')
  expect(await phone.files.exists(`${folder}/TestResults/one.json`)).toBe(true)
  expect(await phone.files.exists(`${folder}/companyLogo.png`)).toBe(false)
  // Only the successful restoring is queued, and only once.
  expect(await countQueued()).toBe(1)
})
