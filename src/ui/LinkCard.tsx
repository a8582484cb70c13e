import { IMAGE_CONSTANT, type ImageSource } from './images'
import styles from './LinkCard.module.css'
import { Picture } from './Picture'

interface LinkCardProps {
  icon: ImageSource
  label: string
  onPress: () => void
  testID: string
}

/** A card of one line that leads to a screen. */
export const LinkCard = ({ icon, label, onPress, testID }: LinkCardProps) => (
  <button type="button" className={styles.card} onClick={onPress} data-testid={testID}>
    <Picture source={icon} size={22} />
    <span className={styles.label}>{label}</span>
    <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
  </button>
)
