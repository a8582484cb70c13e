// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProfileType } from '../core/constants'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { ProjectProfileSelectionModel } from './ProjectProfileSelectionModel'
import { copyTemplateJob } from './templateJobs'

setUpPhone()

const onSelect = vi.fn()
const onCancel = vi.fn()

const jobOf = (project: string, name: string) => {
  const job = copyTemplateJob(ProfileType.LPCU)!
  return { ...job, ProfileName: name, Project: { ...job.Project, Name: project } }
}

const rows = () => screen.queryAllByTestId('SelectionRow').map(({ textContent }) => textContent)

async function choose(name: string): Promise<void> {
  fireEvent.click(screen.getByText(name))
  await wait(10)
}

async function goBack(): Promise<void> {
  press('SelectionBack')
  await wait(10)
}

async function open(props: Partial<Parameters<typeof ProjectProfileSelectionModel>[0]>) {
  for (const Name of ['Empty', 'Harbour', 'Tower']) await ProjectRepo.createProject({ Name })
  for (const name of ['Floor 1', 'Floor 10', 'Floor 2'])
    await ProfileRepo.createProfile(jobOf('Harbour', name))
  vi.clearAllMocks()
  show(<ProjectProfileSelectionModel onSelect={onSelect} onCancel={onCancel} {...props} />)
  await wait(10)
}

test('a job is chosen after its project, and only once', async () => {
  let finish = () => {}
  onSelect.mockImplementationOnce(() => new Promise<void>(resolve => (finish = resolve)))
  await open({ excludeList: ['Tower'] })
  expect(rows()).toEqual(['Empty', 'Harbour'])
  await choose('Empty')
  expect(textOf('Notice')).toContain('No Data Available')
  await goBack()
  await choose('Harbour')
  expect(rows()).toEqual(['Floor 1', 'Floor 2', 'Floor 10'])
  await choose('Floor 2')
  await choose('Floor 1')
  await goBack()
  const job = expect.objectContaining({ ProfileName: 'Floor 2' })
  expect(onSelect.mock.calls).toEqual([['Harbour', job]])
  finish()
  await wait(10)
  await goBack()
  await goBack()
  expect(onCancel).toHaveBeenCalledTimes(1)
})

test('where a job is sought, one at hand comes without its project, another with it', async () => {
  const data = [jobOf('Tower', 'Cellar'), jobOf('Tower', 'Roof')]
  await open({ data, excludeList: ['Roof'], isProfileSelection: true })
  expect(rows()).toEqual(['Cellar'])
  await choose('Cellar')
  await goBack()
  await choose('Harbour')
  await choose('Floor 1')
  const chosen = onSelect.mock.calls.map(([project, job]) => [project, job.ProfileName])
  expect(chosen).toEqual([
    ['', 'Cellar'],
    ['Harbour', 'Floor 1'],
  ])
})

test('where the only job goes, another project is offered first, with its job of that name', async () => {
  const data = [jobOf('Tower', 'Floor 1')]
  const names = { projectName: 'Tower', excludeList: ['Floor 1'] }
  await open({ data, ...names, isProfileSelection: true })
  expect(rows()).toEqual(['Empty', 'Harbour'])
  await choose('Harbour')
  await choose('Floor 1')
  expect(onSelect.mock.calls[0]).toMatchObject(['Harbour', { Project: { Name: 'Harbour' } }])
})

test('a job that is about to go is not found by way of its project, either', async () => {
  const data = [jobOf('Harbour', 'Floor 1'), jobOf('Harbour', 'Floor 2')]
  const names = { projectName: 'Harbour', excludeList: ['Floor 1'] }
  await open({ data, ...names, isProfileSelection: true })
  await goBack()
  await choose('Harbour')
  expect(rows()).toEqual(['Floor 2', 'Floor 10'])
})
