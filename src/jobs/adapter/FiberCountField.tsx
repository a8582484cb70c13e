import { useId, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import type { Draft } from '../../ui/frames/draft'
import { TextField } from '../../ui/TextField'
import styles from './AdapterPolarityScreen.module.css'
import { type AdapterSetUp, countFibers } from './adapterSetUp'

/** How many positions of the adapter are in use. */
export function FiberCountField({ draft }: { draft: Draft<AdapterSetUp> }) {
  const id = useId()
  const setUp = useLiveValue(draft.state, ({ values }) => values)
  /** What is typed while it is no count yet. */
  const [typed, setTyped] = useState<string>()
  const isTooHigh = Number(typed) > setUp.adapterType
  const texts = strings.AdapterPolarityScreen

  const type = (text: string) => {
    const digits = text.replace(/\D/g, '')
    const isCount = digits !== '' && Number(digits) <= setUp.adapterType
    setTyped(isCount ? undefined : digits)
    if (isCount) draft.change(countFibers(setUp, Number(digits)))
  }
  const settle = () => {
    setTyped(undefined)
    if (typed !== undefined) draft.change(countFibers(setUp, Number(typed)))
  }
  return (
    <div className={styles.choice}>
      <label htmlFor={id}>{texts.FIBER}</label>
      <TextField
        id={id}
        className={styles.field}
        value={typed ?? String(setUp.fiberCount)}
        onChangeText={type}
        onBlur={settle}
        placeholder={texts.FIBER}
        keyboardType="number-pad"
        returnKeyType="done"
        maxLength={2}
        isWrong={isTooHigh}
        testID="FiberCount"
      />
      {isTooHigh && (
        <p role="alert" className={styles.fault}>
          {texts.FIBER_COUNT_ERROR}
        </p>
      )}
    </div>
  )
}
