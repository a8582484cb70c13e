// Jobs with stored results, for tests of reports.
import { ActionFileType, ProfileType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import type { AnyTestResult } from '../core/records'
import { platform } from '../platform/platform'
import { copyTemplateJob } from '../projects/templateJobs'
import { ProfileRepo } from '../repositories/profileRepo'
import { TestResultRepo } from '../repositories/testResultRepo'
import { StorageManager } from '../storage/storageManager'
import type { ProjectReportProfile } from './report'
import { fiberResult } from './resultFixtures'

/** Of a stored fiber result. */
export const fiberName = (label: string) => `F1$&${label}$&Pass$&10$&1700000000000$&1000`

/** Stores results by their names in a job of the project "Tower". */
export async function jobOf(
  profileName: string,
  type: ProfileType,
  results: Record<string, AnyTestResult> = {},
): Promise<ProjectReportProfile> {
  const context = { ProjectName: 'Tower', ProfileName: profileName }
  for (const [ID, result] of Object.entries(results)) {
    await new StorageManager().writeFile({ ...result, ID }, ActionFileType.TESTRESULT, context)
  }
  return {
    projectName: 'Tower',
    profileName,
    profileContent: { ...CurrentProfile, ProfileType: type },
    fileList: await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', profileName),
  }
}

/** Its measurements are no longer what was stored. */
export async function damage(job: string, name: string): Promise<void> {
  const path = `Marvex/Projects/Tower/${job}/TestResults/${name}.json`
  const text = await platform.files.readText(path)
  await platform.files.write(path, text.replace('49.5', '48.5'))
}

/** Makes the job "Riser" with these results, those in capitals damaged. */
export async function storeJob(...labels: string[]): Promise<void> {
  const job = copyTemplateJob(ProfileType.MMF)!
  const Project = { ...job.Project, Name: 'Tower' }
  await ProfileRepo.createProfile({ ...job, ProfileName: 'Riser', Project })
  const results = labels.map(label => [fiberName(label), fiberResult()])
  await jobOf('Riser', ProfileType.MMF, Object.fromEntries(results))
  for (const label of labels) {
    if (label === label.toUpperCase()) await damage('Riser', fiberName(label))
  }
}
