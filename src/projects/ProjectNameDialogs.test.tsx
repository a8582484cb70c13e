// @vitest-environment happy-dom
import { fireEvent } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProjectRepo } from '../repositories/projectRepo'
import { phone, press, setUpPhone, show, wait } from '../ui/testFrame'
import { RenameProjectDialog } from './ProjectNameDialogs'

setUpPhone()

test('a rename that ends after its dialog was closed does not close the next one', async () => {
  await ProjectRepo.createProject({ Name: 'Tower' })
  const ends = { onClose: vi.fn(), onDoneLate: vi.fn(), onResume: vi.fn(), onOpen: vi.fn() }
  const redraw = show(<RenameProjectDialog projects={[{ Name: 'Tower' }]} {...ends} />)
  await wait(100)
  const field = document.querySelector('input')!
  fireEvent.change(field, { target: { value: 'Harbour' } })
  const { apply } = phone.files
  let goOn = () => {}
  phone.files.apply = async changes => {
    await new Promise<void>(resolve => {
      goOn = resolve
    })
    return apply.call(phone.files, changes)
  }
  press('generalOkBtn')
  await wait(100)
  redraw(null)
  goOn()
  await wait(100)
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Harbour'])
  expect(ends.onClose).not.toHaveBeenCalled()
  expect(ends.onDoneLate).toHaveBeenCalledTimes(1)
})
