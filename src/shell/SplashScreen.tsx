import { useEffect, useState } from 'react'
import { AppVersion } from '../core/constants'
import { isQeb } from '../core/edition'
import { strings } from '../i18n/strings'
import { useNavigation } from '../ui/navigation'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { LogoPage } from './LogoPage'
import { checkForUpdates, isBetaBuild, nextRoutes, runStartup } from './startup'

declare module '../ui/navigation' {
  interface Routes {
    SplashScreen: undefined
  }
}

/** Once for the life of the app, also when a crash has brought the splash screen back. */
let startup: Promise<void> | undefined

export default function SplashScreen() {
  const navigation = useNavigation()
  const [isBetaNoticeShown, setBetaNoticeShown] = useState(false)

  const openNext = async () => {
    for (const name of await nextRoutes()) navigation.navigate(name)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once for the life of the app
  useEffect(() => {
    if (startup) return void startup.then(openNext)
    startup = runStartup()
    void startup.then(async () => {
      if (isBetaBuild()) {
        setBetaNoticeShown(true)
        return
      }
      await checkForUpdates()
      await openNext()
    })
  }, [])

  return (
    <LogoPage
      name={isQeb ? strings.SplashScreen.ORLINGA : strings.SplashScreen.MARVEX}
      detail={`Version ${AppVersion.VERSION}`}
      testID="SplashScreen"
    >
      {isBetaNoticeShown && (
        <PopupModalComponent
          labelName="BetaMarvex"
          descriptionName={strings.SplashScreen.BETANOTICE}
          cancelButtonVisible="false"
          onpressOK={() => {
            setBetaNoticeShown(false)
            void openNext()
          }}
        />
      )}
    </LogoPage>
  )
}
