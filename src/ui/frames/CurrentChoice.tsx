import { Section } from '../Section'
import styles from './CurrentChoice.module.css'

export interface CurrentChoiceProps {
  label: string
  value?: string
}

/** What holds now, above what is to take its place. */
export const CurrentChoice = ({ label, value }: CurrentChoiceProps) => (
  <Section>
    <p className={styles.current}>
      <span>{label}</span>
      <strong data-testid="CurrentChoice">{value}</strong>
    </p>
  </Section>
)
