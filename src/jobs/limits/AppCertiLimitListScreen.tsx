import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import type { AppCertificationNetWorkModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { isLimitOfApplication } from '../../measurement/jobLimits'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import { findApplications, rememberApplication } from './applications'
import { useCurrentLimit } from './useCurrentLimit'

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
  const choose = (application: AppCertificationNetWorkModel) => {
    rememberApplication(application)
    navigation.push('AppNetworkCertification', { application })
  }
  const texts = strings.AppCertiStandardList
  return (
    <ChooseScreen
      title={texts.APPLIMIT}
      current={useCurrentLimit()}
      heading={texts.LIMITNAME}
      load={() => findApplications(standard)}
      row={{
        text: ({ LimitName, FiberGrade }) => {
          // The same application allows another grade another length.
          const Text = FiberGrade === cable.PerformanceGrade ? 'strong' : 'span'
          return <Text>{`${LimitName} ${FiberGrade}`}</Text>
        },
        isCurrent: application => isLimitOfApplication(limit, application),
        testID: 'Application',
      }}
      onChoose={choose}
      log={{
        back: 'Moved from Certification type screen to previous screen',
        home: 'Moved from Certification type screen to home screen',
      }}
    />
  )
}
