import { buildSettings } from '../../core/buildSettings'
import { isQeb } from '../../core/edition'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { classNames } from '../../ui/classNames'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import styles from './AboutUsScreen.module.css'
import { ContactRow } from './ContactRow'
import { partnerWebsite } from './contacts'
import { SupportDetails, SupportModal } from './SupportDetails'

declare module '../../ui/navigation' {
  interface Routes {
    Aboutus: undefined
  }
}

const CompanyInfo = ({ name, address }: { name: string; address: string }) => (
  <div className={styles.company}>
    <strong>{name}</strong>
    <p>{address}</p>
  </div>
)

/** A browser tells by itself when it opens no page. */
const openPage = (url: string, problem: string) => () =>
  void platform.links.open(url).catch(error => console.error(problem, error))

const WebsiteRow = ({ url, last }: { url: string; last?: boolean }) => (
  <ContactRow
    label={strings.AboutUs.WEBSITE_TITLE}
    value={strings.AboutUs.WEBSITE}
    onPress={openPage(url, "Couldn't open web site")}
    last={last}
    testID="WebsiteLink"
  />
)

function MakerDetails() {
  const texts = strings.AboutUs
  const { website, privacyPolicy } = buildSettings.contact
  return (
    <>
      <Section className={styles.brand}>
        <Picture source={IMAGE_CONSTANT.QorvellNetworksLogo} className={styles.logo} />
        <p className={styles.description}>{texts.DESCRIPTION}</p>
      </Section>
      <Section>
        <WebsiteRow url={website} />
        <ContactRow
          label={texts.LEGAL}
          value={texts.PRIVACY_POLICY}
          badge={texts.VIEW}
          onPress={openPage(privacyPolicy, "Couldn't open URL")}
          last
          testID="PrivacyLink"
        />
      </Section>
      <Section>
        <CompanyInfo name={texts.COMPANYNAME} address={texts.COMPANY_ADDRESS} />
        <CompanyInfo name={texts.COMPANY_NAME_2} address={texts.COMPANY_ADDRESS_2} />
      </Section>
      <SupportModal />
    </>
  )
}

function PartnerDetails() {
  const texts = strings.AboutUs
  return (
    <>
      <Section className={styles.brand}>
        <Picture
          source={IMAGE_CONSTANT.NewLogo}
          className={classNames(styles.logo, styles.partner)}
        />
      </Section>
      <Section>
        <CompanyInfo name={texts.COMPANYNAME} address={texts.COMPANY_ADDRESS} />
      </Section>
      <Section>
        <WebsiteRow url={partnerWebsite} last />
      </Section>
      <SupportDetails showWebsite={false} />
    </>
  )
}

export default function AboutUsScreen() {
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.MobileAppComponent.ABOUTUS} />
      <main className={styles.cards} data-testid="AboutUsScreen">
        {isQeb ? <PartnerDetails /> : <MakerDetails />}
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
