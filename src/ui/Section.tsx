import type { ReactNode } from 'react'
import { classNames } from './classNames'
import styles from './Section.module.css'

interface SectionProps {
  title?: ReactNode
  /** Beside the title. */
  sign?: ReactNode
  children: ReactNode
  className?: string
}

/** What belongs together, on a card, under its title if it has one. */
export const Section = ({ title, sign, children, className }: SectionProps) => (
  <section className={classNames(styles.section, className)}>
    {title && (
      <h2 className={styles.title}>
        {title}
        {sign}
      </h2>
    )}
    {children}
  </section>
)
