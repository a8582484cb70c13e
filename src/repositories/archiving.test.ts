/*
 * Runs archiving, unarchiving and export against a phone held in memory, and compares all of its
 * files before and after. Each test starts with one project, Tower, on a new platform; further
 * projects are added where names or identities have to clash. What the cloud is to be told is read
 * from the queue's folder, which reading empties. The later tests cancel the work, save a result
 * in the midst of it, or let file operations fail one after the other, to show that a project is
 * either moved whole or left as it was.
 */
import { unzipSync } from 'fflate'
import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { DamagedZipError } from '../platform/zipReader'
import { copyTemplateJob } from '../projects/templateJobs'
import { inOneStep, StorageManager } from '../storage/storageManager'
import { archiveProject, exportProjects, listArchives, unarchiveProject } from './archiving'
import { clearUnfinished } from './copying'
import { discardExports } from './exports'
import { changeJobInTurn } from './jobFiles'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'
import { readProjectSettings, writeProjectSettings } from './projectSettings'

/**
 * Made anew before each test. The tests of failures put watched files into it for a while and have
 * to put the real ones back.
 */
let platform: MemoryPlatform

const RESULTS = 'Floor/TestResults'
/**
 * Only the label differs, so two results with one label have the same path within their projects.
 */
const resultOf = (label: string) => `F1$&${label}$&Pass$&3$&5$&1000.json`

/**
 * Floor gets two results, Roof an empty folder for them. The text of a result is the name of its
 * project, which later tells where a file came from.
 */
async function addProject(Name: string): Promise<void> {
  await ProjectRepo.createProject({ Name })
  for (const ProfileName of ['Floor', 'Roof']) {
    const job = copyTemplateJob('MMF')!
    await ProfileRepo.createProfile({ ...job, ProfileName, Project: { ...job.Project, Name } })
  }
  for (const label of ['A-1', 'A-2']) {
    await platform.files.write(`Marvex/Projects/${Name}/${RESULTS}/${resultOf(label)}`, `${Name}`)
  }
  await platform.files.makeFolder(`Marvex/Projects/${Name}/Roof/TestResults`)
}

beforeEach(async () => {
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await addProject('Tower')
})

const readProjects = () => readAll(platform.files, 'Marvex/Projects')

/**
 * Removes what it has read, so a second call answers only what was queued since the first. A
 * missing folder counts as an empty queue, and entries without Data are left out.
 */
async function takeQueue(): Promise<string[]> {
  const queue = 'Marvex/QueueLogs'
  const entries = Object.values(await readAll(platform.files, queue).catch(() => ({})))
  await platform.files.remove(queue).catch(() => {})
  const found = entries.map(text => JSON.parse(text).Data).filter(Boolean)
  return found.map(({ Action, UserAction, Path }) => [Action, UserAction, Path].join(' '))
}

test('an archived project comes back whole, and the cloud follows both ways', async () => {
  const before = await readProjects()
  await archiveProject('Tower')
  expect(await listArchives()).toEqual(['Tower'])
  expect(await platform.files.list('Marvex/Projects')).toEqual([])
  expect(await takeQueue()).toEqual(['Deleted DELETE_CLOUD_PROJECT Projects/Tower'])
  expect(await unarchiveProject('Tower')).toBe(true)
  // Holds although the settings and job records are written anew on the way back: they were local
  // before, and their identity is still free.
  expect(await readProjects()).toEqual(before)
  // Roof has no results, so an archive that kept files alone would lose this folder.
  expect(await platform.files.exists('Marvex/Projects/Tower/Roof/TestResults')).toBe(true)
  expect(await listArchives()).toEqual([])
  // The project comes first, then each job ahead of its own results. Roof has none, which makes
  // five entries.
  expect(await takeQueue()).toEqual([
    'Created CREATE_CLOUD_PROJECT Projects/Tower/projectsettings.json',
    'Created CREATE_CLOUD_JOB Projects/Tower/Floor/jobsettings.json',
    ...['A-1', 'A-2'].map(
      label => `Created UPLOAD_TEST_RESULT Projects/Tower/${RESULTS}/${resultOf(label)}`,
    ),
    'Created CREATE_CLOUD_JOB Projects/Tower/Roof/jobsettings.json',
  ])
})

test('an archive of a taken name gets another one, and each leads back to its own project', async () => {
  await archiveProject('Tower')
  await addProject('Tower')
  // Both projects would otherwise hold the text "Tower" here, and could not be told apart after
  // their return.
  await platform.files.write(`Marvex/Projects/Tower/${RESULTS}/${resultOf('A-1')}`, 'second')
  await archiveProject('Tower')
  expect(await listArchives()).toEqual(['Tower (2)', 'Tower'])
  for (const name of await listArchives()) expect(await unarchiveProject(name)).toBe(true)
  const readFirst = (name: string) =>
    platform.files.readText(`Marvex/Projects/${name}/${RESULTS}/${resultOf('A-1')}`)
  expect([await readFirst('Tower'), await readFirst('Tower (2)')]).toEqual(['Tower', 'second'])
  const path = { ProjectName: 'Tower (2)', ProfileName: 'Floor' }
  // The packed record still said "Tower"; the name within has to follow the folder.
  const job = await new StorageManager().readFile(ActionFileType.JOBSETTING, path)
  expect(job.Project.Name).toBe('Tower (2)')
})

// The archive lies on the phone as "Plan.zip.zip", and listing has to take off one ending, not
// both.
test('only the last ending is cut from the name of an archive', async () => {
  await addProject('Plan.zip')
  await archiveProject('Plan.zip')
  expect(await listArchives()).toEqual(['Plan.zip'])
  expect(await unarchiveProject('Plan.zip')).toBe(true)
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Plan.zip', 'Tower'])
})

test('nothing is unpacked over a project, nor from a damaged archive', async () => {
  await archiveProject('Tower')
  await addProject('Tower')
  const taken = await readAll(platform.files)
  expect(await unarchiveProject('Tower')).toBe(false)
  expect(await readAll(platform.files)).toEqual(taken)

  // With the name free again, unarchiving gets past its first check and as far as the damaged
  // bytes.
  await ProjectRepo.deleteID(['Tower'])
  const archive = 'Marvex/ProjectArchive/Tower.zip'
  const bytes = await platform.files.readBytes(archive)
  // Changes one byte in the middle; `with` answers a copy of the same length.
  await platform.files.write(archive, bytes.with(bytes.length >> 1, 0))
  const damaged = await readAll(platform.files)
  await expect(unarchiveProject('Tower')).rejects.toThrow(DamagedZipError)
  // What had been unpacked before the damage was noticed must be gone too.
  expect(await readAll(platform.files)).toEqual(damaged)
})

test('what comes back to a cloud that has a project of its identity is a project of its own', async () => {
  const { projectId } = await readProjectSettings('Tower')
  await archiveProject('Tower')
  await addProject('Again')
  // Gives Again the identity of the archived Tower, so that it is taken when Tower comes back.
  await writeProjectSettings('Again', { ...(await readProjectSettings('Again')), projectId })
  await unarchiveProject('Tower')
  const settings = await readProjectSettings('Tower')
  expect(settings.projectId).not.toBe(projectId)
  expect(settings.IsLocal).toBe(true)
})

describe('the project stays', () => {
  test('while it is in use', async () => {
    const before = await readAll(platform.files)
    setCurrentProfile({ ...CurrentProfile, Project: { ...CurrentProfile.Project, Name: 'Tower' } })
    await expect(archiveProject('Tower')).rejects.toThrow('in use')
    // The current job is not set by `beforeEach`, so Tower is released here for the tests that
    // follow.
    setCurrentProfile({ ...CurrentProfile, Project: { ...CurrentProfile.Project, Name: 'Other' } })
    expect(await readAll(platform.files)).toEqual(before)
  })

  test.each([
    ['archiving', archiveProject],
    ['unarchiving', unarchiveProject],
  ])('when the user cancels %s', async (_, work) => {
    // Unarchiving needs an archive first, and the files are compared from then on.
    if (work === unarchiveProject) await archiveProject('Tower')
    const before = await readAll(platform.files)
    const cancel = new AbortController()
    // Cancels at the first report of progress, while the zip is still being worked on.
    const watch = { signal: cancel.signal, onProgress: () => cancel.abort() }
    await expect(work('Tower', watch)).rejects.toThrow('abort')
    expect(await readAll(platform.files)).toEqual(before)
  })
})

test('a test that is saved while its project is packed is in the archive', async () => {
  const save = () =>
    changeJobInTurn(() =>
      inOneStep(storage =>
        storage.changer.writeText(`Projects/Tower/${RESULTS}/${resultOf('A-3')}`, 'late'),
      ),
    )
  let saving: Promise<void> | undefined
  // Only the first report starts the save. The first archive then lacks A-3, the comparison of the
  // trees notices it, and the second try packs a project that no longer changes.
  const onProgress = () => {
    saving ??= save()
  }
  await archiveProject('Tower', { onProgress })
  await saving
  await unarchiveProject('Tower')
  const late = `Marvex/Projects/Tower/${RESULTS}/${resultOf('A-3')}`
  expect(await platform.files.readText(late)).toBe('late')
})

const works = { archiving: archiveProject, unarchiving: unarchiveProject }

describe.each(['archiving', 'unarchiving'] as const)('%s leaves before or after', name => {
  // With `failing` at 3, operations 0 to 2 succeed. In the first case 3 alone fails and the code
  // can still tidy up; in the second nothing works from 3 on.
  test.each([
    ['a file operation fails', (operation: number, failing: number) => operation === failing],
    ['the app ends', (operation: number, failing: number) => operation >= failing],
  ])('wherever %s', async (_, isFailing) => {
    if (name === 'unarchiving') await archiveProject('Tower')
    // Emptied before the snapshot, so that the count at the end holds only what this work has
    // queued.
    await takeQueue()
    const { files } = platform
    const before = await readAll(files)
    let isDone = false
    let failing = 0
    // Moves the failure one operation further each round, until a round gets through. A round that
    // fails has to restore the start, from which the next one sets out.
    for (; !isDone; failing++) {
      let operation = 0
      platform.files = watchFiles(files, () => {
        if (isFailing(operation++, failing)) throw new Error('EIO')
      })
      const isTold = await works[name]('Tower').then(
        () => true,
        () => false,
      )
      // The files work again before the clearing, as they would when the app is started anew.
      platform.files = files
      await clearUnfinished()
      isDone = JSON.stringify(await readAll(files)) !== JSON.stringify(before)
      // The caller must not hear of success when nothing has moved, nor of failure when it has.
      expect(isTold, `operation ${failing}`).toBe(isDone)
      const places = [await listArchives(), await ProjectRepo.getAllProjectNames()]
      // Archived is the state after archiving is done, and also the one before unarchiving is.
      const isArchived = isDone === (name === 'archiving')
      expect(places, `operation ${failing}`).toEqual(isArchived ? [['Tower'], []] : [[], ['Tower']])
    }
    // Were no operation watched, the first round would succeed and leave `failing` at 1.
    expect(failing).toBeGreaterThan(10)
    expect(await takeQueue()).toHaveLength(name === 'archiving' ? 1 : 5)
  })
})

test('projects are exported into one file, which is gone when it is no longer needed', async () => {
  await addProject('Harbour')
  const before = await readAll(platform.files)
  const path = await exportProjects(['Tower', 'Harbour'], 'site.mvx')
  expect(path.endsWith('/site.mvx')).toBe(true)
  const found = unzipSync(await platform.files.readBytes(path))
  const names = Object.keys(await readAll(platform.files, 'Marvex/Projects'))
  // Entries of folders end in a slash and are left out. Names in the file begin at "Projects/",
  // without the app's own folder.
  expect(
    Object.keys(found)
      .filter(name => !name.endsWith('/'))
      .sort(),
  ).toEqual(names.map(name => name.slice('Marvex/'.length)).sort())
  expect(found[`Projects/Harbour/${RESULTS}/${resultOf('A-1')}`]).toEqual(
    new TextEncoder().encode('Harbour'),
  )
  await discardExports()
  expect(await readAll(platform.files)).toEqual(before)
  // One missing project refuses the whole export, and Tower is not left behind half packed.
  await expect(exportProjects(['Tower', 'Gone'], 'site.mvx')).rejects.toThrow('Gone')
  expect(await readAll(platform.files)).toEqual(before)
})
