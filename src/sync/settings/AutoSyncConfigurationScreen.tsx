import type { ReactNode } from 'react'
import { CurrentSettingsInfo } from '../../core/current'
import { DefaultSettingsInfo } from '../../core/defaultSettings'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { changeSettings } from '../../repositories/changeSettings'
import { TriggerManager } from '../../repositories/syncState'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import { Switch } from '../../ui/Switch'
import { HorizontalSeparator } from '../../ui/separators'
import styles from './AutoSyncConfigurationScreen.module.css'
import { HousekeepingButton } from './HousekeepingButton'
import { SyncComponent } from './SyncComponent'

declare module '../../ui/navigation' {
  interface Routes {
    AutoSyncConfigurationScreen: undefined
  }
}

async function handleToggleForAutoSync(isOn: boolean): Promise<void> {
  const manager = new TriggerManager()
  await (isOn ? manager.startSession() : manager.stopSession())
  const change = isOn ? 'Enabled' : 'Disabled'
  logInfo(
    `Background Sync ${change} from AutoSync Configuration Screen:: ${TriggerManager.syncEnabled}`,
  )
}

function handleToggleForTestResultAutoSync(isOn: boolean): void {
  TriggerManager.TestResultDownload = isOn
  changeSettings({ includeTestResultsInSync: !isOn })
}

interface SwitchRowProps {
  icon: string
  title: string
  text: string
  value: boolean
  onChange: (value: boolean) => void
  testID: string
}

const SwitchRow = ({ icon, title, text, value, onChange, testID }: SwitchRowProps): ReactNode => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the switch stands in it
  <label className={styles.row}>
    <Picture source={icon} size={24} tint="var(--primary)" />
    <span className={styles.text}>
      {title}
      <small>{text}</small>
    </span>
    <span className={styles.value}>
      {value ? strings.SyncComponent.ON : strings.SyncComponent.OFF}
    </span>
    <Switch value={value} onValueChange={onChange} label={title} testID={testID} />
  </label>
)

/** How the phone syncs with its organisation's folder, and how that goes. */
export default function AutoSyncConfigurationScreen() {
  const navigation = useNavigation()
  const texts = strings.SyncComponent
  const { autoSync, includeTestResultsInSync } = useCurrent(() => CurrentSettingsInfo)
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.AUTOSYNCCONFIGURATION} />
      <main className={styles.cards} data-testid="AutoSyncConfigurationScreen">
        <SyncComponent />
        <Section title={texts.SYNC}>
          <div data-testid="AutoSyncConfigurationScreenSwitches">
            <SwitchRow
              icon={IMAGE_CONSTANT.CloudSync}
              title={texts.AUTOSYNC}
              text={texts.AUTOSYNC_DESC}
              value={autoSync ?? DefaultSettingsInfo.autoSync}
              onChange={isOn => void handleToggleForAutoSync(isOn)}
              testID="BackgroundSyncToggleBtn"
            />
            <HorizontalSeparator />
            <SwitchRow
              icon={IMAGE_CONSTANT.DownloadFile}
              title={texts.DOWNLOADTESTRESULTS}
              text={texts.DOWNLOADTESTRESULTS_DESC}
              value={!includeTestResultsInSync}
              onChange={handleToggleForTestResultAutoSync}
              testID="BackgroundTestResultSyncToggleBtn"
            />
          </div>
        </Section>
        <HousekeepingButton />
      </main>
      <BackBottomComponent
        onclickBack={() => {
          logInfo('Press back button and goBack.')
          navigation.goBack()
        }}
        onclickHome={() => {
          logInfo('Press home button and go to home screen.')
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}
