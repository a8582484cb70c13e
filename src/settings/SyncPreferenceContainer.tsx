import { strings } from '../i18n/strings'
import { Section } from '../ui/Section'
import { SettingOption } from './SettingOption'

export const SyncPreferenceContainer = () => (
  <Section title={strings.SyncComponent.SYNC}>
    <SettingOption
      label={strings.SyncComponent.RECYCLEBIN}
      icon="RecycleBin"
      navigateTo="RecycleBinScreen"
      testId="RecycleBinNavigationBtn"
    />
  </Section>
)
