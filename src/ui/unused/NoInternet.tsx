import { IMAGE_CONSTANT } from '../images'
import { Notice } from '../Notice'
import { text, title } from '../OfflineNote'
import { screenScale } from '../theme'
import styles from './NoInternet.module.css'

/** Nothing shows this. It covers a screen that is of no use offline. */
export const NoInternet = ({ bottomOffset = 0 }: { bottomOffset?: number }) => (
  <div className={styles.overlay}>
    <div
      className={styles.card}
      style={{ bottom: `calc(${screenScale(bottomOffset + 12)} + env(safe-area-inset-bottom))` }}
    >
      <Notice icon={IMAGE_CONSTANT.CloudWithOutInternet} title={title} text={text} />
    </div>
  </div>
)
