// Which cables a job can take.
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import type {
  AppCertificationNetWorkModel,
  CabelModel,
  ProjectProfileModel,
} from '../../core/records'
import { applicationLimits, isLimitOfApplication } from '../../measurement/jobLimits'
import { CablesRepo } from '../../repositories/cablesRepo'
import { findForJob, sortMakers } from './choices'

const reload = (family: ProfileType) =>
  isCopperJob({ ProfileType: family }) ? CablesRepo.loadCopperCable() : CablesRepo.loadCable()

/** An MPO job takes cables of every fiber type, whichever it has now. */
const cableTypeFor = (family: ProfileType): string =>
  family === ProfileType.MPOF ? family : CurrentProfile.Cable.CableType

/** The makers of cables for the current job, with those of no maker in particular first. */
export async function findCableMakers(): Promise<readonly string[]> {
  const makers = await findForJob({
    find: family => CablesRepo.getAllName(cableTypeFor(family), family),
    reload,
    log: { found: 'Get all cables name.', notFound: 'The cables are not found' },
  })
  return sortMakers(
    makers.map(maker => maker.Manufacturer_Name),
    /^generic/i,
  )
}

export const findCables = (maker: string): Promise<readonly CabelModel[]> =>
  findForJob({
    find: family => CablesRepo.getAllValue(maker, cableTypeFor(family), family),
    reload,
    log: {
      found: `The cable type is displayed according to the cable selected. | ${maker}`,
      notFound: 'The cables of the maker are not found',
    },
  })

/** The job's own cable has a label besides, and may have values that were corrected since. */
const identity = ['Manufacture', 'Name', 'PerformanceGrade'] as const

export const isSameCable = (left: CabelModel, right: CabelModel): boolean =>
  identity.every(field => left[field] === right[field])

const gradeOf = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toUpperCase()

/** A grade that is not known fits any. */
export function differInGrade(left: unknown, right: unknown): boolean {
  const [one, other] = [gradeOf(left), gradeOf(right)]
  return one !== '' && other !== '' && one !== other
}

type LimitedJob = Pick<ProjectProfileModel, 'ProfileLimit' | 'Limit'>
type GradedCable = Pick<CabelModel, 'PerformanceGrade'>

/** Such limits are made for cables of one grade: another one would be judged wrongly. */
const gradedLimits: readonly string[] = [
  ProfileLimit_Type.Certification,
  ProfileLimit_Type.AppCertification,
]

export const needsOtherLimit = ({ ProfileLimit, Limit }: LimitedJob, cable: GradedCable): boolean =>
  gradedLimits.includes(ProfileLimit?.Type) && differInGrade(Limit?.Type, cable.PerformanceGrade)

/** What the application by which a job is judged allows a cable of another grade, if it knows that. */
export const findApplicationFor = (
  { ProfileLimit, Limit }: LimitedJob,
  cable: GradedCable,
): AppCertificationNetWorkModel | undefined =>
  ProfileLimit?.Type === ProfileLimit_Type.AppCertification
    ? applicationLimits.find(
        application =>
          gradeOf(application.FiberGrade) === gradeOf(cable.PerformanceGrade) &&
          isLimitOfApplication({ ...Limit, Type: application.FiberGrade }, application),
      )
    : undefined
