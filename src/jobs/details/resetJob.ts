import { ActionFileType, LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { Name } from '../../core/names'
import type { ProjectProfileModel } from '../../core/records'
import { platform } from '../../platform/platform'
import { saveJob } from '../../projects/currentJob'
import { createFromTemplate } from '../../projects/templateJobs'
import { pathOfJob } from '../../repositories/jobFiles'
import { StorageManager } from '../../storage/storageManager'
import { withLabel } from '../../testRun/labelAdvance'

/** The one that stood in the reports of this job alone. */
async function removeLogo(job: ProjectProfileModel): Promise<void> {
  const files = await new StorageManager().getFileList(ActionFileType.JOBSETTING, pathOfJob(job))
  const logo = files.find(({ name }) => name.includes(Name.companyLogo))
  if (logo) await platform.files.remove(logo.path)
}

/**
 * Gives a job the settings of a template. It keeps its names, its operator, its
 * results, and the identity by which running tests find it. Until all is on the disk it stays as it was.
 */
export async function resetJob(
  job: ProjectProfileModel,
  template: ProjectProfileModel,
): Promise<void> {
  const about = `${job.ProfileType} | ${job.Project.Name}`
  try {
    const fresh = await createFromTemplate(template)
    const { LabelScheme: labels } = job
    const { Start, End } = fresh.LabelScheme
    // The same labels go on where the tests have come to.
    const hasSameLabels = labels.Start === Start && labels.End === End
    const { Id, ProfileName, Project, Operator, OperatorDetails, ...settings } = hasSameLabels
      ? withLabel(fresh, labels.CurrentLabel)
      : fresh
    await saveJob(job, { ISTRCON: false, ...settings }, { isWrittenFirst: true })
  } catch (error) {
    logError(`Restore current profile ${about} issue`, LogCategory.DATABASE, error)
    throw error
  }
  logInfo(`Restore current profile ${about}`, LogCategory.DATABASE)
  await removeLogo(job).catch(error => logError('The old logo stays', LogCategory.ACTION, error))
}
