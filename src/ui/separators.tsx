/*
 * Horizontal rules in two looks that differ only in their class.
 */
import styles from './separators.module.css'

export const HorizontalSeparator = () => <hr className={styles.centred} />

export const Separator = () => <hr className={styles.thin} />
