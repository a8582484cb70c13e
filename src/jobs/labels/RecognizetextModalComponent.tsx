/*
 * Lets the user pick and correct a line read from a photo, and hands it on only when the current
 * job can take it. The job's labels are read once on mounting, and OK stays disabled until that
 * has ended. Confirming then checks the text: a reason against it appears at the field and goes
 * with the next change, while an accepted label goes to okayBtn.
 */
import { useEffect, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { strings } from '../../i18n/strings'
import { pathOfJob } from '../../repositories/jobFiles'
import { readLabels } from '../../repositories/labelFiles'
import { findLabelFault } from '../../repositories/labelNames'
import { isAdHoc } from '../../testRun/labelAdvance'
import { ActionButton } from '../../ui/ActionButton'
import { Sheet } from '../../ui/Sheet'
import styles from './RecognizetextModalComponent.module.css'
import { ScannedLines } from './ScannedLines'

/** Why the current job cannot take a label; nothing when it can. */
function refuse(label: string, labels: readonly string[]): string | undefined {
  const texts = strings.RecognizeTextModal
  // Comes first, so a blank text gets its own message in both kinds of job.
  if (label === '') return texts.CABLEIDSHOULDNOTBEBLANKL
  // An ad hoc job is not held to a list, so the name itself is judged. Any other job needs an
  // exact match: "a-1" is refused where the list has "A-1".
  if (isAdHoc(CurrentProfile)) return findLabelFault(label)
  return labels.includes(label) ? undefined : texts.CABLEIDMUSTBEWITHINRANGEOFLABEL
}

interface RecognizetextProps {
  /** Lines from a photo of a label. */
  data: readonly string[]
  /** Takes another photo. */
  backBtn: () => void
  cancelBtn: () => void
  okayBtn: (label: string) => void
}

/** Offers what was read from a cable as the label of its test. */
export function RecognizetextModalComponent({
  data,
  backBtn,
  cancelBtn,
  okayBtn,
}: RecognizetextProps) {
  // Starts with the first line, or empty if nothing was read. Later changes of data do not replace
  // it while this stays mounted.
  const [label, setLabel] = useState(data[0] ?? '')
  const [problem, setProblem] = useState<string>()
  const [labels, setLabels] = useState<readonly string[]>()
  useEffect(() => {
    // A failed read counts as an empty list, so OK becomes usable all the same. Ad hoc jobs can
    // then still take a label, while others refuse each one.
    void readLabels(pathOfJob(CurrentProfile)).then(setLabels, () => setLabels([]))
  }, [])
  const confirm = () => {
    // The labels are present here because OK is disabled without them. The same trimming is
    // applied to what is checked and to what is handed on, so " A-1 " passes as "A-1".
    const found = refuse(label.trim(), labels!)
    if (found) setProblem(found)
    else okayBtn(label.trim())
  }
  const texts = strings.ModalComponent
  return (
    <Sheet
      title={strings.home_Autotest.CAMERASCREENTITLE}
      onClose={cancelBtn}
      buttons={
        <>
          <ActionButton tag="negative" label={texts.BACK} onPress={backBtn} testID="ScanAgain" />
          <ActionButton tag="negative" label={texts.CANCELBTN} onPress={cancelBtn} />
          <ActionButton
            label={texts.OK}
            disabled={!labels}
            onPress={confirm}
            testID="TakeScannedLabel"
          />
        </>
      }
      testID="ScannedSheet"
    >
      <div className={styles.content}>
        <p>{strings.home_Autotest.CABLETITLE}</p>
        <ScannedLines
          lines={data}
          value={label}
          onChange={text => {
            setLabel(text)
            setProblem(undefined)
          }}
          placeholder={strings.SaveAsBottomSheet.EDIT_LABEL_NAME}
          error={problem}
        />
      </div>
    </Sheet>
  )
}
