/*
 * Shows labels in a sheet that works in one of two modes: choosing a single label, or ticking
 * several to print. Without a click handler it starts in printing; otherwise the user can switch
 * to printing, and there is no way back within the open sheet. The labels are loaded once on
 * mounting, with a busy notice until they arrive. Closing has two steps: the sheet is told to
 * close, and the caller hears of it when the sheet reports that it is gone.
 */
import { useEffect, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import type { ProjectProfileModel } from '../../core/records'
import { findPrinter } from '../../drivers/labelPrinterService'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { Remark } from '../../ui/Remark'
import { Sheet } from '../../ui/Sheet'
import { type JobLabel, loadJobLabels } from './jobLabels'
import styles from './LabelListcomponent.module.css'
import { LabelPicker } from './LabelPicker'
import { explainNoPrinter, printRun, printSelectedLabels, stopPrinting } from './printLabels'

interface LabelListProps {
  /** Whose results the labels have. */
  job?: ProjectProfileModel
  /** Listed in place of the job's labels. */
  optionalLabelData?: readonly string[]
  current?: string
  /** Without it the labels can only be printed. */
  clickOnLabel?: (label: string) => void
  /**
   * Runs after a choice too, because choosing closes the sheet in the same way as cancelling does.
   * It must therefore not undo what clickOnLabel has done.
   */
  cancelBtn: () => void
}

/** The labels of a job over the screen, to choose one or to print some. */
export function LabelListcomponent({
  job = CurrentProfile,
  optionalLabelData,
  current = '',
  clickOnLabel,
  cancelBtn,
}: LabelListProps) {
  const [isOpen, setOpen] = useState(true)
  // Undefined means still loading, while an empty list means that there are none. A failed load
  // also ends as an empty list, so the busy notice does not stay.
  const [labels, setLabels] = useState<readonly JobLabel[]>()
  const [isPrinting, setPrinting] = useState(!clickOnLabel)
  const hasPrinter = useCurrent(() => findPrinter() !== undefined)
  // Ticks for printing, in the order in which they were made. They are kept apart from the current
  // label, so printing starts with nothing ticked.
  const [selected, setSelected] = useState<readonly string[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: an open list stays as it is
  useEffect(() => void loadJobLabels(job, optionalLabelData).then(setLabels), [])

  const toggle = (label: string) => {
    // The lengths tell whether the label was ticked. With A-1 and A-2 ticked, toggling A-1 leaves
    // one, which is fewer than two, so that shorter list is kept; toggling A-3 leaves both, so A-3
    // is appended.
    const others = selected.filter(other => other !== label)
    setSelected(others.length < selected.length ? others : [...selected, label])
  }
  const choose = (label: string) => {
    clickOnLabel?.(label)
    setOpen(false)
  }
  // Only printing passes onSelectAll, and LabelPicker takes its presence as the sign to draw tick
  // boxes.
  const use = isPrinting
    ? { selected, onSelect: toggle, onSelectAll: setSelected }
    : { selected: current, onSelect: choose }
  const close = () => setOpen(false)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={cancelBtn}
      onClose={close}
      onBackdropPress={close}
      title={strings.LabelModal.LABEL}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={close}
            testID="CloseLabels"
          />
          {isPrinting ? (
            <PrintButton labels={selected} />
          ) : (
            <ActionButton
              tag="negative"
              icon={IMAGE_CONSTANT.Printer}
              label={strings.ModalComponent.PRINTLABELS}
              onPress={() => setPrinting(true)}
              testID="ChoosePrintLabels"
            />
          )}
        </>
      }
      testID="LabelSheet"
    >
      <div className={styles.content}>
        {labels ? (
          <LabelPicker labels={labels} searchText={strings.LabelModal.SEARCHLABEL} {...use} />
        ) : (
          <Notice isBusy text={strings.TestResults.LOADING} />
        )}
        {isPrinting && !hasPrinter && <Remark testID="NoPrinter">{explainNoPrinter()}</Remark>}
      </div>
    </Sheet>
  )
}

/** Says how far the printer is, and then stops it. */
function PrintButton({ labels }: { labels: readonly string[] }) {
  // The run is shared, so one that was started elsewhere shows its progress and can be stopped
  // here as well.
  const run = useLiveValue(printRun)
  if (run) {
    return (
      <ActionButton
        label={`${run.position}/${run.count} ${strings.ModalComponent.STOPPRINTING}`}
        onPress={stopPrinting}
        testID="StopPrinting"
      />
    )
  }
  // With nothing ticked, the zero becomes an empty text, so no "0" stands behind the word.
  return (
    <ActionButton
      icon={IMAGE_CONSTANT.Printer}
      label={[strings.CreateNewLabel.PRINT, labels.length || ''].join(' ')}
      disabled={labels.length === 0}
      onPress={() => void printSelectedLabels(labels)}
      testID="PrintLabels"
    />
  )
}
