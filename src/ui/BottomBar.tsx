/*
 * Draws the bar at the foot of a screen. The general bar takes its handlers from the screen; the
 * inner one wraps it and supplies handlers that use the navigation. The bar for busy screens
 * consists of pictures alone, without buttons, and is hidden from screen readers.
 */
import type { ReactNode } from 'react'
import { strings } from '../i18n/strings'
import styles from './BottomBar.module.css'
import { IMAGE_CONSTANT } from './images'
import { useNavigation } from './navigation'
import { useWayBack } from './overlays'
import { Picture } from './Picture'

interface BarButtonProps {
  picture: string
  label: string
  onPress?: () => void
  /**
   * Blocks the press and also tints the picture with the button's text colour.
   */
  disabled?: boolean
  testID?: string
  children?: ReactNode
}

/**
 * The label is only read out. Text that is to be seen must come as `children`, which is why the
 * restore button passes the same string twice.
 */
export const BarButton = ({
  picture,
  label,
  onPress,
  disabled,
  testID,
  children,
}: BarButtonProps) => (
  <button
    type="button"
    aria-label={label}
    disabled={disabled}
    className={styles.slot}
    onClick={() => onPress?.()}
    data-testid={testID}
  >
    <Picture source={picture} size={25} tint={disabled ? 'currentcolor' : undefined} />
    {children}
  </button>
)

interface BackBottomProps {
  onclickBack?: () => void
  /** Shows the home button. */
  btnShow?: boolean
  onclickHome?: () => void
  /**
   * Left out unless asked for, whereas home is there unless `btnShow` is false. A hidden home
   * button leaves an empty element in its place; a hidden restore button leaves nothing.
   */
  restoreBtnShow?: boolean
  restoreBtnDisabled?: boolean
  restoreBtnAction?: () => void
  /** Another `BarButton`. */
  children?: ReactNode
}

/** The bar at the foot of a screen, which says itself where back and home lead. */
export function BackBottomComponent({
  onclickBack,
  btnShow = true,
  onclickHome,
  restoreBtnShow,
  restoreBtnDisabled,
  restoreBtnAction,
  children,
}: BackBottomProps) {
  const restore = strings.ProfileDetailsScreen.RESTOREBTN
  // Gets the very handler of the back button, even when there is none, so that the two cannot
  // drift apart.
  useWayBack(onclickBack)
  return (
    <nav className={styles.bar}>
      <BarButton
        picture={IMAGE_CONSTANT.Back}
        label={strings.ModalComponent.BACK}
        onPress={onclickBack}
        testID="BackBtnClick"
      />
      {btnShow ? (
        <BarButton
          picture={IMAGE_CONSTANT.HomeTabIcon}
          label={strings.NewBottomTab.HOME}
          onPress={onclickHome}
          testID="ProjectHomeBtn"
        />
      ) : (
        <span />
      )}
      {restoreBtnShow && (
        <BarButton
          picture={IMAGE_CONSTANT.Restore}
          label={restore}
          onPress={restoreBtnAction}
          disabled={restoreBtnDisabled}
          testID="restrDefaultBtn"
        >
          {restore}
        </BarButton>
      )}
      {children}
    </nav>
  )
}

/** The same bar for screens from which back is back and home is home. */
export function HomeBottomTabInner({ onPressBack }: { onPressBack?: () => void }) {
  const navigation = useNavigation()
  // Serves only when the caller gives no `onPressBack`; a given handler replaces it altogether.
  // With no earlier screen in the history, back leads to the same screen as the home button.
  const goBack = () => {
    if (navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('NewHomeScreen')
  }
  return (
    <BackBottomComponent
      onclickBack={onPressBack ?? goBack}
      onclickHome={() => navigation.navigate('NewHomeScreen')}
    />
  )
}

/** Offers no way out while a screen is busy. */
export const DisableBackBottomComponent = () => (
  <div className={styles.bar} aria-hidden data-testid="DisableBackBottomComponent">
    <span className={styles.slot}>
      <Picture source={IMAGE_CONSTANT.DisableBack} size={25} />
    </span>
    <span className={styles.slot}>
      <Picture source={IMAGE_CONSTANT.DisableHomeTab} size={25} />
    </span>
  </div>
)
