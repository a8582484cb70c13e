/*
 * Lets the user pick a key file and takes it through `loadKey`, with everything he has to see on
 * the way gathered in one `notice`. `load` runs the work inside `useWork`, which supplies the
 * progress and the signal for cancelling. When the key needs digits, `askCode` halts the work
 * until the dialog answers.
 */
import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import type { KeyGrant } from '../../sync/organisation/keyFile'
import { CodeDialog } from '../../ui/AccessCodeDialog'
import { useWork } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { type AskCode, type KeyProblem, loadKey } from './loadKey'

interface Question {
  find: Parameters<AskCode>[0]
  answer: (key?: KeyGrant) => void
}

/** `notice` shows how far the key is, asks for its digits, and says why it opens nothing. */
export function useKeyLoad() {
  const [question, setQuestion] = useState<Question>()
  const [problem, setProblem] = useState<KeyProblem>()
  const { notice, carryOut } = useWork(() => {}, { canCancel: true })

  const askCode: AskCode = async find => {
    // The promise's own resolve function is kept in state as `answer`, so the loading waits here
    // until the dialog calls it with a key, or with undefined on cancel.
    const key = await new Promise<KeyGrant | undefined>(answer => setQuestion({ find, answer }))
    setQuestion(undefined)
    return key
  }
  const tell = (outcome: Awaited<ReturnType<typeof loadKey>>) => {
    if (outcome === 'givenUp') return
    // A problem with a title gets a dialog to be confirmed; one without passes as a toast.
    if (outcome === 'loaded') {
      ToastService.show(strings.Toast.DECRYPTIONSUCCESS, 'success', ToastTime.LONG)
    } else if (outcome.title) setProblem(outcome)
    else ToastService.show(outcome.text, 'error', ToastTime.LONG)
  }
  const load = async () => {
    logInfo('LoadOrganizationKey: Initiated by user')
    // Of any kind: phones often don't know that of a key.
    const file = await platform.filePicker.pick([])
    if (!file) return
    await carryOut(async (_, cancelled) => {
      try {
        tell(await loadKey(file, askCode, cancelled))
      } catch (error) {
        logError('documentPicker: the key is not loaded', LogCategory.ACTION, error)
        // Thrown on so that `useWork` learns of the failure too.
        throw error
      }
    })
  }

  const { ENTERPASSWORD } = strings.ManageCloudUsersScreen
  const dialog = question ? (
    <CodeDialog
      labelName={ENTERPASSWORD}
      placeholder={ENTERPASSWORD}
      find={code => {
        // Wrong digits give undefined, and the question stays open.
        const key = question.find(code)
        return key && (() => question.answer(key))
      }}
      onCancel={() => question.answer(undefined)}
    />
  ) : (
    problem && (
      <PopupModalComponent
        labelName={problem.title}
        descriptionName={problem.text}
        onpressOK={() => setProblem(undefined)}
      />
    )
  )
  // A question or problem goes before the progress, which would otherwise cover what the user has
  // to answer.
  return { load, notice: dialog ?? notice }
}
