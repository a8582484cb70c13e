// Copies of projects and jobs. To the cloud they are new: each gets an identity of its own.
import { getCreator, isCloudMember } from '../core/cloudUser'
import { ActionFileType, LabelSchemeType, LogCategory, UserAction } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logError } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces } from '../storage/filePlaces'
import type { ParentModal } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import {
  generateValuesBetween,
  isInspectionOnly,
  type JobPath,
  listJobs,
  type ResultPath,
  readJob,
  readLabels,
  rewriteResult,
  writeLabels,
} from './jobFiles'
import { readProjectSettings, writeProjectSettings } from './projectSettings'
import { queueFile } from './queuedFiles'
import { removeFileExtension } from './resultNames'

function copyFile(kind: ActionFileType, source: ParentModal, target: ParentModal): Promise<void> {
  const place = filePlaces[kind]!
  return MarvexFileManager.copyFileOrFolder(place(source), place(target))
}

async function copyResult(source: ResultPath, target: ResultPath, jobId?: string): Promise<void> {
  // An inspection without a test holds nothing of its job.
  if (isInspectionOnly(source.TestResultName)) {
    return copyFile(ActionFileType.TESTRESULT, source, target)
  }
  await rewriteResult(
    source,
    result => ({
      ...result,
      ID: target.TestResultName,
      ProjectProfileDetail: {
        ...result.ProjectProfileDetail,
        Id: jobId,
        ProfileName: target.ProfileName,
        Project: { ...result.ProjectProfileDetail.Project, Name: target.ProjectName },
      },
    }),
    target,
  )
}

/** Copies the results that can be read, one after the other. */
async function copyResults(source: JobPath, target: JobPath, jobId?: string): Promise<void> {
  const storage = new StorageManager()
  await storage.makeFolder(ActionFileType.TESTRESULT, target)
  const files = await storage.getFileList(ActionFileType.TESTRESULT, source)
  for (const file of files) {
    const TestResultName = removeFileExtension(file.name)
    const copy = { ...target, TestResultName }
    try {
      await copyResult({ ...source, TestResultName }, copy, jobId)
    } catch (error) {
      const text = `The result ${TestResultName} is left out of the copy`
      logError(text, LogCategory.ACTION, error)
      continue
    }
    await queueFile(UserAction.UPLOAD_TEST_RESULT, copy)
  }
}

async function copyJobOfProject(source: JobPath, ProjectName: string, hasResults: boolean) {
  const storage = new StorageManager()
  const target = { ...source, ProjectName }
  await storage.makeFolder(ActionFileType.JOBSETTING, target)
  const job = await readJob(source)
  const copy: ProjectProfileModel = {
    ...job,
    Id: newIdentity(),
    Project: { ...job.Project, Name: ProjectName },
    IsLocal: true,
    IsLock: false,
    createdBy: getCreator(),
  }
  await storage.writeFile(copy, ActionFileType.JOBSETTING, target)
  await queueFile(UserAction.CREATE_CLOUD_JOB, target)
  for (const kind of [ActionFileType.LABELS, ActionFileType.CURRENTLABEL]) {
    // A job without labels has no such file.
    await copyFile(kind, source, target).catch(() => {})
  }
  if (hasResults) await copyResults(source, target, copy.Id)
}

/** Copies a project with its jobs. The copy belongs to whoever makes it, is unlocked and has no members. */
export async function copyProject(
  newName: string,
  sourceName: string,
  hasResults = false,
): Promise<true> {
  const jobs = await listJobs(sourceName)
  await writeProjectSettings(newName, {
    ...(await readProjectSettings(sourceName)),
    createdBy: getCreator(),
    IsLock: false,
    IsLocal: true,
    doNotSync: !isCloudMember(),
    Users: {},
    projectId: newIdentity(),
    projectModificationTime: Date.now(),
  })
  await Promise.all(jobs.map(job => copyJobOfProject(job, newName, hasResults)))
  return true
}

async function labelsOfCopy({ LabelScheme: scheme }: ProjectProfileModel, source: JobPath) {
  if (scheme?.LabelSchmeType === LabelSchemeType.SIMPLELABEL) {
    return generateValuesBetween(scheme.Start, scheme.End)
  }
  if (scheme?.LabelSchmeType !== LabelSchemeType.IMPORTLABEL) return []
  return scheme.DataArray?.length ? scheme.DataArray : readLabels(source).catch(() => [])
}

/** Copies a job within its project. The copy begins at the first label. */
export async function profileCopy(
  newName: string,
  sourceName: string,
  ProjectName: string,
  hasResults = false,
): Promise<true> {
  const storage = new StorageManager()
  const source = { ProjectName, ProfileName: sourceName }
  const target = { ProjectName, ProfileName: newName }
  await storage.makeFolder(ActionFileType.JOBSETTING, target)
  const job = await readJob(source)
  const labels = await labelsOfCopy(job, source)
  const copy: ProjectProfileModel = {
    ...job,
    Id: newIdentity(),
    ProfileName: newName,
    ...(job.LabelScheme && {
      LabelScheme: { ...job.LabelScheme, CurrentLabel: labels[0] ?? '' },
    }),
    IsLocal: true,
  }
  await Promise.all([
    storage.writeFile(copy, ActionFileType.JOBSETTING, target),
    writeLabels(target, labels),
  ])
  await queueFile(UserAction.CREATE_CLOUD_JOB, target)
  if (hasResults) await copyResults(source, target, copy.Id)
  return true
}
