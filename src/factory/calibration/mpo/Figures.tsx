import type { ReactNode } from 'react'
import { classNames } from '../../../ui/classNames'
import styles from './Figures.module.css'

export interface FigureProps {
  label: string
  value: ReactNode
  /** Not of nothing. */
  tone?: 'pass' | 'fail'
  testID?: string
}

interface FiguresProps {
  figures: readonly FigureProps[]
  /** Side by side. */
  columns?: number
}

/** Values, each beneath its name. */
export const Figures = ({ figures, columns = 3 }: FiguresProps) => (
  <dl className={styles.figures} style={{ gridTemplateColumns: `repeat(${columns}, 1fr)` }}>
    {figures.map(({ label, value, tone, testID }) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd className={classNames(tone && value !== 0 && styles[tone])} data-testid={testID}>
          {value}
        </dd>
      </div>
    ))}
  </dl>
)
