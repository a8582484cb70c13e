/*
 * Lets the user choose one of the standards that findApplicationStandards loads, each a plain
 * string that is its own row text. The choice changes nothing in the job: it only travels on, as
 * item, to the AppCertiLimitList screen. ChooseScreen does the loading and drawing, while this
 * component supplies the job's present limit and the test that marks a row as current.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ChooseScreen } from '../../ui/frames/ChooseScreen'
import { useNavigation } from '../../ui/navigation'
import { findApplicationStandards } from './applications'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    AppCertiStandardList: undefined
  }
}

/** The standards that have limits for network applications. */
export default function AppCertiStandardListScreen() {
  const navigation = useNavigation()
  // A job without a limit gives undefined here, which equals no standard, so no row is marked.
  const present = useCurrent(() => CurrentProfile.Limit?.Standard)
  const texts = strings.AppCertiStandardList
  return (
    <ChooseScreen
      title={texts.APPLIMIT}
      current={useCurrentLimit()}
      heading={texts.STANDARDLIMIT}
      load={findApplicationStandards}
      row={{
        text: standard => standard,
        isCurrent: standard => standard === present,
        leadsOn: true,
        testID: 'ApplicationStandard',
      }}
      onChoose={item => navigation.navigate('AppCertiLimitList', { item })}
      log={{
        back: 'Moved from AppCertiStandardList screen to previous screen',
        home: 'Moved from AppCertiStandardList screen to home screen',
      }}
    />
  )
}
