/*
 * Shows the label of the selected fiber on a button and, while open, lists the fibers in a dialog
 * to pick from. Only the open state is kept here; the selected index belongs to the parent, which
 * hears of a choice through onSelect.
 */
import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { ChoiceList } from '../../ui/frames/ChoiceList'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Modal } from '../../ui/Modal'
import { Picture } from '../../ui/Picture'
import { fiberName } from './fiberName'
import styles from './MPOFiberNumberSelector.module.css'

interface MPOFiberNumberSelectorProps {
  /** Of the fibers, in their order. */
  labels: readonly string[]
  /** Counts from 0. */
  selected: number
  /**
   * Gets the index within labels, which need not match the fiber number in the label itself.
   */
  onSelect: (fiber: number) => void
}

/** Names the fiber whose values are shown, and lets the user pick another. */
export function MPOFiberNumberSelector({
  labels,
  selected,
  onSelect,
}: MPOFiberNumberSelectorProps) {
  const [isOpen, setOpen] = useState(false)
  const { SELECTFIBER, FIBERSTOCHOOSE } = strings.SummaryAutoTestScreen
  const close = () => setOpen(false)
  // With no labels the button is disabled and shows a dash in place of the number, as it does for
  // an index beyond the list.
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        disabled={labels.length === 0}
        className={styles.pill}
        onClick={() => setOpen(true)}
        data-testid="MPOFiberNumberSelector"
      >
        <span>{labels[selected] ?? fiberName('-')}</span>
        <Picture source={IMAGE_CONSTANT.DownAccordian} size={14} />
      </button>
      {isOpen && (
        <Modal label={SELECTFIBER} onRequestClose={close} onBackdropPress={close}>
          <section className={styles.card}>
            <header className={styles.header}>
              <h2>{SELECTFIBER}</h2>
              <p>{formatString(FIBERSTOCHOOSE, labels.length)}</p>
            </header>
            <ChoiceList
              rows={labels.map((label, fiber) => ({ label, fiber }))}
              row={{
                // The small text counts from 1: index 4 gets the name of fiber 5, even if its
                // label pairs other numbers.
                text: ({ label, fiber }) => (
                  <span className={styles.option}>
                    {label}
                    <small>{fiberName(fiber + 1)}</small>
                  </span>
                ),
                isCurrent: ({ fiber }) => fiber === selected,
                testID: 'FiberOption',
              }}
              onChoose={({ fiber }) => {
                // Nothing is compared with the selected fiber, so choosing that one again would
                // close the dialog and be reported too.
                close()
                onSelect(fiber)
              }}
            />
          </section>
        </Modal>
      )}
    </>
  )
}
