import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { Spinner } from '../ui/Spinner'
import styles from './CountSigns.module.css'

/** Whether the counts beside it cover this phone alone, or the organisation's cloud too. */
export const CountSource = ({ isCloud }: { isCloud: boolean }) => (
  <Picture
    source={isCloud ? IMAGE_CONSTANT.LocalCloudCombined : IMAGE_CONSTANT.LocalRefreshment}
    size={22}
  />
)

/** Lies over counts that are being renewed. */
export const CountingVeil = () => (
  <span className={styles.veil}>
    <Spinner />
  </span>
)
