/*
 * Draws one caption and its value as a `dt` and `dd` pair, with a sign between them when the
 * status is pass or fail. The pair sits in a `div`, so the parent has to be a `dl` for the markup
 * to be valid. It keeps no state and judges nothing: text and status arrive ready made.
 */
import { Status } from '../core/constants'
import type { MeasuredValue } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'
import styles from './SummaryRow.module.css'
import summary from './summary.module.css'

export interface SummaryRowProps {
  label: string
  /** One that has passed or failed gets a sign. */
  value: Pick<MeasuredValue, 'text' | 'status'>
  /** Tells the rows apart. */
  testID: string
  /** Of a value that decides nothing. */
  isQuiet?: boolean
}

/** A captioned value of a result. */
export function SummaryRow({ label, value, testID, isQuiet }: SummaryRowProps) {
  const { PASS, FAIL } = strings.SummaryAutoTestScreen
  const { text, status } = value
  // Decides both the sign and the colour of the text. A status other than pass or fail gets
  // neither.
  const isFail = status === Status.FAIL
  return (
    <div className={summary.row}>
      <dt data-testid={`${testID}Label`}>{label}</dt>
      {status === Status.PASS && (
        <Picture
          source={IMAGE_CONSTANT.Pass_Circle}
          size={18}
          label={PASS}
          testID={`${testID}PassIcon`}
        />
      )}
      {isFail && (
        <Picture
          source={IMAGE_CONSTANT.Fail_Circle}
          size={18}
          label={FAIL}
          testID={`${testID}FailIcon`}
        />
      )}
      <dd
        className={classNames(styles.value, isQuiet && styles.quiet, isFail && styles.fail)}
        data-testid={testID}
      >
        {text}
      </dd>
    </div>
  )
}
