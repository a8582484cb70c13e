// Against which job and which limits a measurement is graded.
import { ProfileLimit_Type, ProfileType, TestOptionType } from '../core/constants'
import { AppCertificationInfo } from '../core/current'
import { deepCopy } from '../core/json'
import { isMultimodeJob } from '../core/kinds'
import { readNumber } from '../core/numbers'
import {
  type AppCertificationNetWorkModel,
  type DecimalValue,
  type LimitModel,
  ProjectProfileModel,
  type TRCModel,
} from '../core/records'
import { bleFormula, type Limit } from './formulas'
import { getUnmarkedLimitName } from './limitNames'
import type { BySide } from './opticalPower'

/** Name of the test-reference-cord limits; results are told apart by it. */
export const Limit_TRC = 'TRC'
export const Limit_Simplex = 'Simplex'

// Test reference cords. They are judged by what the user types, which the app proposes from
// `assets/Marvex/MASTER/TRC/`; the losses here are only stored with their results.

const cordLimit = (Type: string, loss: number, family: ProfileType): LimitModel => ({
  Name: Limit_TRC,
  Standard: 'TIA',
  Type,
  EndAdapterLoss: 0,
  AdapterLoss: 0,
  SpliceLoss: 0,
  LongLoss: loss,
  ShortLoss: loss,
  LongLimit: loss,
  ShortLimit: loss,
  ProfileType: family,
})

export const MMTRCLimit: Readonly<LimitModel> = cordLimit('OM1', 0.1, ProfileType.MMF)
export const SMTRCLimit: Readonly<LimitModel> = cordLimit('OS1', 0.2, ProfileType.SMF)

/** The job under which reference cords are tested; replaced as a whole. */
export let DefaultTRCProfile = new ProjectProfileModel()
export function setDefaultTRCProfile(job: ProjectProfileModel): void {
  DefaultTRCProfile = deepCopy(job)
}

// Simplex tests

const simplexLimit = (
  Type: string,
  losses: Pick<LimitModel, 'LongLoss' | 'ShortLoss'>,
  family: ProfileType,
): LimitModel => ({
  Name: Limit_Simplex,
  Standard: 'TIA',
  Type,
  EndAdapterLoss: 0.75,
  AdapterLoss: 0.75,
  SpliceLoss: 0.3,
  ...losses,
  ProfileType: family,
})

export const MMSimplexProfile: Readonly<LimitModel> = simplexLimit(
  'OM1',
  { LongLoss: 1.5, ShortLoss: 3.5 },
  ProfileType.MMF,
)
export const SMSimplexProfile: Readonly<LimitModel> = simplexLimit(
  'OS1',
  { LongLoss: 1, ShortLoss: 1 },
  ProfileType.SMF,
)

/** The job under which a simplex measurement is saved. */
export const getDefaultSimplexProfile = (job: ProjectProfileModel): ProjectProfileModel => ({
  ...job,
  Limit: isMultimodeJob(job) ? MMSimplexProfile : SMSimplexProfile,
  TestOption: TestOptionType.SINGLEFIBER,
  IsSimplex: true,
})

// The running test

/**
 * For which job a run tests, and what judges its results, as it stood at the start: what becomes
 * current later changes nothing.
 */
export interface TestedJob {
  job: ProjectProfileModel
  /** While a reference cord is tested. */
  cord?: {
    /** The job with the limits of cords. */
    job: ProjectProfileModel
    /** Allowed dB, as they were chosen. */
    limits: TRCModel
  }
  /** Metres, of the application that the job is certified for. */
  maximumLength?: number
}

/** By which results are judged, and with which they are stored. */
export const judgingJob = ({ job, cord }: TestedJob): ProjectProfileModel => cord?.job ?? job

/** Cords have limits of their own and no marginal verdicts. A job may be for cords only. */
export const hasCordLimits = ({ job, cord }: TestedJob): boolean =>
  cord !== undefined || job.Limit?.Name === Limit_TRC

export function getProfileLimitType(tested: TestedJob): ProfileLimit_Type {
  const type = judgingJob(tested).ProfileLimit?.Type
  return Object.values(ProfileLimit_Type).includes(type) ? type : ProfileLimit_Type.Certification
}

type LimitedJob = Pick<ProjectProfileModel, 'Limit' | 'ProfileLimit'>

/** The allowed dB by wavelength, for a link of so many metres. */
export function getJobLimits(
  { Limit: limit, ProfileLimit: parts }: LimitedJob,
  length: DecimalValue | undefined,
  type: string = parts.Type,
): BySide<Limit> {
  const limitOf = (loss: DecimalValue | undefined) =>
    loss === '-'
      ? loss
      : bleFormula.testLimit(
          loss,
          length,
          limit.EndAdapterLoss,
          parts.NoOfEndConnector,
          limit.AdapterLoss,
          parts.NoOfAdaptor,
          limit.SpliceLoss,
          parts.NoOfSplice,
          type,
        )
  return { long: limitOf(limit.LongLoss), short: limitOf(limit.ShortLoss) }
}

/** The allowed dB that the user has set for the reference cord. */
export function getCordLimits(tested: TestedJob): BySide<number> {
  const { Limit: limit } = judgingJob(tested)
  return {
    long: Number(limit?.LongLimit ?? limit?.LongLoss ?? 0),
    short: Number(limit?.ShortLimit ?? limit?.ShortLoss ?? 0),
  }
}

/** The limits of all applications, as the master data have them. */
export let applicationLimits: readonly AppCertificationNetWorkModel[] = []
export function setApplicationLimits(limits: readonly AppCertificationNetWorkModel[]): void {
  applicationLimits = limits
}

/** As it is, or with losses that the user has changed. */
export const isLimitOfApplication = (
  limit: LimitModel,
  application: AppCertificationNetWorkModel,
): boolean =>
  application.Standard === limit.Standard &&
  application.FiberGrade === limit.Type &&
  getUnmarkedLimitName(application.LimitName) === getUnmarkedLimitName(limit.Name)

/** The greatest length in metres of the application that a job is certified for. */
export function getMaximumLength(job: LimitedJob): number | undefined {
  const isJobs = (application: AppCertificationNetWorkModel) =>
    isLimitOfApplication(job.Limit, application)
  // The chosen one is that which the user tapped last, which may have been for another job.
  const application = isJobs(AppCertificationInfo)
    ? AppCertificationInfo
    : applicationLimits.find(isJobs)
  return readNumber(application?.Length)
}
