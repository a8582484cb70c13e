/*
 * Offers three switches for settings that affect how testers' figures are handled. All of them
 * read the current settings live, but they write in two ways: the LSPM and the length equation
 * switches replace the settings in memory through changeForNow, while the one for power using
 * temperature goes through changeSettings of the repositories. A new switch has to choose between
 * the two, depending on whether its value may be gone after a restart.
 */
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../../core/current'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import type { SettingInfoModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { changeSettings } from '../../repositories/changeSettings'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { CustomSwitch } from '../../ui/CustomSwitch'
import cards from '../../ui/cards.module.css'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { HorizontalSeparator } from '../../ui/separators'

declare module '../../ui/navigation' {
  interface Routes {
    /**
     * The name of the route differs from that of the component: navigate with
     * FiberTechnicalParameters, without the ending Screen.
     */
    FiberTechnicalParameters: undefined
  }
}

/** Until the app ends. */
const changeForNow = (changes: SettingInfoModel): void =>
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, ...changes })

/** How fiber testers' figures are computed, and whether power meters write theirs down. */
export default function FiberTechnicalParametersScreen() {
  const navigation = useNavigation()
  // Used for display only. changeForNow starts from CurrentSettingsInfo as it is at the moment of
  // the tap, so two quick changes add up instead of the second undoing the first. The switches
  // compare with true, so a setting that was never made shows as off.
  const settings = useCurrent(() => CurrentSettingsInfo)
  const { FactoryMenuScreen: texts, TesterComponent } = strings
  // Only the way home is logged; the way back goes to the factory menu by name, whatever screen
  // came before.
  const goHome = () => {
    logInfo('Moved from Factory Menu screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={TesterComponent.FIBER_TECHNICAL_PARAMETERS} />
      <main className={cards.cards} data-testid="FiberTechnicalParameters">
        <Section>
          <CustomSwitch
            title={texts.LSPMDEBUG}
            value={settings.lspmDebug === true}
            onValueChange={lspmDebug => changeForNow({ lspmDebug })}
            testID="debugLSPMSwitchBtn"
          />
          <HorizontalSeparator />
          <CustomSwitch
            title={TesterComponent.LENGTH_EQUATION_CORRECTION}
            value={settings.lengthEquationCorrectionDebug === true}
            onValueChange={isOn => changeForNow({ lengthEquationCorrectionDebug: isOn })}
            titleWidth="60%"
            valueWidth="40%"
            testID="fiberEquationCorrectionSwitchBtn"
          />
          <HorizontalSeparator />
          <CustomSwitch
            title={texts.POWER_USING_TEMPERATURE}
            value={settings.isPowerUsingTemperature === true}
            onValueChange={isPowerUsingTemperature => changeSettings({ isPowerUsingTemperature })}
            testID="powerUsingTemperatureSwitchBtn"
          />
        </Section>
      </main>
      <BackBottomComponent
        onclickBack={() => navigation.navigate('FactoryMenuScreen')}
        onclickHome={goHome}
      />
    </CustomScreen>
  )
}
