import { useEffect, useState } from 'react'
import { logInfo } from '../core/log'
import { useAppSelector } from '../core/store'
import { setLanguage, strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { watchRememberedLink } from '../tester/linkCheck'
import { rememberedLink } from '../tester/rememberedLink'
import { CustomToastComponent } from '../ui/CustomToastComponent'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { StackView } from '../ui/StackView'
import { closeApp, isAppClosing } from './closeApp'
import { routes } from './routes'

/** Leaving a test by a slip of the thumb costs it, so the back button only asks. */
function CloseQuestion() {
  const [isAsking, setAsking] = useState(false)
  useEffect(
    () =>
      platform.lifecycle.onBack(() => {
        if (isAppClosing()) return true
        logInfo('Back Button Pressed.')
        setAsking(true)
        return true
      }),
    [],
  )
  if (!isAsking) return null
  return (
    <PopupModalComponent
      labelName={strings.bleText.CLOSETITLE}
      descriptionName={strings.bleText.CLOSEDETAILS}
      onpressOK={() => {
        setAsking(false)
        void closeApp()
      }}
      onpressCancel={() => setAsking(false)}
    />
  )
}

/** The tree of screens, and what belongs to all of them. */
export function Route() {
  const language = useAppSelector(state => state.settingInfo.localization)
  // Before the screens beneath read their texts.
  setLanguage(language)

  const link = useAppSelector(rememberedLink)
  useEffect(() => link && watchRememberedLink(link, isAppClosing), [link])
  return (
    <>
      <StackView routes={routes} initialRouteName="SplashScreen" />
      <CloseQuestion />
      <CustomToastComponent />
    </>
  )
}
