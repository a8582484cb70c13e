// Brings the limits of default jobs that an earlier version stored up to the templates. A limit that
// the user changed stays.
import { ActionFileType, ProfileLimit_Type } from '../core/constants'
import { Name } from '../core/names'
import { readNumber } from '../core/numbers'
import type { LimitModel, ProjectProfileModel } from '../core/records'
import type { StorageManager } from '../storage/storageManager'
import { takeAll } from './defaultData'
import { DefaultProfiles, hasLosses, lossFields } from './templateJobs'

const { CopperProfile, FiberATProfile, FiberMMProfile, FiberSMProfile } = DefaultProfiles

const pathOfDefault = ({ ProfileName }: ProjectProfileModel) => ({
  ProjectName: Name.DefaultProjectName,
  ProfileName,
})

/** Writes the job only when its migration gives another one. */
async function migrate(
  storage: StorageManager,
  template: ProjectProfileModel,
  change: (job: ProjectProfileModel, template: ProjectProfileModel) => ProjectProfileModel,
): Promise<void> {
  const path = pathOfDefault(template)
  if (!(await storage.folderExists(ActionFileType.JOBSETTING, path))) return
  const job = await storage.readFile(ActionFileType.JOBSETTING, path)
  const changed = change(job, template)
  if (changed !== job) await storage.writeFile(changed, ActionFileType.JOBSETTING, path)
}

// Copper

const OLD_LENGTHS = [400, 399.9]
const OLD_RESISTANCE = 50

export function migrateDefaultCopperLimits(
  job: ProjectProfileModel,
  { Limit: template }: ProjectProfileModel,
): ProjectProfileModel {
  const { Limit } = job
  if (!Limit) return job
  const changes: Partial<LimitModel> = {
    ...(OLD_LENGTHS.includes(Number(Limit.Length)) && { Length: template.Length }),
    ...(Number(Limit.Resistance) === OLD_RESISTANCE && { Resistance: template.Resistance }),
  }
  return Object.keys(changes).length > 0 ? { ...job, Limit: { ...Limit, ...changes } } : job
}

export const migrateStoredDefaultCopperLimits = (storage: StorageManager): Promise<void> =>
  migrate(storage, CopperProfile, migrateDefaultCopperLimits)

// Fiber

/** Grade and losses, the losses in the order of `lossFields`. */
const oldLimits = [
  { template: FiberMMProfile, grade: 'OM1', losses: [0.5, 0.75, 0.3, 1.5, 3.5] },
  { template: FiberSMProfile, grade: 'OS1', losses: [0.75, 0.75, 0.3, 1, 1] },
  { template: FiberATProfile, grade: 'OM1', losses: [0.75, 0.75, 0.3, 1.5, 3.5] },
]

function holdsOldLimit(job: ProjectProfileModel, template: ProjectProfileModel): boolean {
  const old = oldLimits.find(limit => limit.template === template)
  const { Cable, Limit, ProfileLimit } = job
  return (
    old !== undefined &&
    Limit?.Name === template.Limit.Name &&
    Limit.Standard === template.Limit.Standard &&
    Limit.Type === old.grade &&
    Cable?.PerformanceGrade === template.Cable.PerformanceGrade &&
    ProfileLimit?.Type === ProfileLimit_Type.Certification &&
    lossFields.every((field, i) => readNumber(Limit[field]) === old.losses[i])
  )
}

/** Gives back the very job when its limit is not the old one. */
export function migrateDefaultFiberLimits(
  job: ProjectProfileModel,
  template: ProjectProfileModel,
): ProjectProfileModel {
  if (!holdsOldLimit(job, template)) return job
  if (!hasLosses(template.Limit)) {
    throw new Error('Default fiber certification limits must be initialized before migration')
  }
  const losses = Object.fromEntries(lossFields.map(field => [field, template.Limit[field]]))
  return { ...job, Limit: { ...job.Limit, Type: template.Limit.Type, ...losses } }
}

export const migrateStoredDefaultFiberLimits = (storage: StorageManager): Promise<void> =>
  takeAll(
    oldLimits.map(({ template }) => [
      `The limit of "${template.ProfileName}" is not brought up to date : `,
      () => migrate(storage, template, migrateDefaultFiberLimits),
    ]),
  )
