/*
 * Offers operator and viewer as the role for one row. It holds no state itself: the choice goes to
 * `onChoose`, and the selected entry follows from the `role` that the caller passes.
 */
import { Role } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { CustomDropdown } from '../../ui/CustomDropdown'
import styles from './RoleChoice.module.css'

interface RoleChoiceProps {
  /** Of the project or the member. */
  label: string
  /**
   * Undefined, "" and roles other than the two offered match no entry, so nothing is selected.
   */
  role?: Role | ''
  isDisabled: boolean
  onChoose: (role: Role) => void
}

/** The role that a member has in a project. */
export function RoleChoice({ label, role, isDisabled, onChoose }: RoleChoiceProps) {
  const { OPERATOR, VIEWER } = strings.RoleDropDownOptions
  const roles = [
    { label: OPERATOR, value: Role.OPERATOR },
    { label: VIEWER, value: Role.VIEWER },
  ]
  // The spans repeat the words of the dropdown, and aria-hidden keeps screen readers from
  // announcing them.
  return (
    <div className={styles.choice}>
      {roles.map(({ label: word, value }) => (
        <span key={value} aria-hidden className={styles.room}>
          {word}
        </span>
      ))}
      <CustomDropdown
        data={roles}
        selectedItem={roles.find(({ value }) => value === role)}
        placeholder="–"
        disable={isDisabled}
        label={label}
        onSelect={({ value }) => onChoose(value)}
        testID="RoleChoice"
      />
    </div>
  )
}
