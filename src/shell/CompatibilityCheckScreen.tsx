import { useEffect } from 'react'
import { TopHeaderComponent } from '../accounts/TopHeaderComponent'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { ActionButton } from '../ui/ActionButton'
import { CustomScreen } from '../ui/CustomScreen'
import { FitText } from '../ui/FitText'
import { IMAGE_CONSTANT } from '../ui/images'
import { useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import styles from './CompatibilityCheckScreen.module.css'

declare module '../ui/navigation' {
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
      <TopHeaderComponent />
      <main className={styles.page} data-testid="CompatibilityCheckScreen">
        <h1 className={styles.title}>
          <Picture source={IMAGE_CONSTANT.Cancel} size={40} />
          {COMPATIBILITYISSUE}
        </h1>
        {[`${ANDROIDVERSIONINFO} ${release}. `, NOTCOMPATIBLEMSG, COMPATIBLEMSG].map(text => (
          <FitText key={text} smallest={0.5}>
            {text}
          </FitText>
        ))}
      </main>
      <div className={styles.close}>
        <ActionButton
          tag="negative"
          label={strings.bleText.CLOSETITLE}
          onPress={() => void platform.lifecycle.exitApp()}
        />
      </div>
    </CustomScreen>
  )
}
