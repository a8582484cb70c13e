import { useLiveValue } from '../../../core/liveValue'
import { formatNumericForDisplay } from '../../../i18n/decimals'
import { classNames } from '../../../ui/classNames'
import { DecimalInput } from '../../../ui/DecimalInput'
import {
  isConstantWrong,
  type LearnedLengths,
  lengthOfPair,
  lengthUnit,
  type PairId,
} from './learnedLengths'
import styles from './PairRow.module.css'

interface PairRowProps {
  learned: LearnedLengths
  id: PairId
  label: string
  /** Picofarads. */
  reading: unknown
  /** The job's cable has the pair. */
  isEditable: boolean
}

/** What a pair has per metre, and how long that makes the cable of the moment. */
export function PairRow({ learned, id, label, reading, isEditable }: PairRowProps) {
  const { constant, text } = useLiveValue(learned.state, ({ constants, texts }) => ({
    constant: constants[id],
    text: texts[id],
  }))
  const isWrong = isConstantWrong(text)
  const length = lengthOfPair(reading, constant)
  const kept = constant === undefined ? '—' : formatNumericForDisplay(constant, 1)
  return (
    <>
      <strong className={classNames(styles.label, !isEditable && styles.locked)}>{label}</strong>
      <span className={styles.constant}>
        <button
          type="button"
          aria-label={`${label} −`}
          disabled={!isEditable || (constant ?? 0) <= 0.1}
          onClick={() => learned.lower(id)}
          data-testid={`lower-${id}`}
        >
          −
        </button>
        <DecimalInput
          className={styles.field}
          value={text}
          onChangeValue={typed => learned.typeConstant(id, typed)}
          decimals={1}
          placeholder={kept}
          isEditable={isEditable}
          isWrong={isWrong}
          maxLength={6}
          label={label}
          returnKeyType="done"
          testID={`constant-${id}`}
        />
        <button
          type="button"
          aria-label={`${label} +`}
          disabled={!isEditable}
          onClick={() => learned.raise(id)}
          data-testid={`raise-${id}`}
        >
          +
        </button>
      </span>
      <output className={styles.length} data-testid={`length-${id}`}>
        {length === undefined ? '-' : `${formatNumericForDisplay(length, 1)} ${lengthUnit()}`}
      </output>
      {isWrong && (
        <p role="alert" className={styles.fault}>
          Must be greater than 0
        </p>
      )}
    </>
  )
}
