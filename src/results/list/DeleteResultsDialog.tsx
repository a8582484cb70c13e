import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { findKept } from '../../repositories/keptByOthers'
import { recycleResults } from '../../repositories/recycling'
import { rebuildResultName } from '../../repositories/resultNames'
import { useFound } from '../../ui/frames/useFound'
import { useWork, type Work } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { ResultDialogProps } from './resultQuestion'

/** Asks before results go to the recycle bin. */
export function DeleteResultsDialog({ job, results, onClose }: ResultDialogProps) {
  const { notice, carryOut } = useWork(() => onClose(true), { canCancel: true })
  const kept = useFound<string>((tell, left) => {
    const paths = results.map(result => ({ ...job, TestResultName: rebuildResultName(result) }))
    return findKept(paths, tell, left)
  }, !notice)
  const { DELETE, DELETEMULTIPLE, TESTRESULTCOUNT } = strings.TestResults

  const recycle: Work = async (tell, signal) => {
    const names = results.map(rebuildResultName)
    logInfo('Want to delete something selected', LogCategory.ACTION, names)
    const onProgress = (done: number) => tell(`${done} / ${names.length}`)
    try {
      await recycleResults(job, names, { onProgress, signal })
    } catch (error) {
      logError('Not all test results are in the recycle bin', LogCategory.DATABASE, error)
      throw error
    }
    logInfo(`${job.ProjectName} testResult is Moved To RecycleBin`, LogCategory.DATABASE)
  }
  return (
    notice ?? (
      <PopupModalComponent
        labelName={DELETE}
        descriptionName={[DELETEMULTIPLE, String(results.length), TESTRESULTCOUNT]}
        errorMessage={kept}
        onpressOK={() => void carryOut(recycle)}
        onpressCancel={() => onClose(false)}
      />
    )
  )
}
