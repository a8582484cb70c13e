// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { ProjectRepo } from '../repositories/projectRepo'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { LockProjectsDialog } from './LockProjectsDialog'

setUpPhone()

const ends = { onClose: vi.fn(), onResume: vi.fn(), onDoneLate: vi.fn(), onOpen: vi.fn() }

/**
 * Asks the repository, so the tests see what was stored and not what the dialog shows.
 */
const readLocked = async () =>
  (await ProjectRepo.getAll()).filter(({ IsLock }) => IsLock).map(({ Name }) => Name)

async function select(...names: string[]): Promise<void> {
  // Read anew for each dialog, since an earlier one may have changed which projects are locked.
  const all = await ProjectRepo.getAll()
  const projects = all.filter(({ Name }) => names.includes(Name))
  show(<LockProjectsDialog projects={projects} {...ends} />)
  await wait(100)
}

beforeEach(async () => {
  vi.clearAllMocks()
  for (const Name of ['Harbour', 'Mill', 'Tower']) await ProjectRepo.createProject({ Name })
})

test('only who unlocks is asked; each project gets the other state than it had', async () => {
  await select('Harbour', 'Mill')
  // Neither was locked, so the work ran and closed the dialog without any press.
  expect([await readLocked(), ends.onClose.mock.calls.length]).toEqual([['Harbour', 'Mill'], 1])
  // Mill is locked by now, and one locked project is enough for the question. Until OK is pressed,
  // nothing changes.
  await select('Mill', 'Tower')
  expect(await readLocked()).toEqual(['Harbour', 'Mill'])
  press('errOkBtn')
  await wait(100)
  expect(await readLocked()).toEqual(['Harbour', 'Tower'])
})

test('a project that cannot be locked is named, and keeps none of the others open', async () => {
  // Only changes that touch Harbour fail; reading it still works.
  phone.files = watchFiles(phone.files, ({ isChange, paths }) => {
    if (isChange && paths.some(path => path.includes('Harbour'))) throw new Error('EIO')
  })
  await select('Harbour', 'Mill')
  expect(textOf('PopupModal')).toMatch(/Harbour.*went wrong/)
  expect(await readLocked()).toEqual(['Mill'])
})

test('a user who cancels keeps the rest as it is', async () => {
  const { apply } = phone.files
  let goOn = () => {}
  // Holds each change back until `goOn` is called, which gives the test time to cancel in the
  // middle of one.
  phone.files.apply = async changes => {
    await new Promise<void>(resolve => {
      goOn = resolve
    })
    return apply.call(phone.files, changes)
  }
  await select('Harbour', 'Mill')
  press('PleaseWaitCancel')
  // Lets the change to Harbour finish after the cancelling. It stays locked, while Mill, whose
  // turn had not come, stays open.
  goOn()
  await wait(100)
  expect([await readLocked(), ends.onClose.mock.calls.length]).toEqual([['Harbour'], 1])
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})
