/*
 * Ends the choice of a certification limit: it lists the limits of one edition and writes the
 * tapped one into the current job through chooseLimit. Afterwards it opens the Limits screen,
 * telling it whether the job's counts were other than those that come with a new limit. The rows
 * have no leadsOn, unlike those of the lists before, since a tap here already saves.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import type { LimitModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { useJobsOwn } from '../useJobsOwn'
import {
  type CableInWaiting,
  chooseLimit,
  findLimits,
  hasOtherCounts,
  isLimitOf,
} from './certifications'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    CertificationSelect: CableInWaiting & { standard: string; category: string }
  }
}

/** The limits of an edition; a tap puts one into the current job. */
export default function CertificationSelectScreen() {
  const navigation = useNavigation()
  const { standard, category, ...params } = useRoute<'CertificationSelect'>().params
  const pendingCable = useJobsOwn(params.pendingCable)
  const job = useCurrent(() => CurrentProfile)

  const choose = async (limit: LimitModel) => {
    // This has to be asked before chooseLimit, which resets the counts. Afterwards the difference
    // would be gone and the notice on the Limits screen would never appear.
    const areCountsReset = hasOtherCounts(job)
    // A rejection ends the function here, so Limits does not open. The user may also leave while
    // this is pending, hence the focus check that follows.
    await chooseLimit(limit, pendingCable)
    // The editor takes this limit for the one that the user may go back to.
    if (navigation.isFocused()) navigation.push('Limits', { areCountsReset })
  }
  return (
    <ChooseScreen
      title={strings.Certification.CERTIFICATION}
      current={useCurrentLimit()}
      heading={`${strings.CertificationList.STANDARDLIMIT} : ${standard} : ${category}`}
      load={() => findLimits(standard, category, pendingCable)}
      row={{
        text: ({ Name, Type }) => `${Name} ${Type}`,
        isCurrent: limit => isLimitOf(job, limit),
        testID: 'CertificationListItem',
      }}
      onChoose={choose}
      failureText={strings.Limits.SAVEFAILED_MSG}
      log={{
        back: 'Moved from Certification type screen to limit screen',
        home: 'Moved from Certification type screen to home screen',
      }}
    />
  )
}
