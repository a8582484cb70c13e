/*
 * Edits the limit that the job would get from one network application, and with it the cable that
 * may be waiting to be saved. Both come in as route params, pass through useJobsOwn and go to
 * openApplication, which makes the draft. LimitEditor saves that draft by its button, and
 * LimitCard shows the same edit.
 */
import { useCallback } from 'react'
import type { AppCertificationNetWorkModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { useRoute } from '../../ui/navigation'
import { useJobCopy } from '../useJobCopy'
import { useJobsOwn } from '../useJobsOwn'
import { openApplication } from './applications'
import type { CableInWaiting } from './certifications'
import { LimitCard } from './LimitCard'
import { LimitEditor } from './LimitEditor'
import { getLimitGroups, type LimitedJob } from './limitEdit'

declare module '../../ui/navigation' {
  interface Routes {
    AppNetworkCertification: CableInWaiting & { application: AppCertificationNetWorkModel }
  }
}

/** The limit of a network application, which the current job gets when it is saved. */
export default function AppNetworkCertificationScreen() {
  const { params } = useRoute<'AppNetworkCertification'>()
  // This can be undefined although the route requires an application. The editor then counts as
  // not possible, and openApplication has to accept the missing value.
  const application = useJobsOwn(params.application)
  const cable = useJobsOwn(params.pendingCable)
  // The memoised function stays the same from one render to the next until the application or the
  // cable is another one.
  const edit = useJobCopy(
    useCallback(
      (job: LimitedJob) => openApplication(job, application, cable),
      [application, cable],
    ),
  )
  const texts = strings.Limits
  return (
    <LimitEditor
      title={strings.AppCertiStandardList.APPLIMIT}
      draft={edit.draft}
      isPossible={application !== undefined && getLimitGroups(edit.job).length > 0}
      isNew={edit.isNew}
      saveText={texts.SAVE}
      log={{
        back: 'Moved from AppNetworkCertification screen to previous screen',
        home: 'Moved from AppNetworkCertificationscreen to home screen',
      }}
    >
      <LimitCard title={texts.APPLICATION_LIMIT} edit={edit} />
    </LimitEditor>
  )
}
