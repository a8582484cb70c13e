// Gives the stored default project and its jobs what newer templates have more.
import { ActionFileType } from '../core/constants'
import { logInfo } from '../core/log'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { changeProjectSettings } from '../repositories/projectSettings'
import { StorageManager, type StoredProjectSettings } from '../storage/storageManager'
import { commonData, createDefaultProject, type Step, takeAll } from './defaultData'
import { restoreJob } from './restoreJob'
import { defaultJobs } from './templateJobs'

const ProjectName = Name.DefaultProjectName

const log = (text: string): void => logInfo(`syncDefaultProjectProfiles${text}`)

const defaultSettings: StoredProjectSettings = {
  createdBy: '-',
  IsLock: false,
  IsLocal: true,
  doNotSync: false,
  Users: {},
  projectId: '',
  projectModificationTime: 0,
}

type PlainRecord = Record<string, unknown>

const isRecord = (value: unknown): value is PlainRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Adds to a stored value what only the template has, at every depth. Stored values stay, except the
 * length constants, which begin anew.
 */
export function mergeMissingKeys<T>(template: unknown, stored: T): T {
  if (stored === undefined) return template as T
  if (!isRecord(template) || !isRecord(stored)) return stored
  const merged: PlainRecord = { ...stored }
  for (const [key, value] of Object.entries(template)) {
    const own = stored[key]
    const isRenewed = key === 'LengthConstants' && isRecord(value) && isRecord(own)
    merged[key] = isRenewed ? { ...own, ...value } : mergeMissingKeys(value, own)
  }
  return merged as T
}

/** Undefined when nothing is missing. */
function complete<T>(template: unknown, stored: T): T | undefined {
  const merged = mergeMissingKeys(template, stored)
  return JSON.stringify(merged) === JSON.stringify(stored) ? undefined : merged
}

async function updateDefaultJob(template: ProjectProfileModel): Promise<void> {
  const { ProfileName } = template
  const path = { ProjectName, ProfileName }
  const completed = complete(template, await restoreJob(path))
  if (!completed) return
  log(`: Updating default job settings for profile "${ProfileName}"`)
  await new StorageManager().writeFile(completed, ActionFileType.JOBSETTING, path)
}

/** Rejects when something could not be brought up to date; the next start should try again. */
export async function syncDefaultProjectProfiles(): Promise<void> {
  log(' started')
  await createDefaultProject()
  await changeProjectSettings(ProjectName, settings => complete(defaultSettings, settings))
  await takeAll([
    ...commonData(),
    ...defaultJobs.map(
      (job): Step => [
        `syncDefaultProjectProfiles: Failed to update "${job.ProfileName}": `,
        () => updateDefaultJob(job),
      ],
    ),
  ])
  log(' completed')
}
