// @vitest-environment happy-dom
import { fireEvent } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ProjectRepo } from '../repositories/projectRepo'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { AddProjectDialog, RenameProjectDialog } from './ProjectNameDialogs'

setUpPhone()

const ends = { onClose: vi.fn(), onResume: vi.fn(), onDoneLate: vi.fn(), onOpen: vi.fn() }
beforeEach(() => vi.clearAllMocks())

async function answer(name: string): Promise<void> {
  await wait(100)
  fireEvent.change(document.querySelector('input')!, { target: { value: name } })
  press('generalOkBtn')
  press('generalOkBtn')
  await wait(100)
}

test('a new project is made once and opened; a name that cannot be taken changes nothing', async () => {
  await ProjectRepo.createProject({ Name: 'Mill' })
  const redraw = show(<AddProjectDialog projects={[]} {...ends} />)
  await answer('$&DELETED_Tower')
  expect(textOf('popupErrMsg')).toContain('Please enter a valid name')
  await answer(' Tower ')
  expect([ends.onOpen.mock.calls, ends.onClose.mock.calls]).toEqual([[['Tower']], [[]]])
  const queue = await phone.files.list('Marvex/QueueLogs')
  expect(queue).toHaveLength(1)

  redraw(<AddProjectDialog key="next" projects={[]} {...ends} />)
  await answer('Tower')
  expect(textOf('popupErrMsg')).toContain('Unique Project name')
  phone.files.apply = () => Promise.reject(new Error('full'))
  await answer('Harbour')
  expect(textOf('popupErrMsg')).toContain('Something went wrong')
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Mill', 'Tower'])
})

test('a rename that ends after its dialog was closed does not close the next one', async () => {
  await ProjectRepo.createProject({ Name: 'Tower' })
  const redraw = show(<RenameProjectDialog projects={[{ Name: 'Tower' }]} {...ends} />)
  const { apply } = phone.files
  let goOn = () => {}
  phone.files.apply = async changes => {
    await new Promise<void>(resolve => {
      goOn = resolve
    })
    return apply.call(phone.files, changes)
  }
  await answer('Harbour')
  redraw(null)
  goOn()
  await wait(100)
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Harbour'])
  expect(ends.onClose).not.toHaveBeenCalled()
  expect(ends.onDoneLate).toHaveBeenCalledTimes(1)
})
