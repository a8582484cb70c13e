import { formatDecimalNumber } from '../../../i18n/decimals'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { Picture } from '../../../ui/Picture'
import styles from './Figure.module.css'

/** The same number of digits at each reading: a figure that changes its width cannot be read. */
export const toText = (value: number | undefined): string =>
  value === undefined ? '-' : formatDecimalNumber(value, 2)

interface FigureProps {
  value: number | undefined
  /** Below zero the fiber has lost too much. */
  isMargin?: boolean
  testID: string
}

/** One measured value, large. It changes too often to be read out. */
export function Figure({ value, isMargin, testID }: FigureProps) {
  const isExceeded = isMargin && value !== undefined && value < 0
  return (
    <output
      className={isExceeded ? styles.warning : styles.value}
      aria-live="off"
      data-testid={testID}
    >
      {isExceeded && <Picture source={IMAGE_CONSTANT.Fail_Circle} size={20} />}
      {toText(value)}
    </output>
  )
}
