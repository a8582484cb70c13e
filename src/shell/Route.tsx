import { useEffect, useLayoutEffect, useState } from 'react'
import { CurrentDeviceInfo } from '../core/current'
import { logInfo } from '../core/log'
import { useCurrent } from '../core/readers'
import { useAppSelector } from '../core/store'
import { changeLanguage } from '../i18n/changeLanguage'
import { CurrentLanguage, strings } from '../i18n/strings'
import { languageTags } from '../i18n/tables'
import { platform } from '../platform/platform'
import { watchRememberedLink } from '../tester/linkCheck'
import { rememberedLink } from '../tester/rememberedLink'
import { hasUnsavedResult } from '../testing/liveTest/unsavedResults'
import { CustomToastComponent } from '../ui/CustomToastComponent'
import { useBackButton } from '../ui/overlays'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { StackView } from '../ui/StackView'
import { closeApp, isAppClosing } from './closeApp'
import { routes } from './routes'

/** The app speaks the language of the settings, also when a restored backup changes them. */
function useLanguage(): void {
  const chosen = useAppSelector(state => state.settingInfo.localization)
  useEffect(() => void changeLanguage(chosen), [chosen])
  const spoken = useCurrent(() => CurrentLanguage)
  // For screen readers, and for the forms of letters.
  useLayoutEffect(() => {
    document.documentElement.lang = languageTags[spoken]
  }, [spoken])
}

/** The tree of screens, and what belongs to all of them. */
export function Route() {
  useLanguage()

  const link = useAppSelector(rememberedLink)
  useEffect(() => link && watchRememberedLink(link, isAppClosing), [link])

  const [isAsking, setAsking] = useState(false)
  // Here, beneath all screens: whatever lies open on them is closed first.
  useBackButton(() => {
    // A browser leaves the page then, which costs the same.
    if (!platform.lifecycle.exitApp) return hasWorkToLose()
    if (isAppClosing()) return true
    logInfo('Back Button Pressed.')
    setAsking(true)
    return true
  })
  return (
    <>
      <StackView routes={routes} initialRouteName="SplashScreen" />
      {isAsking && <CloseQuestion onAnswer={() => setAsking(false)} />}
      <CustomToastComponent />
    </>
  )
}

const hasWorkToLose = (): boolean => CurrentDeviceInfo.IsConnected === true || hasUnsavedResult()

/** Leaving a test by a slip of the thumb costs it, so the back button only asks. */
function CloseQuestion({ onAnswer }: { onAnswer: () => void }) {
  const { CLOSETITLE, CLOSEDETAILS } = strings.bleText
  const { AUTOTESTRESULT } = strings.SummaryAutoTestScreen
  return (
    <PopupModalComponent
      labelName={CLOSETITLE}
      descriptionName={hasUnsavedResult() ? `${CLOSEDETAILS}\n**${AUTOTESTRESULT}**` : CLOSEDETAILS}
      onpressOK={() => {
        onAnswer()
        void closeApp()
      }}
      onpressCancel={onAnswer}
    />
  )
}
