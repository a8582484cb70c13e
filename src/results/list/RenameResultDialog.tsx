import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { findLabelFault } from '../../repositories/labelNames'
import { ProfileRepo } from '../../repositories/profileRepo'
import { rebuildResultName } from '../../repositories/resultNames'
import { useWork } from '../../ui/frames/useWork'
import { RenameTestResultModal } from './RenameTestResultModal'
import type { ResultDialogProps } from './resultQuestion'

/** Gives a result another label. */
export function RenameResultDialog({ job, results, onClose, onResume }: ResultDialogProps) {
  const result = results[0]!
  const [label, setLabel] = useState(result.LabelName)
  // What went wrong is told; then the user can correct what was typed.
  const { notice, carryOut } = useWork(() => {})
  const texts = strings.TestResults

  const rename = async () => {
    const newName = rebuildResultName({ ...result, LabelName: label })
    try {
      if (!(await ProfileRepo.updateStartCable(job, newName, rebuildResultName(result)))) {
        logInfo('TEST RESULT FILE ALREADY EXIST')
        return texts.FILEALREADYEXIST
      }
    } catch (error) {
      logError('The test result is not renamed', LogCategory.DATABASE, error)
      throw error
    }
    logInfo('Test result rename successfully', LogCategory.DATABASE, newName)
    ToastService.show(strings.Toast.TESTRESULTRENAMESUCCESSFULLY, 'success', ToastTime.LONG)
    return onClose(true)
  }
  return (
    notice ?? (
      <RenameTestResultModal
        title={texts.RENAMETESTRESULT}
        name={label}
        onChangeText={setLabel}
        findFault={text =>
          text.trim() === '' ? texts.RENAMEEMPTYTESTRESULTMSG : findLabelFault(text)
        }
        okayBtn={() => void carryOut(rename)}
        cancelBtn={onResume}
      />
    )
  )
}
