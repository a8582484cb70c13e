// The certification limits that the current job can take.
import { ProfileLimit_Type } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { readNumber } from '../../core/numbers'
import type { CabelModel, LimitModel, ProjectProfileModel } from '../../core/records'
import { getUnmarkedLimitName } from '../../measurement/limitNames'
import { LimitRepo } from '../../repositories/limitRepo'
import { distinct } from '../../repositories/masterData'
import { findForJob, saveChoice } from '../choices/choices'
import { cappedStandards } from './limitEdit'

/** A cable that enters the job together with a limit that suits it. */
export interface CableInWaiting {
  pendingCable?: CabelModel
}

/** A limit is made for cables of one grade. The job may be about to get another cable with it. */
const findGrade = (pendingCable?: CabelModel): string | undefined =>
  pendingCable?.PerformanceGrade || CurrentProfile.Cable?.PerformanceGrade

const reload = () => LimitRepo.loadLimitCertification()

export async function findStandards(pendingCable?: CabelModel): Promise<readonly string[]> {
  const standards = await findForJob({
    find: () => LimitRepo.getStandardName(findGrade(pendingCable)),
    reload,
    log: { found: 'Get standard limit type.', notFound: 'Failed to get standard limit type.' },
  })
  return standards.map(({ Standard }) => Standard)
}

const categoryOf = ({ Category }: LimitModel): string => String(Category ?? '').trim() || 'Other'

interface LimitCategory {
  name: string
  limits: readonly LimitModel[]
}

/** The limits of a standard, by the edition that has them. */
export async function findCategories(
  standard: string,
  pendingCable?: CabelModel,
): Promise<readonly LimitCategory[]> {
  const limits = await findForJob({
    find: family => LimitRepo.getStandardType(standard, family, findGrade(pendingCable)),
    reload,
    log: {
      found: 'Get Certification limit type.',
      notFound: 'Failed to get Certification limit type.',
    },
  })
  return distinct(limits.map(categoryOf)).map(name => ({
    name,
    limits: limits.filter(limit => categoryOf(limit) === name),
  }))
}

export async function findLimits(
  standard: string,
  category: string,
  pendingCable?: CabelModel,
): Promise<readonly LimitModel[]> {
  const categories = await findCategories(standard, pendingCable)
  return categories.find(({ name }) => name === category)?.limits ?? []
}

/** Whether the job is certified by the limit, as it is or edited. */
export const isLimitOf = (
  { Limit, ProfileLimit }: Pick<ProjectProfileModel, 'Limit' | 'ProfileLimit'>,
  limit: LimitModel,
): boolean =>
  ProfileLimit?.Type === ProfileLimit_Type.Certification &&
  getUnmarkedLimitName(Limit.Name) === limit.Name &&
  Limit.Standard === limit.Standard &&
  Limit.Type === limit.Type

/** What an MPO job judges besides the losses. It has an editor of its own. */
const optionalLimits = /^(is)?MPO/

/** Nothing else of the job's old limit stays. */
const keepOptionalLimits = (old: LimitModel): Partial<LimitModel> =>
  Object.fromEntries(Object.entries(old).filter(([field]) => optionalLimits.test(field)))

/** With what a new limit begins, whatever the job has counted in its links. */
const firstCounts = { NoOfEndConnector: 2, NoOfSplice: 0, NoOfAdaptor: 0 }

/** Whether a new limit allows for other connectors and splices than the present one does. */
export const hasOtherCounts = ({ ProfileLimit }: Pick<ProjectProfileModel, 'ProfileLimit'>) =>
  (Object.keys(firstCounts) as (keyof typeof firstCounts)[]).some(
    count => (readNumber(ProfileLimit?.[count]) ?? 0) !== firstCounts[count],
  )

export const chooseLimit = (limit: LimitModel, pendingCable?: CabelModel): Promise<void> =>
  saveChoice(
    {
      ...(pendingCable && { Cable: pendingCable }),
      Limit: {
        ...keepOptionalLimits(CurrentProfile.Limit),
        ...limit,
        isTIAorISO: cappedStandards.chosen.includes(limit.Standard ?? ''),
      },
      ProfileLimit: {
        ...CurrentProfile.ProfileLimit,
        Type: ProfileLimit_Type.Certification,
        ...firstCounts,
      },
    },
    {
      saved: `update current profile in Certification type value and go back limit screen. | ${CurrentProfile.ProfileName}`,
      notSaved: 'There was a problem with the database in getting the limit certification.',
    },
  )
