/*
 * Offers a photo as the source of a label. Without scanned lines it shows an explanation and a
 * prominent scan button; with them it shows the lines for picking and editing, and the button
 * becomes a less prominent re-scan. It holds no state: lines, value and error come in as props,
 * and edits leave through onChange.
 */
import { strings } from '../../i18n/strings'
import { ScannedLines } from '../../jobs/labels/ScannedLines'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import styles from './SaveAsBottomSheet.module.css'

interface SaveAsScanTabProps {
  /** Read from the last photo. */
  lines: readonly string[]
  value: string
  onChange: (label: string) => void
  error: string
}

/** Takes the label from a photo of the cable. */
export function SaveAsScanTab({ lines, value, onChange, error }: SaveAsScanTabProps) {
  const navigation = useNavigation()
  const texts = strings.SaveAsBottomSheet
  // An empty array hides the edit field together with its error, so an error can show only once
  // there are lines.
  const hasLines = lines.length > 0
  return (
    <div className={styles.form}>
      <p>{hasLines ? texts.SCANNED_LABEL : texts.CAMERA_DESCRIPTION}</p>
      {hasLines && (
        <ScannedLines
          lines={lines}
          value={value}
          onChange={onChange}
          placeholder={texts.EDIT_LABEL_NAME}
          error={error}
        />
      )}
      <div className={styles.scan}>
        <ActionButton
          tag={hasLines ? 'negative' : 'positive'}
          icon={IMAGE_CONSTANT.CameraIcon}
          label={hasLines ? texts.RE_SCAN : texts.SCAN_LABEL_BUTTON}
          onPress={() => navigation.navigate('CameraCaptureScreen', { returnScreen: 'TestScreen' })}
          testID="StartLabelScan"
        />
      </div>
    </div>
  )
}
