// Gives the stored default project and its jobs what newer templates have more.
import { ActionFileType } from '../core/constants'
import { logInfo } from '../core/log'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { changeProjectSettings } from '../repositories/projectSettings'
import { convertJobToProfile } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces } from '../storage/filePlaces'
import { StorageManager, type StoredProjectSettings } from '../storage/storageManager'
import {
  createDefaultProfile,
  createDefaultProject,
  hasDefaultProject,
  takeAll,
} from './defaultData'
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

/** Undefined when there is no job file, or none that holds a job; its text is kept beside it. */
async function readDefaultJob(ProfileName: string): Promise<ProjectProfileModel | undefined> {
  const path = { ProjectName, ProfileName }
  const isStored = await new StorageManager().folderExists(ActionFileType.JOBSETTINGSFILE, path)
  if (!isStored) return undefined
  const file = filePlaces[ActionFileType.JOBSETTING]!(path)
  // A read that fails says nothing about the user's job, and rejects.
  const text = await MarvexFileManager.readFile(file)
  try {
    return convertJobToProfile(text, ActionFileType.JOBSETTING).Data
  } catch {
    await MarvexFileManager.writeText(`${file}.broken`, text)
    return undefined
  }
}

async function updateDefaultJob(template: ProjectProfileModel): Promise<void> {
  const { ProfileName } = template
  const stored = await readDefaultJob(ProfileName)
  if (!stored) {
    log(`: Creating missing profile "${ProfileName}"`)
    return createDefaultProfile(template)
  }
  const completed = complete(template, stored)
  if (!completed) return
  log(`: Updating default job settings for profile "${ProfileName}"`)
  const path = { ProjectName, ProfileName }
  await new StorageManager().writeFile(completed, ActionFileType.JOBSETTING, path)
}

/** Rejects when something could not be brought up to date; the next start should try again. */
export async function syncDefaultProjectProfiles(): Promise<void> {
  log(' started')
  if (await hasDefaultProject()) {
    await changeProjectSettings(ProjectName, settings => complete(defaultSettings, settings))
    await takeAll(
      defaultJobs.map(job => [
        `syncDefaultProjectProfiles: Failed to update "${job.ProfileName}": `,
        () => updateDefaultJob(job),
      ]),
    )
  } else {
    log(': Creating default project')
    await createDefaultProject()
  }
  log(' completed')
}
