/*
 * Takes the length of a cable, starts the measurement and tells the parent once it has begun. The
 * text, the constants and the measured flag live in the shared LearnedLengths, so this card holds
 * no state of its own. The length is typed in the user's unit, which also sets how many characters
 * fit: 5 for metres, otherwise 8.
 */
import { useId } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { ActionButton } from '../../../ui/ActionButton'
import { DecimalInput } from '../../../ui/DecimalInput'
import { Remark } from '../../../ui/Remark'
import { Section } from '../../../ui/Section'
import styles from './KnownLength.module.css'
import { isLengthWrong, isLengthZero, type LearnedLengths, lengthUnit } from './learnedLengths'

interface KnownLengthProps {
  learned: LearnedLengths
  /**
   * Called only if measure() returns something truthy; a refused measurement does not move the
   * page.
   */
  onMeasured: () => void
}

/** The length of the cable at the tester, from which the constants follow. */
export function KnownLength({ learned, onMeasured }: KnownLengthProps) {
  const id = useId()
  const { knownLength, constants, isMeasured } = useLiveValue(learned.state)
  const unit = useCurrent(lengthUnit)
  // Marks the field and blocks the button. The button tests for an empty text separately.
  const isWrong = isLengthWrong(knownLength)
  const texts = strings.LearnLengthConstant
  // The measured flag comes first, so constants that are zero before any measurement bring up no
  // remark.
  const isZero = useCurrent(() => isMeasured && isLengthZero(constants))
  return (
    <Section>
      <div className={styles.card}>
        <label htmlFor={id}>{texts.KNOWNLENGTH}</label>
        <div className={styles.line}>
          <span className={styles.length}>
            <DecimalInput
              className={styles.field}
              id={id}
              value={knownLength}
              onChangeValue={text => learned.typeLength(text)}
              placeholder="0.00"
              maxLength={unit === 'm' ? 5 : 8}
              isWrong={isWrong}
              returnKeyType="done"
              testID="KnownLength"
            />
            {unit}
          </span>
          <ActionButton
            label={texts.MEASURE}
            disabled={knownLength === '' || isWrong}
            onPress={() => learned.measure() && onMeasured()}
            testID="Measure"
          />
        </div>
        {isWrong && (
          <p role="alert" className={styles.fault}>
            {texts.ENTERVALIDLENGTH}
          </p>
        )}
        {isZero && (
          <Remark testID="ZeroLength">{formatString(texts.CALCULATEDLENGTHZERO, unit)}</Remark>
        )}
      </div>
    </Section>
  )
}
