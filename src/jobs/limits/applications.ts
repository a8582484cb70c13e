// The network applications by whose limits the current job can be judged.
import { LogCategory } from '../../core/constants'
import { setAppCertificationInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import type { AppCertificationNetWorkModel } from '../../core/records'
import { AppCertificationNetWorkRepo } from '../../repositories/networkRepos'
import { findForJob } from '../choices/choices'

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
