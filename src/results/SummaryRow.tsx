/*
 * Renders one label and its value as a term and description pair, which belong inside a definition
 * list. The value goes through formatLargeNumber before it is shown. One testID serves the whole
 * row: as it stands for the value, and with a suffix for the label and for the icon.
 */
import type { CSSProperties } from 'react'
import { Status } from '../core/constants'
import type { DecimalValue } from '../core/records'
import { formatLargeNumber } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import summary from '../ui/summary.module.css'
import styles from './SummaryRow.module.css'

export interface SummaryRowProps {
  label: string
  value: DecimalValue | null | undefined
  /** Tells the rows apart. */
  testID: string
  valueStyle?: CSSProperties
  /** "Pass" and "Fail" get a mark; any other text keeps its place free. */
  status?: string
}

/**
 * The span is rendered even when neither comparison holds, which is what keeps the column aligned.
 * SummaryRow drops it only for an undefined status, so an empty string still takes up the space.
 */
function StatusMark({ status, testID }: { status: string; testID: string }) {
  const { PASS, FAIL } = strings.SummaryAutoTestScreen
  return (
    <span className={styles.status}>
      {status === Status.PASS && (
        <Picture
          source={IMAGE_CONSTANT.Pass_Circle}
          size={18}
          label={PASS}
          testID={`${testID}PassIcon`}
        />
      )}
      {status === Status.FAIL && (
        <Picture
          source={IMAGE_CONSTANT.Fail_Circle}
          size={18}
          label={FAIL}
          testID={`${testID}FailIcon`}
        />
      )}
    </span>
  )
}

/** A captioned value of a fiber result. */
export const SummaryRow = ({ label, value, testID, valueStyle, status }: SummaryRowProps) => (
  <div className={summary.row}>
    <dt data-testid={`${testID}Label`}>{label}</dt>
    {status !== undefined && <StatusMark status={status} testID={testID} />}
    <dd style={valueStyle} data-testid={testID}>
      {formatLargeNumber(value)}
    </dd>
  </div>
)
