import { ActionFileType, LogCategory } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, logInfo } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { platform } from '../../platform/platform'
import { saveCurrentJob } from '../../projects/currentJob'
import { createFromTemplate } from '../../projects/templateJobs'
import { isLogo } from '../../repositories/companyLogo'
import { pathOfJob } from '../../repositories/jobFiles'
import { followLabel } from '../../repositories/labelFiles'
import { labelsOfScheme } from '../../repositories/labelRanges'
import { StorageManager } from '../../storage/storageManager'
import { withLabel } from '../../testRun/labelAdvance'

/** The one that stood in the reports of this job alone. */
async function removeLogo(job: ProjectProfileModel): Promise<void> {
  const files = await new StorageManager().getFileList(ActionFileType.JOBSETTING, pathOfJob(job))
  const logo = files.find(isLogo)
  if (logo) await platform.files.remove(logo.path)
}

/** What a job takes from a template, whose labels go on where the tests have come to. */
function settingsOf(template: ProjectProfileModel, { LabelScheme: labels }: ProjectProfileModel) {
  const list = labelsOfScheme(template.LabelScheme)
  const label = followLabel(labels?.CurrentLabel ?? '', labelsOfScheme(labels), list)
  const relabelled = withLabel(template, label)
  const { Id, ProfileName, Project, Operator, OperatorDetails, ...settings } = relabelled
  return { ISTRCON: false, ...settings }
}

/**
 * Gives the current job the settings of a template. It keeps its names, its operator, its results, and
 * the identity by which running tests find it. Until all is on the disk it stays as it was.
 */
export async function resetJob(template: ProjectProfileModel): Promise<void> {
  const job = CurrentProfile
  const about = `${job.ProfileType} | ${job.Project.Name}`
  try {
    const fresh = await createFromTemplate(template)
    await saveCurrentJob(found => settingsOf(fresh, found), { isWrittenFirst: true })
  } catch (error) {
    logError(`Restore current profile ${about} issue`, LogCategory.DATABASE, error)
    throw error
  }
  logInfo(`Restore current profile ${about}`, LogCategory.DATABASE)
  await removeLogo(job).catch(error => logError('The old logo stays', LogCategory.ACTION, error))
}
