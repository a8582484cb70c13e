// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { ActionFileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { store } from '../../core/store'
import { ProfileRepo } from '../../repositories/profileRepo'
import { recycleResults } from '../../repositories/recycling'
import { StorageManager } from '../../storage/storageManager'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import TestResultScreen from './TestResultScreen'

setUpPhone()

const blank = { load: async () => ({ default: () => null }) }
const routes = {
  NewHomeScreen: blank,
  TestResultShow: blank,
  TestResult: { load: async () => ({ default: TestResultScreen }) },
}

const template = { ...CurrentProfile, Project: { ...CurrentProfile.Project, Name: 'Tower' } }
const jobOf = (ProfileName: string) => ({ ...template, Id: ProfileName, ProfileName })

async function storeResult(ProfileName: string, Id: string): Promise<void> {
  const result = { ID: `F1$&${Id}$&Pass$&3$&5$&1000`, Id, ProjectProfileDetail: jobOf(ProfileName) }
  const place = { ProjectName: 'Tower', ProfileName }
  await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, place)
}

beforeEach(async () => {
  await storeResult('Riser', 'A')
  await storeResult('Riser', 'B')
  await storeResult('Cellar', 'A')
  await storeResult('Cellar', 'C')
  setCurrentProfile(jobOf('Riser'))
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(10)
  act(() => navigationRef.navigate('TestResult', undefined))
  await wait(300)
})

const rows = () => screen.getAllByTestId('ResultRow').map(row => row.textContent?.slice(1, 2))

async function tap(label: string): Promise<void> {
  fireEvent.click(screen.getByText(label))
  await wait(100)
}

test('a result is opened from the job in whose list it is, whatever job a tester brings', async () => {
  act(() => setCurrentProfile(jobOf('Cellar')))
  await wait(300)
  expect([rows(), textOf('jobNameValue')]).toEqual([['A', 'B'], 'Riser'])
  await tap('A')
  const { TestResults } = store.getState().projectInfo
  expect(TestResults).toMatchObject({ Id: 'A', ProjectProfileDetail: { ProfileName: 'Riser' } })
  expect(navigationRef.getCurrentRoute()).toMatchObject({
    name: 'TestResultShow',
    params: { testResultFileName: 'F1$&A$&Pass$&3$&5$&1000', job: { ProfileName: 'Riser' } },
  })

  act(() => navigationRef.goBack())
  await wait(300)
  expect([rows(), textOf('jobNameValue')]).toEqual([['A', 'C'], 'Cellar'])
})

test('one that cannot be read says so, and the others can still be opened', async () => {
  const folder = 'Marvex/Projects/Tower/Riser/TestResults'
  const [file] = await phone.files.list(folder)
  const path = file!.path
  await phone.files.write(path, (await phone.files.readText(path)).replace('Riser', 'Other'))
  await tap('A')
  expect(textOf('PopupModal')).toContain('Test result file is corrupted.')
  press('errOkBtn')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  await tap('B')
  expect(getActiveRouteName()).toBe('TestResultShow')
})

test('what a colleague deletes, adds and renames is seen while the list is open', async () => {
  const riser = { ProjectName: 'Tower', ProfileName: 'Riser' }
  await recycleResults(riser, ['F1$&A$&Pass$&3$&5$&1000'])
  await storeResult('Riser', 'D')
  await wait(3000)
  expect(rows()).toEqual(['B', 'D'])

  await ProfileRepo.createProfile(jobOf('Riser'))
  await ProfileRepo.update_ProfileName('Shaft', 'Riser', 'Tower')
  // As in the app, where it follows.
  act(() => setCurrentProfile({ ...CurrentProfile, ProfileName: 'Shaft' }))
  await storeResult('Shaft', 'E')
  await wait(3000)
  expect([rows(), textOf('jobNameValue')]).toEqual([['B', 'D', 'E'], 'Shaft'])
})
