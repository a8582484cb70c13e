import { classNames } from '../../ui/classNames'
import { FitText } from '../../ui/FitText'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Spinner } from '../../ui/Spinner'
import styles from './HubTool.module.css'

interface HubToolProps {
  label: string
  picture: ImageSource
  onPress: () => void
  disabled?: boolean
  isBusy?: boolean
  isOn?: boolean
  /** What is still to be done with it. */
  warning?: string
  testID: string
}

/** One tool of the hub; green while it runs. */
export const HubTool = ({
  label,
  picture,
  onPress,
  disabled,
  isBusy,
  isOn,
  warning,
  testID,
}: HubToolProps) => (
  <button
    type="button"
    className={classNames(styles.tool, isOn && styles.on)}
    disabled={disabled}
    // Not disabled: it would lose the focus.
    aria-disabled={isBusy}
    aria-busy={isBusy}
    aria-pressed={isOn}
    aria-description={warning}
    onClick={() => isBusy || onPress()}
    data-testid={testID}
  >
    {isBusy ? <Spinner size={24} /> : <Picture source={picture} size={24} />}
    <FitText lines={2} smallest={0.8}>
      {label}
    </FitText>
    {warning && <Picture source={IMAGE_CONSTANT.Warning} size={22} className={styles.warning} />}
  </button>
)
