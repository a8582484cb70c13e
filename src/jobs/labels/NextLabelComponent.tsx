/*
 * Shows the label of the next result on a card, together with buttons to print it and, if the
 * caller can do so, to scan one. The label itself belongs to the caller; the card only keeps
 * whether a dialog is open. A tap opens the list of labels, or a text dialog when the job is ad
 * hoc, and both hand their result to setNextLabel. While the label is null, all these buttons are
 * disabled. Printing stands apart in its own component, which asks first and follows the shared
 * print run.
 */
import { useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { findPrinter, LabelPrinterService } from '../../drivers/labelPrinterService'
import { strings } from '../../i18n/strings'
import { isAdHoc } from '../../testRun/labelAdvance'
import { IMAGE_CONSTANT } from '../../ui/images'
import { NotedLabel } from '../../ui/LabelText'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Spinner } from '../../ui/Spinner'
import { AdHocTextModal } from './AdHocTextModal'
import { LabelListcomponent } from './LabelListcomponent'
import { LastVerdict } from './LastVerdict'
import styles from './NextLabelComponent.module.css'
import { explainNoPrinter, printRun, printSelectedLabels } from './printLabels'

interface NextLabelProps {
  /** Null until it is known. */
  nextLabel: string | null
  /**
   * Gets a label from either dialog. The card shows it only when it comes back as nextLabel.
   */
  setNextLabel: (label: string) => void
  /** Reads a label from the cable. */
  openCamera?: () => void
}

/** Under which label the next result is saved. A tap chooses another, or asks for one. */
export function NextLabelComponent({ nextLabel, setNextLabel, openCamera }: NextLabelProps) {
  // Follows the current job, since that decides both which dialog opens and whose verdict stands
  // beside the label.
  const job = useCurrent(() => CurrentProfile)
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  // What is being read would take the place of what is chosen.
  const isUnknown = nextLabel === null
  return (
    <section className={styles.card}>
      <button
        type="button"
        aria-haspopup="dialog"
        className={styles.label}
        disabled={isUnknown}
        onClick={() => setOpen(true)}
        data-testid="ChooseNextLabel"
      >
        <span className={styles.title}>{strings.home_Autotest.NEXTCABLE}</span>
        <NotedLabel
          label={nextLabel ?? ''}
          note={<LastVerdict label={nextLabel ?? ''} job={job} />}
          testID="NextLabel"
        />
      </button>
      {openCamera && (
        <button
          type="button"
          aria-label={strings.SaveAsBottomSheet.SCAN_LABEL}
          className={styles.tool}
          disabled={isUnknown}
          onClick={openCamera}
          data-testid="ScanNextLabel"
        >
          <Picture source={IMAGE_CONSTANT.CameraIcon} size={24} />
        </button>
      )}
      <PrintLabel label={nextLabel ?? ''} />
      {isOpen && !isAdHoc(job) && (
        <LabelListcomponent
          current={nextLabel ?? ''}
          clickOnLabel={setNextLabel}
          cancelBtn={close}
        />
      )}
      {isOpen && isAdHoc(job) && (
        <AdHocTextModal
          labelName={strings.home_Autotest.ENTERCABLEID}
          okayBtn={label => {
            // This dialog is closed here by hand. The list needs no such step, as it calls its
            // cancelBtn after a choice too.
            close()
            setNextLabel(label)
          }}
          cancelBtn={close}
        />
      )}
    </section>
  )
}

/**
 * Gets an empty label while the next one is unknown, and that disables the button.
 */
function PrintLabel({ label }: { label: string }) {
  const navigation = useNavigation()
  const hasPrinter = useCurrent(() => findPrinter() !== undefined)
  // True during any run, including one started from the list of labels, so a second cannot be
  // started from here meanwhile.
  const isPrinting = useLiveValue(printRun, run => run !== null)
  const [isAsking, setAsking] = useState(false)
  const texts = strings.home_Autotest

  // Does one of three things after closing the question. With a printer it prints the label;
  // without one it leads to the printer setup if the service is available, and otherwise the
  // message is merely dismissed. The popup's text depends on the same hasPrinter, so what is asked
  // and what is done stay in step if a printer comes or goes while it is open.
  const confirm = () => {
    setAsking(false)
    // Not awaited: the progress shows through printRun, which makes the button busy.
    if (hasPrinter) void printSelectedLabels([label])
    else if (LabelPrinterService.isAvailable()) navigation.navigate('PrinterSetupScreen')
  }
  return (
    <>
      <button
        type="button"
        aria-label={strings.CreateNewLabel.PRINT}
        aria-busy={isPrinting}
        className={styles.tool}
        disabled={!label || isPrinting}
        onClick={() => setAsking(true)}
        data-testid="PrintNextLabel"
      >
        {isPrinting ? (
          <Spinner />
        ) : (
          <Picture
            source={hasPrinter ? IMAGE_CONSTANT.Printer : IMAGE_CONSTANT.PrinterDisabled}
            size={24}
          />
        )}
      </button>
      {isAsking && (
        <PopupModalComponent
          labelName={texts.ALERTTITLE}
          descriptionName={
            hasPrinter
              ? `**${texts.CURRENTLABEL}:** ${label}\n${texts.AREYOUSURETOPRINT}`
              : explainNoPrinter()
          }
          onpressOK={confirm}
          onpressCancel={hasPrinter ? () => setAsking(false) : undefined}
        />
      )}
    </>
  )
}
