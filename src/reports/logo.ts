// The picture at the head of every page.
import { ActionFileType, LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { readCompanyLogo, readLogo } from '../repositories/companyLogo'
import { StorageManager } from '../storage/storageManager'
import { IMAGE_CONSTANT } from '../ui/images'
import type { JobReport } from './report'

/** On the pages of every kind of cable: the logo of a job, else the company's, else the app's own. */
export async function getMpoCompanyLogoUri({
  projectName,
  profileName,
}: Pick<JobReport, 'projectName' | 'profileName'>): Promise<string> {
  const job = { ProjectName: projectName, ProfileName: profileName }
  try {
    const files = await new StorageManager().getFileList(ActionFileType.JOBSETTING, job)
    const logo = (await readLogo(files)) ?? (await readCompanyLogo())
    if (logo) return logo
  } catch (error) {
    logError('The logo cannot be read', LogCategory.ACTION, error)
  }
  return IMAGE_CONSTANT.NewLogo
}
