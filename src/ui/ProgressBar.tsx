import styles from './ProgressBar.module.css'

interface ProgressBarProps {
  label: string
  /** 0 to 1. */
  share: number
  hasPercentage?: boolean
  testID?: string
}

/** How far something is that takes long. */
export function ProgressBar({ label, share, hasPercentage, testID }: ProgressBarProps) {
  const percent = Math.round(share * 100)
  return (
    <div className={styles.row} data-testid={testID}>
      <div role="progressbar" aria-label={label} aria-valuenow={percent} className={styles.track}>
        <span style={{ width: `${percent}%` }} />
      </div>
      {hasPercentage && <span className={styles.percentage}>{percent}%</span>}
    </div>
  )
}
