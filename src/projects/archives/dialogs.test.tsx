// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { watchFiles } from '../../platform/standIns/watchedFiles'
import { listArchives } from '../../repositories/archiving'
import { ProjectRepo } from '../../repositories/projectRepo'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import type { ProjectDialogProps } from '../projectList'
import { ArchiveProjectsDialog } from './ArchiveProjectsDialog'
import { ExportProjectsDialog } from './ExportProjectsDialog'

vi.mock('../../ui/navigation', async load => ({
  ...(await load<object>()),
  useNavigation: vi.fn(),
}))

setUpPhone()

const ends = { onClose: vi.fn(), onResume: vi.fn(), onDoneLate: vi.fn(), onOpen: vi.fn() }

async function ask(Dialog: (props: ProjectDialogProps) => React.ReactNode, ...names: string[]) {
  show(<Dialog projects={names.map(Name => ({ Name }))} {...ends} />)
  await wait(100)
}

beforeEach(async () => {
  vi.clearAllMocks()
  for (const Name of ['Harbour', 'Mill', 'Tower']) await ProjectRepo.createProject({ Name })
  setCurrentProfile({ ...CurrentProfile, Project: { ...CurrentProfile.Project, Name: 'Tower' } })
})

describe('to the archive', () => {
  test('never goes the project in use', async () => {
    await ask(ArchiveProjectsDialog, 'Mill', 'Tower')
    expect(textOf('PopupModal')).toContain('You can not archive current project.')
    press('errOkBtn')
    expect(ends.onClose).toHaveBeenCalledTimes(1)
    expect(await listArchives()).toEqual([])
  })

  test('go all that can; of the others the user hears', async () => {
    phone.files = watchFiles(phone.files, ({ name, paths }) => {
      if (name === 'readBytes' && paths[0]!.includes('Harbour')) throw new Error('EIO')
    })
    await ask(ArchiveProjectsDialog, 'Harbour', 'Mill')
    press('ArchiveProject')
    await wait(100)
    expect(textOf('PopupModal')).toMatch(/Harbour.*went wrong/)
    expect(textOf('PopupModal')).not.toContain('Mill')
    press('errOkBtn')
    expect(ends.onClose).toHaveBeenCalledTimes(1)
    expect(await listArchives()).toEqual(['Mill'])
    expect(await ProjectRepo.getAllProjectNames()).toEqual(['Harbour', 'Tower'])
  })

  test('goes nothing more once the user cancels', async () => {
    const { append } = phone.files
    let goOn = () => {}
    phone.files.append = async (...piece) => {
      await new Promise<void>(resolve => {
        goOn = resolve
      })
      return append(...piece)
    }
    await ask(ArchiveProjectsDialog, 'Harbour', 'Mill')
    press('ArchiveProject')
    await wait(100)
    press('PleaseWaitCancel')
    phone.files.append = append
    goOn()
    await wait(100)
    expect(ends.onClose).toHaveBeenCalledTimes(1)
    expect(screen.queryByTestId('PopupModal')).toBeNull()
    expect(await listArchives()).toEqual([])
    expect(await ProjectRepo.getAllProjectNames()).toHaveLength(3)
  })
})

describe('an export', () => {
  const enter = async (name: string) => {
    fireEvent.change(document.querySelector('input')!, { target: { value: name } })
    press('generalOkBtn')
    await wait(100)
  }
  const exported = 'Marvex/temp/exports/site.mvx'

  test('needs a possible name, goes to another app and leaves nothing behind', async () => {
    await ask(ExportProjectsDialog, 'Mill')
    await enter('site/1')
    expect(textOf('popupErrMsg')).toContain('valid name')
    await enter('site')
    expect(phone.share.shared).toEqual([exported])
    expect(ends.onClose).toHaveBeenCalledTimes(1)
    expect(await phone.files.exists(exported)).toBe(false)
  })

  test('stays where the other app may still read it', async () => {
    phone.share.isReadLater = true
    await ask(ExportProjectsDialog, 'Mill')
    await enter('site')
    expect(ends.onClose).toHaveBeenCalledTimes(1)
    expect(await phone.files.exists(exported)).toBe(true)
  })

  test('that took long waits for another tap', async () => {
    phone.share.isTapped = false
    await ask(ExportProjectsDialog, 'Mill')
    await enter('site')
    expect(textOf('PopupModal')).toContain('site.mvx')
    expect([phone.share.shared, await phone.files.exists(exported)]).toEqual([[], true])
    press('errOkBtn')
    await wait(100)
    expect(phone.share.shared).toEqual([exported])
    expect(ends.onClose).toHaveBeenCalledTimes(1)
  })

  test('says which project is no longer there', async () => {
    await ask(ExportProjectsDialog, 'Mill', 'Gone')
    await enter('site')
    expect(textOf('PopupModal')).toMatch(/Failed to export.*Gone/)
    expect(textOf('PopupModal')).not.toContain('Mill')
    expect(phone.share.shared).toEqual([])
  })
})
