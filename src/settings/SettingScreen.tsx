import { logInfo } from '../core/log'
import { strings } from '../i18n/strings'
import { BackBottomComponent } from '../ui/BottomBar'
import { CustomScreen } from '../ui/CustomScreen'
import { HeaderComponent } from '../ui/HeaderComponent'
import { useNavigation } from '../ui/navigation'
import { ControlsComponent } from './ControlsComponent'
import { MobileAppComponent } from './MobileAppComponent'
import styles from './SettingScreen.module.css'
import { SyncPreferenceContainer } from './SyncPreferenceContainer'
import { TestComponent } from './TestComponent'
import { TesterComponent } from './tester/TesterComponent'
import { TesterPowerStateComponent } from './tester/TesterPowerStateComponent'

declare module '../ui/navigation' {
  interface Routes {
    SettingScreen: undefined
  }
}

export default function SettingScreen() {
  const navigation = useNavigation()
  const leave = () => {
    logInfo('Moved from Demo mode screen to home screen')
    // What lies beneath stays: a series of tests may be under way there.
    navigation.navigate('NewHomeScreen')
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.Setting_screen.SETTING} />
      <main className={styles.sections} data-testid="SettingScreen">
        <ControlsComponent />
        <TesterPowerStateComponent />
        <SyncPreferenceContainer />
        <TestComponent />
        <TesterComponent />
        <MobileAppComponent />
      </main>
      <BackBottomComponent onclickBack={leave} onclickHome={leave} />
    </CustomScreen>
  )
}
