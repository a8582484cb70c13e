/*
 * Lists the network applications of the standard named in the route, with those made for the grade
 * of the job's cable first. A tap on a fitting one remembers it and opens its limit; a tap on
 * another one puts it into `questioned`, which shows a popup that opens it on OK or drops it on
 * cancel. The job itself is not changed here.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import type { AppCertificationNetWorkModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { isLimitOfApplication } from '../../measurement/jobLimits'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { differInGrade } from '../choices/cables'
import { useQuestionedChoice } from '../useJobsOwn'
import { findApplications, rememberApplication } from './applications'
import { useCurrentLimit } from './useCurrentLimit'

/**
 * Adds the parameters of this route to the shared `Routes`, which is what gives `useRoute` below
 * its types.
 */
declare module '../../ui/navigation' {
  interface Routes {
    /** The standard. */
    AppCertiLimitList: { item: string }
  }
}

/** The network applications of a standard. A tap shows the limit, which the job then can get. */
export default function AppCertiLimitListScreen() {
  const navigation = useNavigation()
  const { item: standard } = useRoute<'AppCertiLimitList'>().params
  const { Limit: limit, Cable: cable } = useCurrent(() => CurrentProfile)
  const [questioned, setQuestioned] = useQuestionedChoice<AppCertificationNetWorkModel>()
  /** The same application allows another grade another length. */
  const isUnfit = ({ FiberGrade }: AppCertificationNetWorkModel) =>
    differInGrade(FiberGrade, cable.PerformanceGrade)

  // Sorts a copy, because `sort` works in place and would reorder the array that was loaded.
  // Fitting ones count as 0 and others as 1; as the sort is stable, each group keeps its former
  // order.
  const findFittingFirst = async () =>
    [...(await findApplications(standard))].sort(
      (left, right) => Number(isUnfit(left)) - Number(isUnfit(right)),
    )
  const open = (application: AppCertificationNetWorkModel) => {
    // Closes the question first, or it would still be open when the user comes back to this list.
    setQuestioned()
    rememberApplication(application)
    navigation.push('AppNetworkCertification', { application })
  }
  // Both ways end in `open`, the unfit one only after the user has agreed.
  const choose = (application: AppCertificationNetWorkModel) =>
    isUnfit(application) ? setQuestioned(application) : open(application)
  const texts = strings.AppCertiStandardList
  return (
    <ChooseScreen
      title={texts.APPLIMIT}
      current={useCurrentLimit()}
      heading={texts.LIMITNAME}
      load={findFittingFirst}
      row={{
        text: application => {
          // Bold type marks what fits the cable, so the border between the two groups can be seen.
          const Text = isUnfit(application) ? 'span' : 'strong'
          return <Text>{`${application.LimitName} ${application.FiberGrade}`}</Text>
        },
        isCurrent: application => isLimitOfApplication(limit, application),
        testID: 'Application',
      }}
      onChoose={choose}
      log={{
        back: 'Moved from Certification type screen to previous screen',
        home: 'Moved from Certification type screen to home screen',
      }}
    >
      {questioned && (
        <PopupModalComponent
          labelName={strings.Limits.ALERT}
          descriptionName={formatString(
            strings.Limits.OTHERGRADE_MSG,
            questioned.FiberGrade,
            cable.PerformanceGrade,
          )}
          onpressOK={() => open(questioned)}
          onpressCancel={() => setQuestioned()}
        />
      )}
    </ChooseScreen>
  )
}
