import { Hourglass } from 'lucide'
import styles from './HourGlassAnimation.module.css'
import { line } from './images/drawing'
import { Picture } from './Picture'

const picture = line(Hourglass, '#3F7EA3')

export const HourGlassAnimation = () => (
  <Picture source={picture} size={28} className={styles.turning} testID="HourGlassAnimation" />
)
