import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT } from '../images'
import { Notice, type NoticeProps } from '../Notice'
import styles from './NoRows.module.css'

interface NoRowsProps {
  /** Not there yet, or null when they cannot be found. */
  rows: readonly unknown[] | null | undefined
  /** Said when they cannot be found. */
  notFoundText?: string
  onRetry: () => void
  /** Shown when there are none. */
  none: Partial<Pick<NoticeProps, 'icon' | 'text' | 'action'>>
}

/** Stands in place of the rows of a list, and says why there are none to see. */
export function NoRows({ rows, notFoundText, onRetry, none }: NoRowsProps) {
  const { NODATAAVAILABLE } = strings.SelectProjectAndProfile
  if (rows === undefined) {
    return (
      <div className={styles.loading}>
        <Notice isBusy text={strings.TestResults.LOADING} />
      </div>
    )
  }
  if (rows === null) {
    const action = { label: strings.SetReference.RETRY, onPress: onRetry, testID: 'FindAgain' }
    return (
      <Notice
        icon={IMAGE_CONSTANT.Warning}
        text={notFoundText ?? NODATAAVAILABLE}
        action={action}
      />
    )
  }
  return <Notice {...none} text={none.text ?? NODATAAVAILABLE} />
}
