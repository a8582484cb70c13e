/*
 * Lists the editions that findCategories returns for one standard and the waiting cable, if there
 * is one. It is the middle step of three: the standard arrives as item, and the name of the chosen
 * edition goes on with it to CertificationSelect, where the limit itself is chosen. The cable is
 * handed along so that the last step can still use it.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { useJobsOwn } from '../useJobsOwn'
import { type CableInWaiting, findCategories, isLimitOf } from './certifications'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    /** The standard. */
    CertificationListType: CableInWaiting & { item: string }
  }
}

/** The editions of a standard. */
export default function CertificationListTypeScreen() {
  const navigation = useNavigation()
  // The param is called item because the list before it passes its row on under that name.
  const { item: standard, ...params } = useRoute<'CertificationListType'>().params
  const pendingCable = useJobsOwn(params.pendingCable)
  const job = useCurrent(() => CurrentProfile)
  return (
    <ChooseScreen
      title={strings.Certification.CERTIFICATION}
      current={useCurrentLimit()}
      heading={`${strings.CertificationList.STANDARDLIMIT} : ${standard}`}
      load={() => findCategories(standard, pendingCable)}
      row={{
        text: ({ name }) => name,
        // An edition holds several limits, so it is the current one as soon as one of them is the
        // job's limit.
        isCurrent: ({ limits }) => limits.some(limit => isLimitOf(job, limit)),
        leadsOn: true,
        testID: 'CertificationCategory',
      }}
      onChoose={({ name: category }) =>
        navigation.navigate('CertificationSelect', { standard, category, pendingCable })
      }
      log={{
        back: 'Moved from Certification type screen to limit screen',
        home: 'Moved from Certification type screen to home screen',
      }}
    />
  )
}
