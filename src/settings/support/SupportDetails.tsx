/*
 * Shows the ways to reach the support, either as part of a screen (SupportDetails) or in a window
 * around the same content (SupportModal). The contacts come from getContact, which picks them by
 * edition, and rows for which it has no value are left out. Pressing a row hands a mailto, tel or
 * web link to the platform; if that fails, a popup tells the user. SupportModal can be steered by
 * its parent or keep its own open state behind a button.
 */
import { useState } from 'react'
import { isQeb } from '../../core/edition'
import { logWarning } from '../../core/log'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import { Modal } from '../../ui/Modal'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { ContactRow } from './ContactRow'
import { getContact, toDial } from './contacts'
import styles from './SupportDetails.module.css'

/** What the support will ask for. */
function Note() {
  const texts = strings.AboutUs
  // The texts serve as React keys below, so the four lines have to differ from one another in each
  // language.
  const lines = [texts.NOTE_LINE_2, texts.NOTE_LINE_3, texts.NOTE_LINE_4, texts.NOTE_LINE_5]
  return (
    <div className={styles.note}>
      <p>{texts.NOTE_LINE_1}</p>
      {lines.map(line => (
        <p key={line} className={styles.bullet}>
          {line}
        </p>
      ))}
    </div>
  )
}

/** All ways to reach the support of this edition. */
export function SupportDetails({ showWebsite = true }: { showWebsite?: boolean }) {
  // One flag serves all rows: whichever link fails, the same popup appears until it is confirmed.
  const [hasFailed, setFailed] = useState(false)
  const texts = strings.AboutUs
  // Read on each render rather than once for the module, because the labels depend on the current
  // language.
  const { email, phones, fax, phoneHours, website, support } = getContact()

  // Takes the link first and answers the press handler, so a row can be given openLink(link)
  // without opening anything while it renders. A phone number passes through toDial before, which
  // keeps digits and plus signs: "+1 (555) 010-99" becomes "tel:+155501099".
  const openLink = (link: string) => () =>
    platform.links.open(link).catch(error => {
      // The error goes to the log only; the user sees the general text of the popup.
      logWarning(`A link cannot be opened: ${error}`)
      setFailed(true)
    })
  // In each section the flag last belongs to the final row, so the website has it only where no
  // support page follows. The fax row gets no onPress, since there is no link to open for it. The
  // note is left out in the partner edition.
  return (
    <>
      {!isQeb && <Note />}
      <Section>
        <ContactRow
          label={texts.EMAIL_TITLE}
          value={email}
          onPress={openLink(`mailto:${email}`)}
          last
          testID="ContactEmail"
        />
      </Section>
      <Section>
        {phoneHours && <p className={styles.hours}>{phoneHours}</p>}
        {phones.map(({ label, value }, index) => (
          <ContactRow
            key={label}
            label={label}
            value={value}
            onPress={openLink(`tel:${toDial(value)}`)}
            last={index === phones.length - 1}
            testID="ContactPhone"
          />
        ))}
        {fax && <ContactRow {...fax} last testID="ContactFax" />}
      </Section>
      {showWebsite && (
        <Section>
          <ContactRow
            label={texts.WEBSITE_TITLE}
            value={website}
            onPress={openLink(website)}
            last={!support}
            testID="ContactWebsite"
          />
          {support && (
            <ContactRow
              label={texts.SUPPORT_TITLE}
              value={support}
              onPress={openLink(support)}
              last
              testID="ContactSupport"
            />
          )}
        </Section>
      )}
      {hasFailed && (
        <PopupModalComponent
          labelName={strings.ProjectList_screen.VALIDATIONTITLE}
          descriptionName={texts.LINK_ERROR}
          onpressOK={() => setFailed(false)}
        />
      )}
    </>
  )
}

interface SupportModalProps {
  /** Without it there is a button that opens the window. */
  visible?: boolean
  /**
   * Needed wherever visible is given: without it, closing changes only the window's own state,
   * which visible overrides.
   */
  onClose?: () => void
}

/** The ways to reach the support, in a window. */
export function SupportModal({ visible, onClose }: SupportModalProps) {
  // Counts only while visible is undefined.
  const [isOpen, setOpen] = useState(false)
  const { CONTACT_AND_SUPPORT, CLOSE } = strings.AboutUs
  // Used both by the close button and by the modal's own request to close, so the two act alike.
  const close = onClose ?? (() => setOpen(false))
  // The test is for undefined, not for a falsy value: visible={false} means a closed window
  // steered by the parent, and then no button is shown. For the same reason ?? is used below, as
  // || would let isOpen override a false.
  return (
    <>
      {visible === undefined && (
        <div className={styles.buttons}>
          <ActionButton
            tag="negative"
            label={CONTACT_AND_SUPPORT}
            onPress={() => setOpen(true)}
            testID="contact-support-btn"
          />
        </div>
      )}
      <Modal visible={visible ?? isOpen} onRequestClose={close} label={CONTACT_AND_SUPPORT}>
        <div className={styles.window}>
          <h2 className={styles.title}>{CONTACT_AND_SUPPORT}</h2>
          <div className={styles.details}>
            <SupportDetails />
          </div>
          <div className={styles.buttons}>
            <ActionButton tag="negative" label={CLOSE} onPress={close} testID="supportClosebtn" />
          </div>
        </div>
      </Modal>
    </>
  )
}
