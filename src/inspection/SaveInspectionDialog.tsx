/*
 * Asks for the fiber and the end before a record is saved, and warns where one would be replaced.
 * The choice is kept here as one pair and reaches the caller only with OK; cancelling passes
 * nothing on. The warning does not block: an occupied end can still be confirmed.
 */
import { useState } from 'react'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { type End, inspectedEnds } from '../storage/inspectionSets'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { RadioButton } from '../ui/RadioButton'
import { T } from '../ui/theme'
import styles from './SaveInspectionDialog.module.css'

interface NumberChoiceProps {
  title: string
  /** Of 1 and 2. */
  names: readonly [string, string]
  chosen: number
  onChoose: (number: number) => void
  testID: string
}

/**
 * The number comes from the position in names, the first being 1 and the second 2, so changing
 * their order would change what is stored. Test IDs end in the same number, as in SaveFiber2.
 */
const NumberChoice = ({ title, names, chosen, onChoose, testID }: NumberChoiceProps) => (
  <>
    <p style={T.bodyBold}>{title}</p>
    <div role="radiogroup" aria-label={title} className={styles.choice}>
      {names.map((name, index) => (
        <RadioButton
          key={name}
          label={name}
          value={index + 1}
          selected={chosen}
          onSelecting={onChoose}
          testID={`${testID}${index + 1}`}
        />
      ))}
    </div>
  </>
)

interface SaveInspectionDialogProps {
  label?: string
  /** Ends that have a record already. */
  occupied: readonly End[]
  /**
   * Also called when the popup is closed without a button.
   */
  onCancel: () => void
  onSave: (end: End) => void
}

/** Asks which end face of its label was looked at, and proposes the first that has no record. */
export function SaveInspectionDialog({
  label,
  occupied,
  onCancel,
  onSave,
}: SaveInspectionDialogProps) {
  // Compares the numbers one by one, because two pairs with equal content are different arrays and
  // includes() would not find them.
  const hasRecord = ([fiber, side]: End) =>
    occupied.some(taken => taken[0] === fiber && taken[1] === side)
  // Worked out once, when the dialog appears; a later change of occupied moves the warning but not
  // the choice. With [1, 1] and [1, 2] occupied it proposes [2, 1]. With all four occupied it
  // falls back to [1, 1], and the warning shows at once.
  const [end, setEnd] = useState<End>(() => inspectedEnds.find(each => !hasRecord(each)) ?? [1, 1])
  // Each group changes one of the two numbers and carries the other over from here.
  const [fiber, side] = end
  const texts = strings.SummaryAutoTestScreen
  return (
    <PopupModalComponent
      labelName={texts.INSPECTION_SAVE_TITLE}
      descriptionView={
        <>
          <p style={T.body}>
            {texts.INSPECTION_SAVE_LABEL}: <b>{label}</b>
          </p>
          <NumberChoice
            title={texts.INSPECTION_SAVE_FIBER}
            names={[texts.INSPECTION_SAVE_FIBER1, texts.INSPECTION_SAVE_FIBER2]}
            chosen={fiber}
            onChoose={chosen => setEnd([chosen, side])}
            testID="SaveFiber"
          />
          <NumberChoice
            title={texts.INSPECTION_SAVE_END}
            names={[texts.INSPECTION_SAVE_END1, texts.INSPECTION_SAVE_END2]}
            chosen={side}
            onChoose={chosen => setEnd([fiber, chosen])}
            testID="SaveEnd"
          />
          {hasRecord(end) && (
            <p role="status" style={T.advisory} data-testid="OverwriteWarning">
              {formatString(texts.INSPECTION_SAVE_OVERWRITE, fiber, side)}
            </p>
          )}
        </>
      }
      okButtonText={texts.INSPECTION_SAVE}
      cancelButtonText={texts.INSPECTION_CANCEL}
      onpressOK={() => onSave(end)}
      onpressCancel={onCancel}
      disableBackClose={false}
      onRequestClose={onCancel}
    />
  )
}
