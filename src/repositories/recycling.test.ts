import { beforeEach, expect, test } from 'vitest'
import { setCurrentUser } from '../core/current'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/memory'
import { failAtEachOperation, readAll, watchFiles } from '../platform/watchedFiles'
import { sanitizeFileName } from '../storage/fileNames'
import { QueueLogManager } from './queueLog'
import { recycleJobs, recycleProjects, recycleResults } from './recycling'

let platform: MemoryPlatform

const nameOf = (label: string) => `F1$&${label}$&Pass$&3$&5$&1000`

/** Each file says of which making it is. */
const write = (path: string, mark: string): Promise<void> =>
  platform.files.write(`Marvex/Projects/${path}`, mark)

const addResult = (job: string, label: string, mark = ''): Promise<void> =>
  write(`${job}/TestResults/${sanitizeFileName(nameOf(label))}.json`, mark)

async function addProject(name: string, jobs: readonly string[], mark = ''): Promise<void> {
  await write(`${name}/projectsettings.json`, mark)
  for (const job of jobs) {
    await write(`${name}/${job}/jobsettings.json`, mark)
    await addResult(`${name}/${job}`, `A/1${mark}`)
    await addResult(`${name}/${job}`, `A-2${mark}`)
  }
}

/** All files below a folder of the app, without the results' common ending. */
const filesOf = async (folder: string): Promise<string[]> =>
  Object.keys(await readAll(platform.files, `Marvex/${folder}`).catch(() => ({}))).map(path =>
    path.slice(`Marvex/${folder}/`.length).replace(/\$&Pass.*/, ''),
  )

const queued = async (): Promise<string[]> => {
  const queue = new QueueLogManager()
  const found: string[] = []
  while ((await queue.getTotalLogCount()) > 0) {
    const { Type, Action, UserAction, Path, ActionDate } = await queue.getLogFromQueue()
    found.push([Type, Action, UserAction, Path].join(' '))
    await queue.deleteLog(String(ActionDate))
  }
  return found
}

const ofJob = (name: string, mark = ''): string[] => [
  `${name}/TestResults/F1$&A-2${mark}`,
  `${name}/TestResults/F1$&A_2F1${mark}`,
  `${name}/jobsettings.json`,
]

beforeEach(async () => {
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await addProject('Tower', ['J1', 'J2'])
})

test('a project goes to the bin, and a later one of its name replaces what both have', async () => {
  await recycleProjects(['Tower'])
  expect(await filesOf('Projects')).toEqual([])
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    ...ofJob('J1'),
    ...ofJob('J2'),
    'projectsettings.json',
  ])
  await addProject('Tower', ['J2', 'J3'], 'new')
  await recycleProjects(['Tower'])
  expect(await platform.files.list('Marvex/Projects')).toEqual([])
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    ...ofJob('J1'),
    ...ofJob('J2', 'new'),
    ...ofJob('J3', 'new'),
    'projectsettings.json',
  ])
  const settings = await platform.files.readText('Marvex/RecycleBin/Tower/projectsettings.json')
  expect(settings).toBe('new')
  const deletion = 'Folder Deleted DELETE_CLOUD_PROJECT Projects/Tower'
  expect(await queued()).toEqual([deletion, deletion])
})

test('a job goes to the bin with the settings that its project has at first', async () => {
  await recycleJobs('Tower', ['J1'])
  await addProject('Tower', ['J1'], 'new')
  await recycleJobs('Tower', ['J1', 'J2'])
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    ...ofJob('J1', 'new'),
    ...ofJob('J2'),
    'projectsettings.json',
  ])
  const settings = await platform.files.readText('Marvex/RecycleBin/Tower/projectsettings.json')
  expect(settings).toBe('')
  expect(await queued()).toEqual(
    ['J1', 'J1', 'J2'].map(job => `Folder Deleted DELETE_CLOUD_JOB Projects/Tower/${job}`),
  )
})

test('results go to the bin in the order of their selection, thousands in a few steps', async () => {
  const job = { ProjectName: 'Tower', ProfileName: 'J1' }
  const labels = Array.from({ length: 1000 }, (_, index) => `B-${1000 + index}`)
  for (const label of labels) await addResult('Tower/J1', label)
  let steps = 0
  platform.files = watchFiles(platform.files, ({ isChange }) => (steps += Number(isChange)))
  await recycleResults(job, ['A/1', ...labels].map(nameOf))
  expect(steps).toBeLessThan(20)
  expect(await filesOf('Projects/Tower/J1')).toEqual(
    ofJob('J1')
      .toSpliced(1, 1)
      .map(path => path.slice(3)),
  )
  expect(await filesOf('RecycleBin')).toHaveLength(1001)
  const changes = await queued()
  expect(changes).toHaveLength(1001)
  expect(changes[0]).toBe(
    `File Deleted UPLOAD_TEST_RESULT Projects/Tower/J1/TestResults/${nameOf('A/1')}.json`,
  )
})

test.each([
  ['a project', () => recycleProjects(['Tower'])],
  ['a job', () => recycleJobs('Tower', ['J1'])],
  ['a result', () => recycleResults({ ProjectName: 'Tower', ProfileName: 'J1' }, [nameOf('A/1')])],
])('%s moves wholly or not at all, also into an older one', async (_, recycle) => {
  expect(await failAtEachOperation(platform, recycle)).toBeGreaterThan(1)
  await addProject('Tower', ['J1'], '')
  expect(await failAtEachOperation(platform, recycle)).toBeGreaterThan(1)
})

test('what cannot be moved keeps none of the others back, and is told', async () => {
  await addProject('Other', ['J1'])
  const job = { ProjectName: 'Tower', ProfileName: 'J1' }
  await expect(recycleResults(job, ['gone', nameOf('A/1')])).rejects.toThrow('ENOENT')
  await expect(recycleJobs('Tower', ['gone', 'J1'])).rejects.toThrow('ENOENT')
  await expect(recycleProjects(['..', 'gone', 'Other'])).rejects.toThrow('..')
  expect(await filesOf('Projects')).toEqual(
    [...ofJob('J2'), 'projectsettings.json'].map(path => `Tower/${path}`),
  )
  expect(await queued()).toHaveLength(3)
})
