import { AppVersion } from '../core/constants'
import { strings } from '../i18n/strings'
import { Section } from '../ui/Section'
import { HorizontalSeparator } from '../ui/separators'
import { AvailableFirmware } from './AvailableFirmware'
import { LanguageRow } from './LanguageRow'
import { ResetAppRow } from './ResetAppRow'
import { SettingOption } from './SettingOption'

/** The app itself: its version, its data and its help. */
export const MobileAppComponent = () => (
  <Section title={strings.MobileAppComponent.MOBILEAPP}>
    <SettingOption
      label={strings.MobileAppComponent.VERSION}
      icon="Version"
      text={AppVersion.VERSION}
      testId="Version"
    />
    <HorizontalSeparator />
    <AvailableFirmware />
    <LanguageRow />
    <HorizontalSeparator />
    <SettingOption
      label={strings.MobileAppComponent.LOG}
      icon="Log"
      navigateTo="ShareLogScreen"
      testId="Log"
    />
    <HorizontalSeparator />
    <SettingOption
      label={strings.MobileAppComponent.INTERNALBACKUP}
      icon="AppStorage"
      navigateTo="AppStorage"
      testId="AppStorageNavigationBtn"
    />
    <HorizontalSeparator />
    <ResetAppRow />
    <HorizontalSeparator />
    <SettingOption
      label={strings.MobileAppComponent.ABOUTUS}
      icon="AboutUs"
      navigateTo="Aboutus"
      testId="AboutUs"
    />
    <HorizontalSeparator />
    <SettingOption
      label={strings.MobileAppComponent.REPORTISSUE}
      icon="ReportIssue"
      navigateTo="ReportIssueScreen"
      testId="ReportIssue"
    />
    <HorizontalSeparator />
    <SettingOption
      label={strings.MobileAppComponent.HELPMENU}
      icon="HelpMenu"
      navigateTo="HelpMenu"
      testId="HelpMenu"
    />
  </Section>
)
