// Limits of another kind, which a job gets once the user has seen and saved their values.
import { ProfileLimit_Type } from '../../core/constants'
import { readNumber } from '../../core/numbers'
import type {
  AppCertificationNetWorkModel,
  CabelModel,
  DecimalValue,
  LimitModel,
  ProfileLimitModel,
} from '../../core/records'
import { getUnmarkedLimitName } from '../../measurement/limitNames'
import { editLimit, isLossBudget, type LimitEdit, type LimitedJob } from './limitEdit'

/** What else the job's limit holds stays in it, but for the values that edits were held against. */
const giveLimit = (
  job: LimitedJob,
  limit: Partial<LimitModel>,
  parts: ProfileLimitModel,
): LimitedJob => ({
  Limit: {
    ...job.Limit,
    OriginalValues: undefined,
    CappedLimitMax: undefined,
    isTIAorISO: false,
    ...limit,
  },
  ProfileLimit: { ...job.ProfileLimit, ...parts },
})

/** dB that a link may lose until the user says otherwise. */
const USUAL_BUDGET = 3

const giveLossBudget = (job: LimitedJob): LimitedJob =>
  giveLimit(
    job,
    {
      Name: ProfileLimit_Type.LossBudget,
      Standard: '',
      ShortLoss: USUAL_BUDGET,
      LongLoss: USUAL_BUDGET,
      EndAdapterLoss: 0,
      AdapterLoss: 0,
      SpliceLoss: 0,
    },
    { Type: ProfileLimit_Type.LossBudget, NoOfEndConnector: 0, NoOfAdaptor: 0, NoOfSplice: 0 },
  )

/** A copper job has no such limit. A cable of a grade that no standard knows can enter a job with it. */
export const openLossBudget = (job: LimitedJob, Cable?: CabelModel): LimitEdit =>
  editLimit(!job.ProfileLimit || isLossBudget(job) ? job : giveLossBudget(job), {
    place: 'Loss Budget',
    saved: 'update current profile in all Loss Budget value and go bck profile detaails screen.',
    besides: Cable && { Cable },
  })

/** What the parts of a link usually lose, in dB. */
const usualLosses = { EndAdapterLoss: 0.5, AdapterLoss: 0.75, SpliceLoss: 0.3 }
const END_CONNECTORS = 2

/** A limit of another kind has left zeros or nothing at all. */
const orUsual = <T extends DecimalValue>(value: T | undefined, usual: T): T =>
  value !== undefined && readNumber(value) ? value : usual

function giveApplication(job: LimitedJob, application: AppCertificationNetWorkModel): LimitedJob {
  const { Limit, ProfileLimit } = job
  return giveLimit(
    job,
    {
      Name: getUnmarkedLimitName(application.LimitName),
      Standard: application.Standard,
      ProfileType: application.Type,
      Type: application.FiberGrade,
      ShortLoss: application.ShortWL,
      LongLoss: application.LongWL,
      EndAdapterLoss: orUsual(Limit.EndAdapterLoss, usualLosses.EndAdapterLoss),
      AdapterLoss: orUsual(Limit.AdapterLoss, usualLosses.AdapterLoss),
      SpliceLoss: orUsual(Limit.SpliceLoss, usualLosses.SpliceLoss),
    },
    {
      Type: ProfileLimit_Type.AppCertification,
      NoOfEndConnector: orUsual(ProfileLimit.NoOfEndConnector, END_CONNECTORS),
      NoOfAdaptor: orUsual(ProfileLimit.NoOfAdaptor, 0),
      NoOfSplice: orUsual(ProfileLimit.NoOfSplice, 0),
    },
  )
}

/** A copper job has none, either. */
export const openApplication = (
  job: LimitedJob,
  application?: AppCertificationNetWorkModel,
  Cable?: CabelModel,
): LimitEdit =>
  editLimit(application && job.ProfileLimit ? giveApplication(job, application) : job, {
    place: 'app network certification',
    saved:
      'update current profile in all app certification value and go back profile details screen.',
    besides: Cable && { Cable },
  })
