// The network applications by whose limits the current job can be judged.
import { LogCategory, ProfileLimit_Type } from '../../core/constants'
import { setAppCertificationInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { readNumber } from '../../core/numbers'
import type { AppCertificationNetWorkModel, CabelModel, DecimalValue } from '../../core/records'
import { getUnmarkedLimitName } from '../../measurement/limitNames'
import { AppCertificationNetWorkRepo } from '../../repositories/applicationRepos'
import { findForJob } from '../choices/choices'
import { editLimit, giveLimit, type LimitEdit, type LimitedJob } from './limitEdit'

const reload = () => AppCertificationNetWorkRepo.loadNetworkAppCer()

/** The standards that have applications for the fiber of the job's present limit. */
export async function findApplicationStandards(): Promise<readonly string[]> {
  const standards = await findForJob({
    find: family => AppCertificationNetWorkRepo.getStandardName(CurrentProfile.Limit?.Type, family),
    reload,
    log: {
      found: 'Get standard in app certification.',
      notFound: 'Failed to get standard in app certification.',
    },
  })
  return standards.map(({ Standard }) => Standard)
}

/** For every fiber grade, not only for that of the job. */
export const findApplications = (
  standard: string,
): Promise<readonly AppCertificationNetWorkModel[]> =>
  findForJob({
    find: family => AppCertificationNetWorkRepo.getAppCerti_LimitName(standard, family),
    reload,
    log: {
      found: 'Get Certification limit type.',
      notFound: 'Failed to get Certification limit type.',
    },
  })

/** The app remembers the latest choice, also after a restart. The job has yet to get it. */
export function rememberApplication(application: AppCertificationNetWorkModel): void {
  setAppCertificationInfo(application)
  logInfo(
    'update App Certification  value and go back AppNetworkCertification screen.',
    LogCategory.DATABASE,
    CurrentProfile.ProfileName,
  )
}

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
