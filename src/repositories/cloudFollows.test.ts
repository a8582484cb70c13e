// Every way of changing projects, jobs and results tells the cloud what to follow. Here a cloud does.
import { expect, test } from 'vitest'
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { setCurrentUser } from '../core/current'
import type { ProjectProfileModel } from '../core/records'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { readAll } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { inOneStep } from '../storage/storageManager'
import { archiveProject, unarchiveProject } from './archiving'
import { lockProject } from './locking'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { deleteRecycled, listRecycled, restoreRecycled } from './recycleBin'
import { recycleJobs, recycleProjects, recycleResults } from './recycling'
import { QueueLogManager } from './unused/queueLogManager'

/** The same numbers again for the same seed. */
function createDice(seed: number): <T>(items: readonly T[]) => T {
  let state = seed
  return items => {
    state = (state * 48271) % 2147483647
    return items[state % items.length]!
  }
}

const resultName = (label: string) => `F1$&${label}$&Pass$&3$&5$&1000`

async function addJob(Name: string, ProfileName: string): Promise<ProjectProfileModel> {
  if (!(await ProjectRepo.getAllProjectNames()).includes(Name)) {
    await ProjectRepo.createProject({ Name }, {}, { isQueued: true })
  }
  const template = copyTemplateJob('MMF')!
  template.LabelScheme.End = 'A-0002'
  const job = { ...template, ProfileName, Project: { ...template.Project, Name } }
  await ProfileRepo.createProfile(job, false, { isQueued: true })
  return job
}

async function addResult(ProjectName: string, ProfileName: string, Id: string): Promise<void> {
  const ProjectProfileDetail = await addJob(ProjectName, ProfileName)
  const path = { ProjectName, ProfileName, TestResultName: resultName(Id) }
  await inOneStep(async storage => {
    const result = { ID: path.TestResultName, Id, ProjectProfileDetail }
    await storage.writeFile(result, ActionFileType.TESTRESULT, path)
    await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path), storage)
  })
}

const projects = ['P', 'Q', 'R']
const jobs = ['J', 'K', 'L']

/** What a user may do next. Much of it is impossible at the time, and refused. */
async function doSomething(pick: ReturnType<typeof createDice>): Promise<string> {
  const [project, other, job, otherJob] = [pick(projects), pick(projects), pick(jobs), pick(jobs)]
  const label = pick(['1', '2'])
  const path = { ProjectName: project, ProfileName: job }
  const place = pick([{}, { ProjectName: project }, path])
  const steps = {
    addJob: () => addJob(project, job),
    addResult: () => addResult(project, job, label),
    addOther: () => addResult(other, otherJob, label),
    copyProject: () => ProfileRepo.copyProject(other, project, true),
    copyJob: () => ProfileRepo.profileCopy(otherJob, job, project, true),
    lock: () => lockProject(project, pick([true, false])),
    archive: () => archiveProject(project),
    unarchive: () => unarchiveProject(project),
    renameProject: () => ProjectRepo.update_proName(other, project),
    renameJob: () => ProfileRepo.update_ProfileName(otherJob, job, project),
    recycleProject: () => recycleProjects([project]),
    recycleJob: () => recycleJobs(project, [job]),
    recycleResult: () => recycleResults(path, [resultName(label)]),
    restore: async () => restoreRecycled(place, (await listRecycled(place)).slice(0, 1)),
    deleteForGood: async () => deleteRecycled(place, (await listRecycled(place)).slice(0, 1)),
  }
  const name = pick(Object.keys(steps) as (keyof typeof steps)[])
  const outcome = await steps[name]().then(
    () => 'done',
    () => 'refused',
  )
  return `${name} ${project}>${other} ${job}>${otherJob} ${label} ${JSON.stringify(place)} ${outcome}`
}

const queue = new QueueLogManager()
const { DELETED, MODIFIED } = QueueActionType

/** Works off the queue. What it is to upload may lie in the recycle bin by now, or nowhere. */
async function follow(cloud: Map<string, string>, files: Files): Promise<void> {
  while ((await queue.getTotalLogCount()) > 0) {
    const { Type, Action, Path, CloudPath, NewFolderName, ActionDate } =
      await queue.getLogFromQueue()
    const below = [...cloud].filter(([path]) => path.startsWith(`${CloudPath}/`))
    if (Type === FileFolderType.FILE && Action !== DELETED) {
      const places = [Path, Path.replace('Projects', 'RecycleBin')].map(path => `Marvex/${path}`)
      const found = (await files.exists(places[0]!)) ? places[0]! : places[1]!
      if (await files.exists(found)) cloud.set(CloudPath, await files.readText(found))
    } else {
      for (const [path] of [[CloudPath], ...below]) cloud.delete(path!)
      const renamed = CloudPath.split('/').with(-1, NewFolderName).join('/')
      for (const [path, text] of below) {
        if (Action === MODIFIED) cloud.set(renamed + path.slice(CloudPath.length), text)
      }
    }
    await queue.deleteLog(String(ActionDate))
  }
}

/** What the cloud is to have: all but the label files. */
async function readShared(files: Files): Promise<Record<string, string>> {
  const all = await readAll(files, 'Marvex/Projects')
  const shared = Object.entries(all).filter(([path]) => !path.endsWith('Label.json'))
  return Object.fromEntries(shared.map(([path, text]) => [path.slice('Marvex/'.length), text]))
}

test.each(Array.from({ length: 50 }, (_, index) => index + 1))('follows story %i', async seed => {
  const { files } = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await files.makeFolder('Marvex/Projects')
  const pick = createDice(seed)
  const cloud = new Map<string, string>()
  const story: string[] = []
  for (let step = 0; step < 60; step++) {
    story.push(await doSomething(pick))
    if (pick([true, false, false, false, false, false])) {
      story.push('sync')
      await follow(cloud, files)
    }
  }
  await follow(cloud, files)
  const live = await readShared(files)
  expect(Object.fromEntries(cloud), story.join('\n')).toEqual(live)
  const records = Object.entries(live).filter(([path]) => path.endsWith('settings.json'))
  const identities = records.map(([, text]) => {
    const { projectId, Id } = JSON.parse(text).Data
    return projectId ?? Id
  })
  expect(new Set(identities).size, story.join('\n')).toBe(identities.length)
})
