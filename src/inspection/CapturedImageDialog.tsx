/*
 * Shows one captured JPEG in a dialog and lets the user share it. The picture arrives as Base64
 * and is used in two ways: as a data URL for the image on the screen, and decoded into a file for
 * sharing. The file is only written when the user asks to share, and the parent decides when the
 * dialog goes away.
 */
import { getFormattedDate } from '../core/times'
import { strings } from '../i18n/strings'
import { fromBase64 } from '../platform/base64'
import { platform } from '../platform/platform'
import { placeOfExport } from '../repositories/exports'
import { inApp } from '../storage/fileManager'
import { ActionButton } from '../ui/ActionButton'
import { DialogCard } from '../ui/DialogCard'
import styles from './CapturedImageDialog.module.css'

/** The user sees himself whether another app has taken it. */
async function sharePicture(base64: string): Promise<void> {
  const { files, share } = platform
  const path = inApp(placeOfExport(`inspection_${getFormattedDate()}.jpg`, 'pictures'))
  // Sharing is given a path and not the bytes, so the file must be completely written before it
  // begins.
  await files.write(path, fromBase64(base64))
  const outcome = await share.shareFile(path, strings.SummaryAutoTestScreen.INSPECTION_SHARE)
  // The file stays where the receiver may still be reading it, since removing it then could break
  // the transfer.
  if (!share.mayStillRead(outcome)) await files.remove(path)
}

interface CapturedImageDialogProps {
  /** A JPEG file in Base64. */
  shot: string
  /**
   * The dialog has no open state of its own, so the parent has to stop rendering it here.
   */
  onClose: () => void
}

/** A picture of an end face, to hand to somebody else. */
export function CapturedImageDialog({ shot, onClose }: CapturedImageDialogProps) {
  const texts = strings.SummaryAutoTestScreen
  return (
    <DialogCard
      title={texts.INSPECTION_CAPTURED}
      animation="fade"
      onBack={onClose}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={texts.INSPECTION_CLOSE.toUpperCase()}
            onPress={onClose}
            testID="CloseCapturedImage"
          />
          <ActionButton
            label={texts.INSPECTION_SHARE.toUpperCase()}
            onPress={() => void sharePicture(shot).catch(() => {})}
            testID="ShareCapturedImage"
          />
        </>
      }
      testID="CapturedImage"
    >
      <img
        className={styles.picture}
        src={`data:image/jpeg;base64,${shot}`}
        alt={texts.INSPECTION_CAPTURED}
      />
    </DialogCard>
  )
}
