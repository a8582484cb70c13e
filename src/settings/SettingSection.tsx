import type { ReactNode } from 'react'
import styles from './SettingSection.module.css'

/** Rows that belong together, under their title. */
export const SettingSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h2 className={styles.title}>{title}</h2>
    <div className={styles.card}>{children}</div>
  </section>
)
