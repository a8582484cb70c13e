import { ActionFileType, LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { logInfo } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { changeJobInTurn, type JobPath, readJob } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { listResultFiles } from '../repositories/resultCounts'
import { parseFileName, removeFileExtension } from '../repositories/resultNames'
import { StorageManager } from '../storage/storageManager'
import { withLabel } from '../testRun/labelAdvance'
import { createFromTemplate, DefaultProfiles, defaultJobs, templateOfType } from './templateJobs'

/** The job as it was at its newest result that can be read; undefined when it has none. */
async function findTestedJob(path: JobPath): Promise<ProjectProfileModel | undefined> {
  const names = await listResultFiles(path.ProjectName, path.ProfileName)
  const results = names
    .flatMap(name => parseFileName([name]).map(result => ({ name, result })))
    .filter(({ result }) => !result.InspectionOnly)
    .sort((a, b) => Number(b.result.TimeStamp) - Number(a.result.TimeStamp))
  for (const { name } of results) {
    const context = { ...path, TestResultName: removeFileExtension(name) }
    const read = new StorageManager().readFile(ActionFileType.TESTRESULT, context)
    // A damaged result has an older one behind it.
    const job = (await read.catch(() => undefined))?.ProjectProfileDetail
    if (job?.ProfileType && job.Limit) return { ...job, ISTRCON: false }
  }
  return undefined
}

/** What a job without results begins as: by its name one of the default jobs, else like the current one. */
const findTemplate = ({ ProfileName }: JobPath): ProjectProfileModel =>
  defaultJobs.find(job => job.ProfileName === ProfileName) ??
  templateOfType[CurrentProfile.ProfileType] ??
  DefaultProfiles.FiberMMProfile

/**
 * Answers a job, and before that brings it back when its file is lost or broken: with the settings of
 * its newest result, else with those of a template. Its labels and results stay.
 */
export const restoreJob = (path: JobPath): Promise<ProjectProfileModel> =>
  changeJobInTurn(async () => {
    const storage = new StorageManager()
    if (await storage.readIfSound(ActionFileType.JOBSETTING, path)) return readJob(path)
    const found = (await findTestedJob(path)) ?? (await createFromTemplate(findTemplate(path)))
    const next = await storage.readIfSound(ActionFileType.CURRENTLABEL, path)
    const job = next?.CurrentLabel ? withLabel(found, next.CurrentLabel) : found
    job.ProfileName = path.ProfileName
    job.Project = { ...job.Project, Name: path.ProjectName }
    await ProfileRepo.createProfile(job, false, { isQueued: true })
    logInfo(`Restored the job ${path.ProfileName}`, LogCategory.DATABASE)
    return job
  })
