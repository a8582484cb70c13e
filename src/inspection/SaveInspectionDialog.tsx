import { useState } from 'react'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import type { End } from '../storage/inspectionSets'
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
  onCancel: () => void
  onSave: (end: End) => void
}

/** Asks which end face of its label was looked at. */
export function SaveInspectionDialog({
  label,
  occupied,
  onCancel,
  onSave,
}: SaveInspectionDialogProps) {
  const [fiber, setFiber] = useState(1)
  const [end, setEnd] = useState(1)
  const texts = strings.SummaryAutoTestScreen
  const isOccupied = occupied.some(([number, side]) => number === fiber && side === end)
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
            onChoose={setFiber}
            testID="SaveFiber"
          />
          <NumberChoice
            title={texts.INSPECTION_SAVE_END}
            names={[texts.INSPECTION_SAVE_END1, texts.INSPECTION_SAVE_END2]}
            chosen={end}
            onChoose={setEnd}
            testID="SaveEnd"
          />
          {isOccupied && (
            <p role="status" style={T.advisory} data-testid="OverwriteWarning">
              {formatString(texts.INSPECTION_SAVE_OVERWRITE, fiber, end)}
            </p>
          )}
        </>
      }
      okButtonText={texts.INSPECTION_SAVE}
      cancelButtonText={texts.INSPECTION_CANCEL}
      onpressOK={() => onSave([fiber, end])}
      onpressCancel={onCancel}
      disableBackClose={false}
      onRequestClose={onCancel}
    />
  )
}
