import { ActionFileType, LabelSchemeType, LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { newIdentity } from '../core/identity'
import { logInfo } from '../core/log'
import type { LabelModel, ProjectProfileModel } from '../core/records'
import { changeJobInTurn, type JobPath, readJob, readJobs } from '../repositories/jobFiles'
import { getLabelRange } from '../repositories/labelRanges'
import { ProfileRepo } from '../repositories/profileRepo'
import { listResultFiles } from '../repositories/resultCounts'
import { isCableTest, parseFileName, removeFileExtension } from '../repositories/resultNames'
import { StorageManager } from '../storage/storageManager'
import { withLabel } from '../testRun/labelAdvance'
import { createFromTemplate, DefaultProfiles, defaultJobs, templateOfType } from './templateJobs'

/** The job as it was at its newest test of a cable that can be read; undefined when it has none. */
async function findTestedJob(path: JobPath): Promise<ProjectProfileModel | undefined> {
  const names = await listResultFiles(path.ProjectName, path.ProfileName)
  const results = names
    .flatMap(name => parseFileName([name]).map(result => ({ name, result })))
    .filter(({ result }) => isCableTest(result))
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

/** The scheme of a job's labels, which may be others than when the job was last tested. */
function schemeOfLabels(labels: string[], known?: LabelModel): LabelModel {
  const [Start = '', End = ''] = [labels[0], labels.at(-1)]
  const { ADHOCLABEL, IMPORTLABEL, SIMPLELABEL } = LabelSchemeType
  if (known?.Start === Start && known.End === End) {
    // Results are stored without the list.
    return known.LabelSchmeType === IMPORTLABEL ? { ...known, DataArray: labels } : known
  }
  const isRange = getLabelRange(Start, End).join('\n') === labels.join('\n')
  const LabelSchmeType = labels.length === 0 ? ADHOCLABEL : isRange ? SIMPLELABEL : IMPORTLABEL
  const scheme = { Name: LabelSchmeType, Start, End, CurrentLabel: Start, LabelSchmeType }
  return LabelSchmeType === SIMPLELABEL ? scheme : { ...scheme, DataArray: labels }
}

/**
 * Answers a job, and before that brings it back when its file is lost or broken: as the app still
 * knows it, else with the settings of its newest result or of a template. Its labels and results stay.
 */
export const restoreJob = (
  path: JobPath,
  known?: ProjectProfileModel,
): Promise<ProjectProfileModel> =>
  changeJobInTurn(async () => {
    const storage = new StorageManager()
    if (await storage.readIfSound(ActionFileType.JOBSETTING, path)) return readJob(path)
    const found = known?.Id
      ? { ...known, ISTRCON: false }
      : ((await findTestedJob(path)) ?? (await createFromTemplate(findTemplate(path))))
    const labels = await storage.readIfSound(ActionFileType.LABELS, path)
    if (Array.isArray(labels)) found.LabelScheme = schemeOfLabels(labels, found.LabelScheme)
    const next = await storage.readIfSound(ActionFileType.CURRENTLABEL, path)
    const job = next?.CurrentLabel ? withLabel(found, next.CurrentLabel) : found
    job.ProfileName = path.ProfileName
    job.Project = { ...job.Project, Name: path.ProjectName }
    // A job that was renamed has taken its identity along, and left results behind in the recycle bin.
    const others = await readJobs(path.ProjectName)
    if (others.some(({ Id }) => Id === job.Id)) job.Id = newIdentity()
    await ProfileRepo.createProfile(job, false, { isQueued: true })
    logInfo(`Restored the job ${path.ProfileName}`, LogCategory.DATABASE)
    return job
  })
