/*
 * Exercises throwing away, listing, restoring and deleting for good against an in-memory platform,
 * and judges the outcome by the files, identities and queue entries that are left. Each test
 * starts with a new platform that holds project Tower with jobs J1 and J2. Helpers write further
 * projects, read folders back as sorted short paths and empty the queue into comparable lines.
 * Identity, not name, decides what joins in the bin, so many tests put a second job or project
 * under a used name and check which of the two yields the plain one.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { failAtEachOperation, readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { sanitizeFileName } from '../storage/fileNames'
import { StorageManager } from '../storage/storageManager'
import { writeLabels } from './labelFiles'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'
import { deleteRecycled, listRecycled, type Place, restoreRecycled } from './recycleBin'
import { recycleJobs, recycleProjects, recycleResults } from './recycling'
import { QueueLogManager } from './unused/queueLogManager'

const storage = new StorageManager()
let platform: MemoryPlatform

/**
 * The label is the only part that varies. `filesOf` cuts a path from `$&Pass` on, so its short
 * form ends with the label.
 */
const nameOf = (label: string) => `F1$&${label}$&Pass$&3$&5$&1000`

/**
 * Writes past the storage layer, so the file name has to be sanitized here: label `A/1` lies on
 * disk as `A_2F1`.
 */
const addResult = (job: string, label: string, mark = ''): Promise<void> => {
  const file = `${sanitizeFileName(nameOf(label))}.json`
  return platform.files.write(`Marvex/Projects/${job}/TestResults/${file}`, mark)
}

/** `mark` tells jobs from others of their names; `projectId` does so for projects. */
async function addProject(
  ProjectName: string,
  jobs: readonly string[],
  mark = '',
  projectId = ProjectName,
): Promise<void> {
  // Without an organisation, and with `IsLocal` true, `isShared` finds no sign of the cloud for a
  // local user. Deleting for good then leaves no marked name behind.
  const settings = { projectId, IsLocal: true, Users: {} }
  await storage.writeFile(settings, ActionFileType.PROJECTSETTING, { ProjectName })
  for (const ProfileName of jobs) {
    const path = { ProjectName, ProfileName }
    // The mark becomes part of the identity, J1 with `new` being `J1new`, while the folder stays
    // J1. It is added to the labels below as well, so an expected path shows whose result it is.
    const job = { ...copyTemplateJob('MMF')!, Id: `${ProfileName}${mark}`, IsLocal: true }
    await storage.writeFile({ ...job, ProfileName }, ActionFileType.JOBSETTING, path)
    await writeLabels(path, ['A/1', 'A-2'])
    await addResult(`${ProjectName}/${ProfileName}`, `A/1${mark}`)
    await addResult(`${ProjectName}/${ProfileName}`, `A-2${mark}`)
  }
}

/** All files below a folder of the app, without the results' common ending. */
const filesOf = async (folder: string): Promise<string[]> =>
  Object.keys(await readAll(platform.files, `Marvex/${folder}`).catch(() => ({}))).map(path =>
    path.slice(`Marvex/${folder}/`.length).replace(/\$&Pass.*/, ''),
  )

/**
 * Serves both kinds of record: a job has `Id`, and where that is missing the project's `projectId`
 * is taken.
 */
async function identityOf(record: string): Promise<string> {
  const { Data } = JSON.parse(await platform.files.readText(`Marvex/${record}`))
  return Data.Id ?? Data.projectId
}

/**
 * Empties the queue while reading it, so a second call tells only what was added since. Some tests
 * call it just to drop earlier entries. The loop ends only because each entry is deleted by its
 * date once it is read.
 */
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

/**
 * In the order in which `filesOf` yields them: capitals before small letters, and `A-2` before
 * `A_2F1`, because the hyphen sorts before the underscore.
 */
const ofJob = (name: string, mark = ''): string[] => [
  `${name}/CurrentLabel.json`,
  `${name}/Label.json`,
  `${name}/TestResults/F1$&A-2${mark}`,
  `${name}/TestResults/F1$&A_2F1${mark}`,
  `${name}/jobsettings.json`,
]

// The platform has to be there before `addProject` writes to it. Adding a project queues nothing,
// so tests find only the entries of what they call afterwards.
beforeEach(async () => {
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await addProject('Tower', ['J1', 'J2'])
})

const job = { ProjectName: 'Tower', ProfileName: 'J1' }
/**
 * Names as the app knows them, with the slash, and not in sorted order: `A/1` is first here, but
 * `listRecycled` answers `A-2` first. Comparisons with a list therefore sort a copy.
 */
const results = ['A/1', 'A-2'].map(nameOf)

test('a project goes to the bin, joins what was thrown away of it, and lies beside another of its name', async () => {
  // J1 goes ahead, so the bin already has a Tower of the same `projectId` when the project follows
  // with J2. Both end up in one folder.
  await recycleJobs('Tower', ['J1'])
  await recycleProjects(['Tower'])
  const first = [...ofJob('J1'), ...ofJob('J2'), 'projectsettings.json']
  expect(await filesOf('Projects')).toEqual([])
  expect(await filesOf('RecycleBin/Tower')).toEqual(first)
  // Another `projectId` makes this a different project in spite of its name. When it is thrown
  // away, the older one makes way as `Tower (2)` and the newcomer gets the plain name.
  await addProject('Tower', ['J2', 'J3'], 'new', 'Other')
  await recycleProjects(['Tower'])
  expect(await platform.files.list('Marvex/Projects')).toEqual([])
  expect(await filesOf('RecycleBin/Tower (2)')).toEqual(first)
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    ...ofJob('J2', 'new'),
    ...ofJob('J3', 'new'),
    'projectsettings.json',
  ])
  const deletion = 'Folder Deleted DELETE_CLOUD_PROJECT Projects/Tower'
  // The entry cut off is the deletion of J1. Moving the older project aside within the bin adds
  // none.
  expect((await queued()).slice(1)).toEqual([deletion, deletion])

  expect(await restoreRecycled({}, ['Tower (2)'])).toEqual([])
  expect(await filesOf('Projects/Tower (2)')).toEqual(first)
  // No live project has the identity `Tower` at this point, so the record keeps it although the
  // folder now has another name.
  expect(await identityOf('Projects/Tower (2)/projectsettings.json')).toBe('Tower')
})

// A job takes its project's settings along to the bin, a result goes without any record. Hence the
// different files expected for the two.
test.each([
  ['a job', () => recycleJobs('Tower', ['J3']), [...ofJob('J3', 'new'), 'projectsettings.json']],
  [
    'a result',
    () => recycleResults({ ...job, ProfileName: 'J3' }, [nameOf('A-2new')]),
    ['J3/TestResults/F1$&A-2new'],
  ],
])('%s never joins another project in the bin', async (_, recycle, files) => {
  await recycleProjects(['Tower'])
  await addProject('Tower', ['J3'], 'new', 'Other')
  await recycle()
  expect(await filesOf('RecycleBin/Tower')).toEqual(files)
  expect(await listRecycled({ ProjectName: 'Tower (2)' })).toEqual(['J1', 'J2'])
})

test('a job goes to the bin with the settings that its project has at first', async () => {
  await recycleJobs('Tower', ['J1'])
  // The project keeps its `projectId`, so its folder in the bin is joined; only the job is another
  // one, with identity `J1new`.
  await addProject('Tower', ['J1'], 'new')
  await recycleJobs('Tower', ['J1', 'J2'])
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    ...ofJob('J1', 'new'),
    ...ofJob('J1 (2)'),
    ...ofJob('J2'),
    'projectsettings.json',
  ])
  expect(await identityOf('RecycleBin/Tower/J1/jobsettings.json')).toBe('J1new')
  expect(await identityOf('RecycleBin/Tower/projectsettings.json')).toBe('Tower')
  // One entry from the first call and two from the second, each with the live path. That the older
  // job became `J1 (2)` in the bin is not told to the cloud.
  expect(await queued()).toEqual(
    ['J1', 'J1', 'J2'].map(job => `Folder Deleted DELETE_CLOUD_JOB Projects/Tower/${job}`),
  )
})

test('jobs that had one name are all in the bin, and each comes back as it was', async () => {
  // Each round moves the job before it to the next free name: the first ends as `J1 (2)`, `-b` as
  // `J1 (3)`, and `-c` keeps the plain name.
  for (const mark of ['', '-b', '-c']) {
    await addProject('Tower', ['J1'], mark)
    await recycleJobs('Tower', ['J1'])
  }
  const place = { ProjectName: 'Tower' }
  expect(await listRecycled(place)).toEqual(['J1', 'J1 (2)', 'J1 (3)'])
  expect(await restoreRecycled(place, ['J1 (2)'])).toEqual([])
  expect((await filesOf('Projects/Tower')).filter(path => !path.startsWith('J2'))).toEqual([
    ...ofJob('J1 (2)'),
    'projectsettings.json',
  ])
  const record = await platform.files.readText('Marvex/Projects/Tower/J1 (2)/jobsettings.json')
  // The identity is the old one, but `JobName` follows the name that the job had in the bin, so
  // that record and folder agree.
  expect(JSON.parse(record).Data).toMatchObject({ Id: 'J1', JobName: 'J1 (2)' })

  // It comes along with its project, and another one of the first name.
  await addProject('Tower', ['J1'], '-d')
  await recycleProjects(['Tower'])
  const jobs = ['J1', 'J1 (2)', 'J1 (3)', 'J1 (4)']
  expect(await listRecycled(place)).toEqual([...jobs, 'J2'])
  // `J1-d` takes the plain name, so `J1-c` has to move on. With (2) used by the job that had come
  // back and (3) by `-b`, it becomes `J1 (4)`.
  const identities = jobs.map(name => identityOf(`RecycleBin/Tower/${name}/jobsettings.json`))
  expect(await Promise.all(identities)).toEqual(['J1-d', 'J1', 'J1-b', 'J1-c'])
})

test('results of a job join none of another job in the bin', async () => {
  await recycleJobs('Tower', ['J1'])
  // As a copy has them: of the same names.
  await addProject('Tower', ['J1'])
  const record = 'Marvex/Projects/Tower/J1/jobsettings.json'
  const copy = JSON.parse(await platform.files.readText(record))
  // Only the identity is changed. Names of job and results stay equal, so nothing else can tell
  // the two jobs apart.
  await platform.files.write(record, JSON.stringify({ ...copy, Data: { ...copy.Data, Id: 'K' } }))
  await recycleResults(job, results.slice(0, 1))
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    'J1/TestResults/F1$&A_2F1',
    ...ofJob('J1 (2)'),
    'projectsettings.json',
  ])
  // The job now follows its own result, which lies in the bin without a record, and joins it
  // instead of the job that made way.
  await recycleJobs('Tower', ['J1'])
  expect(await listRecycled(job)).toEqual([...results].sort())
})

test.each([
  ['by itself', () => recycleJobs('Tower', ['J1'])],
  ['with its project', () => recycleProjects(['Tower'])],
])('a job that came back for one result joins the others in the bin %s', async (_, recycle) => {
  await recycleJobs('Tower', ['J1'])
  // Restoring one result brings the job's record back with its identity, while the bin keeps its
  // own copy. By that shared identity the two are known as one job later.
  await restoreRecycled(job, [nameOf('A-2')])
  expect(await filesOf('RecycleBin/Tower/J1/TestResults')).toEqual(['F1$&A_2F1'])
  await recycle()
  // The filter would also let `J1 (2)` through, so equality shows that no second folder came
  // about.
  expect((await filesOf('RecycleBin/Tower')).filter(path => path.startsWith('J1'))).toEqual(
    ofJob('J1'),
  )
  expect(await filesOf('Projects/Tower/J1')).toEqual([])
  expect(await listRecycled(job)).toEqual([...results].sort())
})

test('results go to the bin in the order of their selection, thousands in a few steps', async () => {
  const labels = Array.from({ length: 1000 }, (_, index) => `B-${1000 + index}`)
  for (const label of labels) await addResult('Tower/J1', label)
  let steps = 0
  // Set only after the results are written, so that just the changes made by recycling are
  // counted.
  platform.files = watchFiles(platform.files, ({ isChange }) => (steps += Number(isChange)))
  await recycleResults(job, ['A/1', ...labels].map(nameOf))
  expect(steps).toBeLessThan(20)
  // Index 3 is `A_2F1`, the one original result that was selected, and `slice(3)` drops the
  // leading `J1/`. `A-2` was not selected and stays.
  expect(await filesOf('Projects/Tower/J1')).toEqual(
    ofJob('J1')
      .toSpliced(3, 1)
      .map(path => path.slice(3)),
  )
  expect(await filesOf('RecycleBin')).toHaveLength(1001)
  const changes = await queued()
  expect(changes).toHaveLength(1001)
  // The path in the queue has the name with its slash, not the sanitized one. Upload and deletion
  // share one user action; the word `Deleted` tells them apart.
  expect(changes[0]).toBe(
    `File Deleted UPLOAD_TEST_RESULT Projects/Tower/J1/TestResults/${nameOf('A/1')}.json`,
  )
})

test.each([
  ['a project', () => recycleProjects(['Tower'])],
  ['a job', () => recycleJobs('Tower', ['J1'])],
  ['a result', () => recycleResults(job, results.slice(1))],
])('%s moves wholly or not at all, also into an older one or beside it', async (_, recycle) => {
  // The first round meets an empty bin, the second a job of the same identity to join, the third
  // one of another identity to lie beside.
  for (const mark of ['', '', 'new']) {
    await addProject('Tower', ['J1'], mark)
    // In the third round `addProject` names its results `A-2new`, so the plain one that `recycle`
    // selects has to be added.
    await addResult('Tower/J1', 'A-2')
    expect(await failAtEachOperation(platform, recycle)).toBeGreaterThan(1)
  }
})

test('what cannot be moved keeps none of the others back, and is told', async () => {
  await addProject('Other', ['J1'])
  await expect(recycleResults(job, ['gone', nameOf('A/1')])).rejects.toThrow('ENOENT')
  await expect(recycleJobs('Tower', ['gone', 'J1'])).rejects.toThrow('ENOENT')
  // Two of the three names fail, and the error has to mention the first of them.
  await expect(recycleProjects(['..', 'gone', 'Other'])).rejects.toThrow('..')
  expect(await filesOf('Projects')).toEqual(
    [...ofJob('J2'), 'projectsettings.json'].map(path => `Tower/${path}`),
  )
  // One entry each for the result, the job and project Other, which did move. A name that failed
  // leaves none.
  expect(await queued()).toHaveLength(3)
})

/**
 * Has the same order of parts as the lines from `queued`: type, action, user action, path.
 */
const created = (kind: string, path: string) => `File Created ${kind} Projects/${path}`
const uploadsOf = (job: string) =>
  results.map(name => created('UPLOAD_TEST_RESULT', `${job}/TestResults/${name}.json`)).sort()
const returnOf = (job: string) => [
  created('CREATE_CLOUD_JOB', `${job}/jobsettings.json`),
  ...uploadsOf(job),
]
const projectReturn = created('CREATE_CLOUD_PROJECT', 'Tower/projectsettings.json')

/**
 * Title, place, names, the way into the bin, and the queue entries expected on return. Only what
 * had gone is announced again: a job whose project stayed needs no project entry, and results
 * whose job stayed need only uploads.
 */
const levels: [string, Place, string[], () => Promise<void>, string[]][] = [
  [
    'a project',
    {},
    ['Tower'],
    () => recycleProjects(['Tower']),
    [projectReturn, ...returnOf('Tower/J1'), ...returnOf('Tower/J2')],
  ],
  [
    'a job',
    { ProjectName: 'Tower' },
    ['J1'],
    () => recycleJobs('Tower', ['J1']),
    returnOf('Tower/J1'),
  ],
  ['results', job, results, () => recycleResults(job, results), uploadsOf('Tower/J1')],
]

describe.each(levels)('%s in the bin', (_, place, names, recycle, entries) => {
  const readLive = () => readAll(platform.files, 'Marvex/Projects')

  let before: Record<string, string>

  beforeEach(async () => {
    before = await readLive()
    await recycle()
    // Drops the deletions just queued, so the tests below see only what restoring or deleting
    // adds.
    await queued()
  })

  test('can come back as it was, and each part goes to the cloud once', async () => {
    expect(await listRecycled(place)).toEqual([...names].sort())
    expect(await restoreRecycled(place, names)).toEqual([])
    expect(await readLive()).toEqual(before)
    // After a job came back, its project's settings still lie in the bin. `isLeft` hides that
    // folder, since the project is live and no job is left in it.
    expect(await listRecycled({})).toEqual([])
    expect((await queued()).sort()).toEqual([...entries].sort())
  })

  test('moves wholly or not at all', async () => {
    const restore = () => restoreRecycled(place, names.slice(0, 1))
    expect(await failAtEachOperation(platform, restore)).toBeGreaterThan(1)
  })

  test('never replaces what has its place', async () => {
    await addProject('Tower', ['J1'])
    const files = await readAll(platform.files)
    // The names themselves are answered, for results too: `restoreRecycled` looks for taken names
    // before it asks whether the job is another one.
    expect(await restoreRecycled(place, names)).toEqual(names)
    expect(await readAll(platform.files)).toEqual(files)
  })

  test('is deleted for good as often as it is thrown away', async () => {
    for (const _time of [1, 2]) {
      const remove = () => deleteRecycled(place, names.slice(0, 1))
      expect(await failAtEachOperation(platform, remove)).toBeGreaterThan(1)
      expect(await listRecycled(place)).toEqual(names.slice(1))
      // The cloud was told when the things were thrown away; deleting them for good adds nothing
      // to the queue.
      expect(await queued()).toEqual([])
      // In the second round `A-2` is thrown away while its former copy still lies in the bin, and
      // it must be listed only once.
      await addProject('Tower', ['J1'])
      await recycle()
      await queued()
    }
  })
})

test.each([
  ['only this phone has it', {}, 0],
  ['an organisation may have it', { organisation: 'mark' }, 1],
])('what is deleted for good leaves the phone at once when %s', async (_, settings, left) => {
  const project = { projectId: 'Tower', IsLocal: true, Users: {}, ...settings }
  await storage.writeFile(project, ActionFileType.PROJECTSETTING, { ProjectName: 'Tower' })
  await recycleResults(job, results)
  await deleteRecycled(job, results.slice(0, 1))
  expect(await listRecycled(job)).toEqual(results.slice(1))
  // Of two results one is left, plus the deleted one under its marked name where the cloud may
  // have it: 2 - 1 + 0 = 1, or 2 - 1 + 1 = 2.
  expect(await filesOf('RecycleBin')).toHaveLength(results.length - 1 + left)
})

test('what was thrown away follows its job and its project to their new names', async () => {
  await recycleResults(job, results)
  // The new name comes first, then the old one. What J1 had in the bin moves to K1, which leaves
  // J1 free there for the next job.
  await ProfileRepo.update_ProfileName('K1', 'J1', 'Tower')
  // Another job gets the old name, and loses a result, too.
  await addProject('Tower', ['J1'], 'new')
  await recycleResults(job, [nameOf('A-2new')])
  await ProjectRepo.update_proName('Mast', 'Tower')
  expect(await listRecycled({})).toEqual(['Mast'])
  expect(await listRecycled({ ProjectName: 'Mast' })).toEqual(['J1', 'K1'])
  const K1 = { ProjectName: 'Mast', ProfileName: 'K1' }
  expect(await restoreRecycled(K1, results)).toEqual([])
  expect((await filesOf('Projects/Mast')).filter(path => path.startsWith('K1'))).toEqual(
    ofJob('K1'),
  )
})

test('what another job or project left under a name stays apart when a renamed one comes to it', async () => {
  await recycleResults({ ...job, ProfileName: 'J2' }, results.slice(0, 1))
  await recycleJobs('Tower', ['J1'])
  // The bin's J2 holds a result of the renamed job and has to become J1. The other job under that
  // name makes way as `J1 (2)`.
  await ProfileRepo.update_ProfileName('J1', 'J2', 'Tower')
  expect(await filesOf('RecycleBin/Tower')).toEqual([
    'J1/TestResults/F1$&A_2F1',
    ...ofJob('J1 (2)'),
    'projectsettings.json',
  ])
  await addProject('Mast', ['J1'], 'new')
  await recycleProjects(['Mast'])
  await ProjectRepo.update_proName('Mast', 'Tower')
  expect(await listRecycled({})).toEqual(['Mast', 'Mast (2)'])
  expect(await identityOf('RecycleBin/Mast (2)/projectsettings.json')).toBe('Mast')
})

test('a result never comes back to another job of the name', async () => {
  await recycleJobs('Tower', ['J1'])
  await addProject('Tower', ['J1'], 'new')
  // The live job has results of other names, so no place is taken. The answer is the job's name
  // instead, which says that the job is the obstacle.
  expect(await restoreRecycled(job, results)).toEqual(['J1'])
  await ProfileRepo.update_ProfileName('K1', 'J1', 'Tower')
  expect(await restoreRecycled(job, results)).toEqual([])
  expect(await identityOf('Projects/Tower/J1/jobsettings.json')).toBe('J1')
})

test('what an older app left under a former name comes back beside it, with identities of its own', async () => {
  await addResult('Tower/J1', 'A-3')
  await recycleJobs('Tower', ['J1'])
  await restoreRecycled(job, results.slice(0, 1))
  // Moves the live folder alone, so the bin still has the job under J1 while its identity lives on
  // in K1.
  await platform.files.move('Marvex/Projects/Tower/J1', 'Marvex/Projects/Tower/K1')
  for (const name of [nameOf('A-2'), nameOf('A-3')]) {
    // The first result brings J1 back with a new identity, which is written to the bin's record as
    // well. Without that, the second would find a live J1 that differs from the one in the bin.
    expect(await restoreRecycled(job, [name])).toEqual([])
  }
  expect(await filesOf('Projects/Tower/J1/TestResults')).toEqual(['F1$&A-2', 'F1$&A-3'])
  expect(await identityOf('Projects/Tower/K1/jobsettings.json')).toBe('J1')
  expect(await identityOf('Projects/Tower/J1/jobsettings.json')).not.toBe('J1')

  await recycleJobs('Tower', ['J2'])
  await platform.files.move('Marvex/Projects/Tower', 'Marvex/Projects/Mast')
  await queued()
  await restoreRecycled({ ProjectName: 'Tower' }, ['J2'])
  // Not sorted, so the order counts: project, then job, then results.
  expect(await queued()).toEqual([projectReturn, ...returnOf('Tower/J2')])
  expect(await identityOf('Projects/Mast/projectsettings.json')).toBe('Tower')
  expect(await identityOf('Projects/Tower/projectsettings.json')).not.toBe('Tower')
})

test('a job that was thrown away under two names comes back with its project as two', async () => {
  await recycleJobs('Tower', ['J1'])
  const again = { ProjectName: 'Tower', ProfileName: 'J3' }
  const record = { ...copyTemplateJob('MMF')!, ProfileName: 'J3', Id: 'J1' }
  await storage.writeFile(record, ActionFileType.JOBSETTING, again)
  await recycleProjects(['Tower'])
  await restoreRecycled({}, ['Tower'])
  expect(await identityOf('Projects/Tower/J1/jobsettings.json')).toBe('J1')
  // J1 comes back first and keeps the identity; J3 finds it among `others` and gets a new one,
  // told from `J1` by its length.
  expect(await identityOf('Projects/Tower/J3/jobsettings.json')).toMatch(/^.{30}/)
})

test('a result comes back to its job also when its project has taken over another identity since', async () => {
  const record = await storage.readFile(ActionFileType.JOBSETTING, job)
  const ID = nameOf('A-9')
  const path = { ...job, TestResultName: ID }
  await storage.writeFile({ ID, ProjectProfileDetail: record }, ActionFileType.TESTRESULT, path)
  // Puts the project's settings into the bin with `projectId` Tower, which becomes the former
  // identity once `Joined` is written below.
  await recycleJobs('Tower', ['J2'])
  await recycleResults(job, [ID, nameOf('A-2')])
  await addProject('Tower', [], '', 'Joined')
  // This file holds no record of a tested job, so the differing project in the bin decides against
  // it. `A-9` names the live job's identity and is let through.
  expect(await restoreRecycled(job, [nameOf('A-2')])).toEqual(['J1'])
  expect(await restoreRecycled(job, [ID])).toEqual([])
})
