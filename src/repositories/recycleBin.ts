// What the recycle bin holds, and how it comes back.
import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, UserAction } from '../core/constants'
import { newIdentity } from '../core/identity'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { convertJobToProfile } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { copies, listedFolders } from '../storage/filePlaces'
import type { ParentModal } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { isOtherInBin, type Level, parseRecord, placesOf } from './binPlaces'
import { changeInGroups, inGroups, type Progress } from './inGroups'
import {
  type JobPath,
  listJobs,
  pathOfJob,
  type ResultPath,
  readSoundRecords,
  withNamesOf,
} from './jobFiles'
import { updateLabelFiles } from './labelFiles'
import { listProjectIdentities } from './projectRepo'
import { readProjectSettings } from './projectSettings'
import { type FilePath, fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { moveEach, moveInTurn, RESULTS_AT_ONCE, replaceEach } from './recycling'
import { removeFileExtension } from './resultNames'

const { JOBSETTING, PROJECTSETTING, TESTRESULT } = ActionFileType
const { RECYCLEDJOBS, RECYCLEDPROJECTS, RECYCLEDTESTRESULT } = ActionFileType
const { RESTORECURRENTLABEL, RESTOREJOBSETTING, RESTORELABELS, RESTOREPROJECTSETTING } =
  ActionFileType

/** A job, whose results are meant; a project, whose jobs are; or neither, for all projects. */
export type Place = Partial<JobPath>

export const levelOf = ({ ProjectName, ProfileName }: Place): Level =>
  ProfileName ? 'result' : ProjectName ? 'job' : 'project'

const levels = {
  project: { part: 'ProjectName', live: PROJECTSETTING, recycled: RECYCLEDPROJECTS },
  job: { part: 'ProfileName', live: JOBSETTING, recycled: RECYCLEDJOBS },
  result: { part: 'TestResultName', live: TESTRESULT, recycled: RECYCLEDTESTRESULT },
} as const

const pathIn = (place: Place, name: string): FilePath => ({
  ...place,
  [levels[levelOf(place)].part]: name,
})

const exists = MarvexFileManager.folderExists

// What is there

async function list(place: Place, where: 'live' | 'recycled'): Promise<string[]> {
  const storage = new StorageManager()
  const kind = levels[levelOf(place)][where]
  if (place.ProfileName) {
    const files = await storage.getFileList(kind, place)
    return files.map(({ name }) => removeFileExtension(name))
  }
  if (!(await exists(listedFolders[kind]!(place)))) return []
  return (await storage.getFolderList(kind, place)).map(({ name }) => name)
}

/** What was deleted for good stays in the bin until the cloud has followed. */
const isDeleted = (name: string): boolean => name.includes(Name.LocalPDeleted)

const readIdentity = (kind: ActionFileType, path: ParentModal): Promise<unknown> =>
  new StorageManager().readFile(kind, path).then(
    record => (record as { Id?: string } | undefined)?.Id,
    // No job, or none that can be told from others.
    () => undefined,
  )

const listUndeleted = async (place: Place): Promise<string[]> =>
  (await list(place, 'recycled')).filter(name => !isDeleted(name))

/** What a folder held may have come back singly; the folder itself then is of no use any more. */
async function isLeft(path: FilePath): Promise<boolean> {
  if (path.ProfileName) {
    const recycled = await readIdentity(RESTOREJOBSETTING, path)
    if (recycled && recycled !== (await readIdentity(JOBSETTING, path))) return true
    return (await listUndeleted(path)).length > 0
  }
  if (!(await exists(placesOf('project', path)[0]))) return true
  for (const name of await listUndeleted(path)) if (await isLeft(pathIn(path, name))) return true
  return false
}

/** Names of what can come back. */
export async function listRecycled(place: Place): Promise<string[]> {
  const names = await listUndeleted(place)
  if (place.ProfileName) return names
  const areLeft = await Promise.all(names.map(name => isLeft(pathIn(place, name))))
  return names.filter((_, index) => areLeft[index])
}

// Coming back

/** Where a file lies in the bin, and where it comes back to. */
const wayBack = (kind: ActionFileType, path: FilePath) =>
  copies[kind]!.map(place => place(path)) as [from: string, to: string]

/**
 * Brings a record back as that of something new to the cloud. What has been renamed since has kept the
 * identity; the record then gets one of its own, also in the bin if the rest stays there. Answers its
 * identity; undefined when the bin has no sound record.
 */
async function bringRecord(
  storage: StorageManager,
  kind: typeof RESTOREPROJECTSETTING | typeof RESTOREJOBSETTING,
  path: FilePath,
  taken: readonly unknown[],
  isWhole: boolean,
): Promise<unknown> {
  const [from, to] = wayBack(kind, path)
  const file = (await exists(from)) && parseRecord(await MarvexFileManager.readFile(from))
  if (!file) return undefined
  const identity = kind === RESTOREJOBSETTING ? 'Id' : 'projectId'
  const known = file.Data[identity]
  const isTaken = !known || taken.includes(known)
  const own = isTaken ? { ...file.Data, [identity]: newIdentity() } : file.Data
  if (isTaken && !isWhole) await storage.changer.writeFile(from, { ...file, Data: own })
  const Data = {
    ...own,
    IsLocal: true,
    // In the bin it may have made way for another one.
    ...(kind === RESTOREJOBSETTING && { JobName: path.ProfileName }),
  }
  await storage.changer.writeFile(to, { ...file, Data })
  return own[identity]
}

/** Has a project for what comes back. Without settings in the bin it gets new ones. */
async function bringProject(
  storage: StorageManager,
  ProjectName: string,
  isWhole = false,
): Promise<void> {
  const path = { ProjectName }
  const kind = RESTOREPROJECTSETTING
  if (await exists(wayBack(kind, path)[1])) return
  if (!(await bringRecord(storage, kind, path, await listProjectIdentities(), isWhole))) {
    await storage.writeFile(await readProjectSettings(ProjectName), PROJECTSETTING, path)
  }
  await queueChange(fileChange(UserAction.CREATE_CLOUD_PROJECT, path), storage)
}

async function listJobIdentities(job: JobPath): Promise<unknown[]> {
  const hasProject = await exists(placesOf('project', job)[0])
  const paths = hasProject ? await listJobs(job.ProjectName) : []
  const jobs = await readSoundRecords(paths)
  return jobs.map(other => other?.Id)
}

async function bringJob(
  storage: StorageManager,
  job: JobPath,
  isWhole = false,
  others: readonly unknown[] = [],
): Promise<unknown> {
  const taken = [...(await listJobIdentities(job)), ...others]
  const identity = await bringRecord(storage, RESTOREJOBSETTING, job, taken, isWhole)
  if (identity) await queueChange(fileChange(UserAction.CREATE_CLOUD_JOB, job), storage)
  return identity
}

const readTestedJob = async (result: ParentModal): Promise<ProjectProfileModel | undefined> => {
  const text = await MarvexFileManager.readFile(placesOf('result', result)[1])
  const file = parseRecord(text)
  return file && convertJobToProfile(text, TESTRESULT).Data.ProjectProfileDetail
}

/** By now another job may have the name, and must not get the results. */
async function isForeign(job: JobPath, names: readonly string[]): Promise<boolean> {
  const [live] = await readSoundRecords([job])
  if (!live) return false
  const tested = await inGroups(names, 25, TestResultName =>
    readTestedJob({ ...job, TestResultName }),
  )
  if (tested.some(known => known && known.ProfileType !== live.ProfileType)) return true
  // What was tested for this very job may lie in the bin under a former identity of its project.
  return !tested.every(known => known?.Id === live.Id) && isOtherInBin(job)
}

/** A job that was renamed left no record in the bin, but each of its results has the job as it was tested. */
async function bringJobOf(storage: StorageManager, result: ResultPath): Promise<void> {
  const tested = await readTestedJob(result)
  if (!tested?.LabelScheme) return
  // Those in the bin may come back in the same step.
  const recycled = (await list({ ProjectName: result.ProjectName }, 'recycled')).map(ProfileName =>
    readIdentity(RESTOREJOBSETTING, { ...result, ProfileName }),
  )
  const taken = [...(await listJobIdentities(result)), ...(await Promise.all(recycled))]
  const isTaken = !tested.Id || taken.includes(tested.Id)
  const Id = isTaken ? newIdentity() : tested.Id
  const job = withNamesOf(result, { ...tested, Id, IsLocal: true })
  await storage.writeFile(job, JOBSETTING, result)
  await queueChange(fileChange(UserAction.CREATE_CLOUD_JOB, result), storage)
}

async function bringLabels(storage: StorageManager, job: JobPath): Promise<void> {
  for (const kind of [RESTORELABELS, RESTORECURRENTLABEL]) {
    const [from, to] = wayBack(kind, job)
    if ((await exists(from)) && !(await exists(to))) await storage.changer.copyFile(from, to)
  }
}

/** A result may come back to a job that is no longer there. */
async function bringMissingFiles(storage: StorageManager, result: ResultPath): Promise<void> {
  const { TestResultName: _, ...job } = result
  const hasJob = await exists(wayBack(RESTOREJOBSETTING, job)[1])
  if (!hasJob && !(await bringJob(storage, job))) await bringJobOf(storage, result)
  await bringLabels(storage, job)
}

/** Undefined when the bin has no sound record of it. */
async function readRecycledJob(job: JobPath): Promise<ProjectProfileModel | undefined> {
  const [recycled] = wayBack(RESTOREJOBSETTING, job)
  if (!(await exists(recycled))) return undefined
  const text = await MarvexFileManager.readFile(recycled)
  try {
    return convertJobToProfile(text, JOBSETTING).Data
  } catch {
    // It must not keep a result from being saved.
    return undefined
  }
}

/**
 * The job of a result that was saved only after the job had gone. It comes back as it was thrown away,
 * or else as it was tested; its other results stay in the bin. Undefined when it is there.
 */
export async function bringTestedJob(
  storage: StorageManager,
  tested: ProjectProfileModel,
): Promise<ProjectProfileModel | undefined> {
  const path = pathOfJob(tested)
  if (await exists(wayBack(RESTOREJOBSETTING, path)[1])) return undefined
  await bringProject(storage, path.ProjectName)
  const recycled = await readRecycledJob(path)
  // By now another job may have been thrown away under its name.
  const isSame = recycled !== undefined && recycled.Id === tested.Id
  const job = withNamesOf(path, { ...tested, ...(isSame && recycled), IsLocal: true })
  await storage.writeFile(job, JOBSETTING, path)
  if (isSame) await bringLabels(storage, path)
  // Where only the record was lost, tests go on at their label.
  else if (!(await exists(wayBack(RESTORELABELS, path)[1]))) await updateLabelFiles(storage, job)
  await queueChange(fileChange(UserAction.CREATE_CLOUD_JOB, path), storage)
  return job
}

/** Of a job whose folder comes back as a whole. `others`: identities of jobs that come back with it. */
async function bringContents(
  storage: StorageManager,
  job: JobPath,
  others?: readonly unknown[],
): Promise<unknown> {
  const names = await list(job, 'recycled')
  const [TestResultName] = names
  const identity = await bringJob(storage, job, true, others)
  if (!identity && TestResultName) {
    await bringJobOf(storage, { ...job, TestResultName })
  }
  for (const TestResultName of names) {
    const result = { ...job, TestResultName }
    if (isDeleted(TestResultName)) {
      await storage.changer.deleteFileOrFolder(placesOf('result', result)[0])
    } else {
      await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, result), storage)
    }
  }
  return identity
}

const moveProjectBack = (ProjectName: string): Promise<void> =>
  moveInTurn(async storage => {
    const [live, recycled] = placesOf('project', { ProjectName })
    await storage.changer.moveFileOrFolder(recycled, live)
    await bringProject(storage, ProjectName, true)
    // A job may have been thrown away under two names, with a life in between.
    const others: unknown[] = []
    for (const ProfileName of await list({ ProjectName }, 'recycled')) {
      const job = { ProjectName, ProfileName }
      if (isDeleted(ProfileName)) {
        await storage.changer.deleteFileOrFolder(placesOf('job', job)[0])
      } else {
        others.push(await bringContents(storage, job, others))
      }
    }
  })

const moveJobBack = (job: JobPath): Promise<void> =>
  moveInTurn(async storage => {
    const [live, recycled] = placesOf('job', job)
    await bringProject(storage, job.ProjectName)
    await storage.changer.moveFileOrFolder(recycled, live)
    await bringContents(storage, job)
  })

const moveResultsBack = (job: JobPath, names: readonly string[]): Promise<void> =>
  moveInTurn(async storage => {
    await bringProject(storage, job.ProjectName)
    await bringMissingFiles(storage, { ...job, TestResultName: names[0]! })
    for (const TestResultName of names) {
      const result = { ...job, TestResultName }
      const [live, recycled] = placesOf('result', result)
      await storage.changer.moveFileOrFolder(recycled, live)
      await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, result), storage)
    }
  })

/**
 * Puts things back where they were, with the project and job that they belong to. Answers the names
 * whose places are taken, for results perhaps that of their job: then nothing has moved.
 */
export async function restoreRecycled(
  place: Place,
  names: readonly string[],
  onProgress?: Progress,
): Promise<string[]> {
  const live = new Set(await list(place, 'live'))
  const taken = names.filter(name => live.has(name))
  if (taken.length > 0) return taken
  const { ProjectName, ProfileName } = place
  if (ProjectName && ProfileName && (await isForeign({ ProjectName, ProfileName }, names))) {
    return [ProfileName]
  }
  if (!ProjectName) await moveEach(names, moveProjectBack, onProgress)
  else if (ProfileName) {
    const job = { ProjectName, ProfileName }
    await changeInGroups(names, RESULTS_AT_ONCE, group => moveResultsBack(job, group), {
      onProgress,
    })
  } else {
    await moveEach(names, name => moveJobBack({ ProjectName, ProfileName: name }), onProgress)
  }
  return []
}

/** Whether the cloud may have a project, and bring back what was deleted of it. */
async function isShared(ProjectName: string): Promise<boolean> {
  if (isCloudMember()) return true
  for (const folder of placesOf('project', { ProjectName })) {
    const path = `${folder}/${Name.Projectsettings}`
    const file = (await exists(path)) && parseRecord(await MarvexFileManager.readFile(path))
    if (file && (file.Data.organisation || file.Data.IsLocal === false)) return true
  }
  return false
}

/**
 * They are out of sight at once. The marked names tell the cloud's download not to bring them back, and
 * the sync deletes them; what only this phone has is gone at once.
 */
export const deleteRecycled = (
  place: Place,
  names: readonly string[],
  onProgress?: Progress,
): Promise<void> => {
  const placeOf = (name: string) => placesOf(levelOf(place), pathIn(place, name))[1]
  const projectOf = (name: string) => place.ProjectName ?? name
  return changeInGroups(
    names,
    RESULTS_AT_ONCE,
    group =>
      moveInTurn(async storage => {
        const projects = [...new Set(group.map(projectOf))]
        const areShared = await Promise.all(projects.map(isShared))
        const shared = projects.filter((_, index) => areShared[index])
        const isMarked = (name: string) => shared.includes(projectOf(name))
        await replaceEach(
          storage,
          group.filter(isMarked).map(name => [placeOf(name), placeOf(Name.LocalPDeleted + name)]),
        )
        for (const name of group.filter(name => !isMarked(name))) {
          await storage.changer.deleteFileOrFolder(placeOf(name))
        }
      }),
    { onProgress },
  )
}
