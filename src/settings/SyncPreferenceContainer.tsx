import { CurrentUser } from '../core/current'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { Section } from '../ui/Section'
import { HorizontalSeparator } from '../ui/separators'
import { SettingOption } from './SettingOption'

export function SyncPreferenceContainer() {
  const hasFolder = useCurrent(() => Boolean(CurrentUser.sharedfodlerurl))
  return (
    <Section title={strings.SyncComponent.SYNC}>
      <SettingOption
        label={strings.SyncComponent.AUTOSYNCCONFIGURATION}
        icon="CloudSync"
        navigateTo="AutoSyncConfigurationScreen"
        testId="syncNavigationClick"
        isDisabled={!hasFolder}
      />
      <HorizontalSeparator />
      <SettingOption
        label={strings.SyncComponent.RECYCLEBIN}
        icon="RecycleBin"
        navigateTo="RecycleBinScreen"
        testId="RecycleBinNavigationBtn"
      />
    </Section>
  )
}
