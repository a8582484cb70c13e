/*
 * Draws a dropdown of sort criteria and, beside it, a button that reverses the direction. It takes
 * the chosen value and the direction from its parent and reports each choice through `onSelect`
 * and each press through `onTurn`, so the parent has to store them and pass them back in.
 */
import { CustomDropdown } from './CustomDropdown'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'
import styles from './SortOrder.module.css'

interface SortOrderProps<Value> {
  /** Of the list of choices. */
  label: string
  choices: readonly { label: string; value: Value }[]
  value: Value | undefined
  onSelect: (value: Value) => void
  /** The other end comes first. */
  isTurned: boolean
  onTurn: () => void
  testID: string
}

/** By what a list is sorted, and in which direction. */
export function SortOrder<Value>(props: SortOrderProps<Value>) {
  const { label, choices, value, onSelect, isTurned, onTurn, testID } = props
  // Compared by identity: a `value` that is an object must be the very one in `choices`.
  const selected = choices.find(choice => choice.value === value)
  return (
    <div className={styles.order}>
      <div className={styles.choices}>
        <CustomDropdown
          data={choices}
          selectedItem={selected}
          onSelect={choice => onSelect(choice.value)}
          label={label}
          hasAdditionalStyle
          testID={testID}
        />
      </div>
      <button
        type="button"
        aria-label={`${label}: ${selected?.label}`}
        aria-pressed={isTurned}
        className={styles.turn}
        onClick={onTurn}
        data-testid="SortingToggleBtn"
      >
        <Picture source={IMAGE_CONSTANT.Sort} size={22} />
      </button>
    </div>
  )
}
