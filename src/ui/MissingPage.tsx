import { strings } from '../i18n/strings'
import { HomeBottomTabInner } from './BottomBar'
import { CustomScreen } from './CustomScreen'
import { IMAGE_CONSTANT } from './images'
import styles from './MissingPage.module.css'
import { Notice } from './Notice'
import { useRoute } from './navigation'

/** Without them the app has not started yet, and no other screen would work. */
const firstScreens = ['SplashScreen', 'AppStartPermissionScreen', 'NewHomeScreen']

/**
 * In place of a screen whose files are being loaded, or could not be: then they can be asked for again.
 * What runs on other screens goes on.
 */
export function MissingPage({ onRetry }: { onRetry?: () => void }) {
  const canLeave = !firstScreens.includes(useRoute().name)
  const { MISSINGSCREEN, MISSINGSCREENDETAILS } = strings.Error
  return (
    <CustomScreen isSafe>
      <main className={styles.page} data-testid="MissingPage">
        {onRetry ? (
          <Notice
            icon={IMAGE_CONSTANT.Warning}
            title={MISSINGSCREEN}
            text={MISSINGSCREENDETAILS}
            action={{ label: strings.SetReference.RETRY, onPress: onRetry, testID: 'LoadAgain' }}
          />
        ) : (
          <Notice isBusy text={strings.TestResults.LOADING} />
        )}
      </main>
      {canLeave && <HomeBottomTabInner />}
    </CustomScreen>
  )
}
