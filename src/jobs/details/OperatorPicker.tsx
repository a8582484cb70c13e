/*
 * Asks for the operator in a popup, by a list of members for a cloud user and by a text field
 * otherwise or for somebody else. The choice is held here until OK is pressed, so Cancel leaves
 * the job untouched. An empty e-mail is what marks a typed name, and it decides which list row is
 * current and whether the field is shown.
 */
import { useState } from 'react'
import { isCloudUser } from '../../core/cloudUser'
import { CurrentUser } from '../../core/current'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { CustomInput } from '../../ui/CustomInput'
import { ChoiceList } from '../../ui/frames/ChoiceList'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { FieldElement } from '../../ui/TextField'
import styles from './OperatorPicker.module.css'
import type { Operator } from './operators'

/** Somebody whose name is typed. */
const other: Operator = { userName: '', email: '' }

interface OperatorPickerProps {
  /** Who is it now. */
  operator?: Operator
  operators: readonly Operator[]
  /** Rejects when the choice cannot be kept. */
  onChoose: (operator: Operator) => Promise<void>
  onClose: () => void
  /** Leads to the members of the project; missing for users who may not change them. */
  onAddUser?: () => void
}

/**
 * As a ref callback it is also called with null when the field goes away. It is declared outside
 * the component to stay the same function on every render; a new one would run again and select
 * the text at each keystroke.
 */
function beginToType(field: FieldElement | null): void {
  field?.focus()
  field?.select()
}

/** Asks who tests. Somebody who is signed in chooses among the members of the project. */
export function OperatorPicker({
  operator = other,
  operators,
  onChoose,
  onClose,
  onAddUser,
}: OperatorPickerProps) {
  // Fixed when the popup opens, so the list does not change under the user's finger. It is empty
  // for a user who is not in the cloud, which leaves just the text field.
  const [choices] = useState(() => (isCloudUser() ? [...operators, other] : []))
  const [choice, setChoice] = useState(operator)
  const [problem, setProblem] = useState<string>()
  // A message belongs to the choice it was given for, so a new choice, tapped or typed, removes
  // it.
  const choose = (next: Operator) => {
    setChoice(next)
    setProblem(undefined)
  }
  const confirm = async () => {
    // A name of spaces alone becomes empty and is refused, as is 'Other' with nothing typed.
    const userName = choice.userName.trim()
    if (!userName) return setProblem(strings.Toast.PLEASEENTEROPERATORNAME)
    try {
      // The popup closes only after the choice was kept. When that fails it stays open with the
      // same choice, and OK can be pressed again.
      await onChoose({ userName, email: choice.email.trim() })
      onClose()
    } catch {
      // `onChoose` tells the log why.
      setProblem(strings.MasterDataScreen.SOMETHINGWENTWRONG)
    }
  }
  return (
    <PopupModalComponent
      labelName={strings.ProfileDetailsScreen.OPERATORNAME}
      descriptionView={
        <>
          {choices.length > 0 && (
            <div className={styles.choices}>
              <ChoiceList
                rows={choices}
                row={{
                  text: row => <OperatorText operator={row} />,
                  // A typed name has an empty e-mail just as `other` has, so 'Other' stays marked
                  // while the user types.
                  isCurrent: ({ email }) => email === choice.email,
                  testID: 'OperatorChoice',
                }}
                onChoose={choose}
              />
            </div>
          )}
          {(choices.length === 0 || !choice.email) && (
            <CustomInput
              title={strings.ProfileDetailsScreen.OPERATOR.trim()}
              value={choice.userName}
              onChangeText={userName => choose({ userName, email: '' })}
              maxLength={50}
              autoCapitalize="words"
              // A keyboard that nobody has asked for would hide the list.
              refVal={choices.length === 0 || choice === other ? beginToType : undefined}
              returnKeyType="done"
              onSubmitEditing={() => void confirm()}
              testID="OperatorName"
            />
          )}
          {onAddUser && (
            <ActionButton
              tag="negative"
              label={strings.ProfileDetailsScreen.ADDUSER}
              onPress={onAddUser}
              testID="AddUser"
            />
          )}
        </>
      }
      errorMessage={problem}
      onpressOK={confirm}
      onpressCancel={onClose}
    />
  )
}

function OperatorText({ operator: { userName, email } }: { operator: Operator }) {
  const { OTHER, YOU } = strings.ProfileDetailsScreen
  if (!email) return OTHER
  // 'You' replaces the name only where that is merely the user's own e-mail; a real name stays.
  // For another member whose name is the e-mail, the second line is left out, as it would repeat
  // the first.
  const name = email === CurrentUser.Email && userName === email ? YOU : userName
  return (
    <>
      <span className={styles.line}>{name}</span>
      {name !== email && <small className={styles.line}>{email}</small>}
    </>
  )
}
