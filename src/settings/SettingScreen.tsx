import { logInfo } from '../core/log'
import { strings } from '../i18n/strings'
import { BackBottomComponent } from '../ui/BottomBar'
import { CustomScreen } from '../ui/CustomScreen'
import { HeaderComponent } from '../ui/HeaderComponent'
import { CommonActions, useNavigation } from '../ui/navigation'
import { ControlsComponent } from './ControlsComponent'
import styles from './SettingScreen.module.css'

declare module '../ui/navigation' {
  interface Routes {
    SettingScreen: undefined
  }
}

export default function SettingScreen() {
  const navigation = useNavigation()
  const leave = (open: () => void) => () => {
    logInfo('Moved from Demo mode screen to home screen')
    open()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.Setting_screen.SETTING} />
      <main className={styles.sections} data-testid="SettingScreen">
        <ControlsComponent />
      </main>
      <BackBottomComponent
        onclickBack={leave(() =>
          navigation.dispatch(
            CommonActions.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] }),
          ),
        )}
        onclickHome={leave(() => navigation.navigate('NewHomeScreen'))}
      />
    </CustomScreen>
  )
}
