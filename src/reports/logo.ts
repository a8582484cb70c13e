// The picture at the head of every page.
import { ActionFileType, LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { Name } from '../core/names'
import { toBase64 } from '../platform/base64'
import { platform } from '../platform/platform'
import { MarvexFileManager } from '../storage/fileManager'
import { Path } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { IMAGE_CONSTANT } from '../ui/images'
import type { JobReport } from './report'

async function findLogo({
  projectName,
  profileName,
}: Pick<JobReport, 'projectName' | 'profileName'>) {
  const job = { ProjectName: projectName, ProfileName: profileName }
  const places = [
    () => new StorageManager().getFileList(ActionFileType.JOBSETTING, job),
    () => MarvexFileManager.getFileList(Path.ProjectBasePath),
  ]
  for (const list of places) {
    const logo = (await list()).find(({ name }) => name.includes(Name.companyLogo))
    if (logo) return logo.path
  }
  return undefined
}

/** The logo of a job, else the company's, else the app's own. Browsers tell by themselves what kind of picture it is. */
export async function getMpoCompanyLogoUri(
  job: Pick<JobReport, 'projectName' | 'profileName'>,
): Promise<string> {
  try {
    const path = await findLogo(job)
    if (path) return `data:image/png;base64,${toBase64(await platform.files.readBytes(path))}`
  } catch (error) {
    logError('The logo cannot be read', LogCategory.ACTION, error)
  }
  return IMAGE_CONSTANT.NewLogo
}
