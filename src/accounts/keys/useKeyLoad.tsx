import { type ReactNode, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import { CodeDialog } from '../../ui/CodeDialog'
import { useWork } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { KeyGrant } from './keyFile'
import { type KeyProblem, type KeyQuestions, loadKey } from './loadKey'

/** `notice` shows how far the key is, asks what it needs to know, and says why it opens nothing. */
export function useKeyLoad() {
  const [question, setQuestion] = useState<ReactNode>()
  const [problem, setProblem] = useState<KeyProblem>()
  const { notice, carryOut } = useWork(() => {}, { canCancel: true })

  async function ask<T>(draw: (answer: (value: T) => void) => ReactNode): Promise<T> {
    const answer = await new Promise<T>(resolve => setQuestion(draw(resolve)))
    setQuestion(undefined)
    return answer
  }
  const questions: KeyQuestions = {
    askCode: find =>
      ask<KeyGrant | undefined>(answer => {
        const { ENTERPASSWORD } = strings.ManageCloudUsersScreen
        const open = (code: string) => {
          const key = find(code)
          return key && (() => answer(key))
        }
        return (
          <CodeDialog
            labelName={ENTERPASSWORD}
            placeholder={ENTERPASSWORD}
            find={open}
            onCancel={() => answer(undefined)}
          />
        )
      }),
    areProjectsOf: (organisation, projects) =>
      ask<boolean>(answer => (
        <PopupModalComponent
          labelName={formatString(strings.UserScreen.AREYOURPROJECTS, organisation)}
          descriptionName={`**${projects.join(', ')}**\n${strings.UserScreen.ONLYHERE}`}
          isVFLPopup
          onpressOK={() => answer(true)}
          onpressCancel={() => answer(false)}
        />
      )),
  }
  const tell = (outcome: Awaited<ReturnType<typeof loadKey>>) => {
    if (outcome === 'givenUp') return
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
        tell(await loadKey(file, questions, cancelled))
      } catch (error) {
        logError('documentPicker: the key is not loaded', LogCategory.ACTION, error)
        throw error
      }
    })
  }

  const explanation = problem && (
    <PopupModalComponent
      labelName={problem.title}
      descriptionName={problem.text}
      onpressOK={() => setProblem(undefined)}
    />
  )
  return { load, notice: question ?? explanation ?? notice }
}
