// Nothing leads here: Android itself refuses the app where it is older than `minSdkVersion` in
// `android/variables.gradle`.
import { useEffect } from 'react'
import { OrganisationHeader } from '../../accounts/OrganisationRow'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { CustomScreen } from '../../ui/CustomScreen'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { useNavigation } from '../../ui/navigation'
import styles from './CompatibilityCheckScreen.module.css'

declare module '../../ui/navigation' {
  interface Routes {
    CompatibilityCheckScreen: undefined
  }
}

const LAST_UNSUPPORTED_ANDROID = 10

/** Tells the user of a phone that is too old; any other goes on to the start at once. */
export default function CompatibilityCheckScreen() {
  const navigation = useNavigation()
  const release = platform.device.systemVersion
  const isSupported = Number(release) > LAST_UNSUPPORTED_ANDROID
  useEffect(() => {
    if (isSupported) navigation.navigate('SplashScreen')
  }, [isSupported, navigation])
  if (isSupported) return null

  const { COMPATIBILITYISSUE, ANDROIDVERSIONINFO, NOTCOMPATIBLEMSG, COMPATIBLEMSG } =
    strings.CompatibilityScreen
  return (
    <CustomScreen isSafe>
      <OrganisationHeader />
      <main className={styles.page} data-testid="CompatibilityCheckScreen">
        <Notice
          icon={IMAGE_CONSTANT.Cancel}
          title={COMPATIBILITYISSUE}
          text={`${ANDROIDVERSIONINFO} ${release}. ${NOTCOMPATIBLEMSG} ${COMPATIBLEMSG}`}
          action={{
            label: strings.bleText.CLOSETITLE,
            onPress: () => void platform.lifecycle.exitApp?.(),
          }}
        />
      </main>
    </CustomScreen>
  )
}
