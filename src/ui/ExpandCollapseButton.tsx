import { Maximize, Minimize } from 'lucide'
import type { CSSProperties } from 'react'
import { strings } from '../i18n/strings'
import styles from './ExpandCollapseButton.module.css'
import { line } from './images/drawing'
import { Picture } from './Picture'

const expand = line(Maximize)
const collapse = line(Minimize)

interface ExpandCollapseButtonProps {
  onPress: () => void
  isExpanded?: boolean
  /** Of its frame. */
  style?: CSSProperties
}

/** Lets a drawing fill the screen, and brings it back to its place. */
export const ExpandCollapseButton = ({
  onPress,
  isExpanded = false,
  style,
}: ExpandCollapseButtonProps) => (
  <button
    type="button"
    aria-label={strings.AdapterPolarityScreen.FULLSCREEN}
    aria-pressed={isExpanded}
    className={styles.button}
    onClick={onPress}
    data-testid="ExpandCollapseButton"
  >
    <span className={styles.frame} style={style}>
      <Picture source={isExpanded ? collapse : expand} size={18} />
    </span>
  </button>
)
