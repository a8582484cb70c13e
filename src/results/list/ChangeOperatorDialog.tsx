import { useState } from 'react'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { changeOperator } from '../../repositories/correcting'
import { rebuildResultName } from '../../repositories/resultNames'
import { useWork, type Work } from '../../ui/frames/useWork'
import { RenameTestResultModal } from './RenameTestResultModal'
import type { ResultDialogProps } from './resultQuestion'

/** What was typed last: the results of a day often get the same name in several goes. */
let lastName = ''

/** Says of results who made them. */
export function ChangeOperatorDialog({ job, results, onClose, onResume }: ResultDialogProps) {
  const [name, setName] = useState(lastName)
  const { notice, carryOut } = useWork(() => {}, { canCancel: true })
  const { CHANGEOPERATORSUCCESSFULLY, ERRORINCHANGEOPERATOR, PLEASEENTEROPERATORNAME } =
    strings.Toast
  const keep = (text: string) => {
    lastName = text
    setName(text)
  }

  const change: Work = async (tell, signal) => {
    const names = results.map(rebuildResultName)
    const onProgress = (done: number) => tell(`${done} / ${names.length}`)
    keep(name.trim())
    try {
      await changeOperator(job, names, name.trim(), { onProgress, signal })
    } catch (error) {
      logError('Error in ChangeOperator', undefined, error)
      ToastService.show(ERRORINCHANGEOPERATOR, 'error', ToastTime.LONG)
      // The same results are still chosen for another try.
      return onResume()
    }
    if (!signal.aborted) {
      ToastService.show(CHANGEOPERATORSUCCESSFULLY, 'success', ToastTime.LONG)
    }
    return onClose(true)
  }
  return (
    notice ?? (
      <RenameTestResultModal
        title={strings.TestResults.CHANGEOPERATOR}
        name={name}
        onChangeText={keep}
        findFault={text => (text.trim() === '' ? PLEASEENTEROPERATORNAME : undefined)}
        okayBtn={() => void carryOut(change)}
        cancelBtn={onResume}
      />
    )
  )
}
