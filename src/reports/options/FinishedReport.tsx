/*
 * Draws the last step of the dialog from the `finished` part of its state, with the warning under
 * the path if there is one, and passes the taps back to the same dialog object.
 */
import { useLiveValue } from '../../core/liveValue'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { FinishedFile } from './FinishedFile'
import styles from './FinishedReport.module.css'
import type { ReportDialog } from './reportDialog'

/** The report is there: says what is missing in it, and hands it over. */
export function FinishedReport({ dialog }: { dialog: ReportDialog }) {
  const finished = useLiveValue(dialog.state, state => state.finished)
  // The state may have no finished report, and then nothing is drawn. The hook has to stay above
  // this return, since hooks must run on each draw.
  if (!finished) return null
  return (
    <FinishedFile
      path={finished.path}
      onHandOver={way => void dialog.handOver(way)}
      onClose={() => dialog.cancel()}
    >
      {finished.warning && (
        <div className={styles.warning}>
          <Picture source={IMAGE_CONSTANT.Warning} size={20} />
          <p role="status" data-testid="UnreadableResults">
            {finished.warning}
          </p>
        </div>
      )}
    </FinishedFile>
  )
}
