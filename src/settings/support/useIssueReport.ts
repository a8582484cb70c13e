import { useRef, useState } from 'react'
import { SUPPORT_EMAIL } from '../../core/edition'
import { logError, logInfo, messageOf } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import {
  checkIssue,
  handOver,
  type Issue,
  noIssue,
  packRecentLog,
  writeLetter,
} from './issueReport'
import { useEndingWork } from './useEndingWork'

interface Question {
  text: string
  canCancel: boolean
  answer: (isWanted: boolean) => void
}

/** The report that is being written, and its way to the support. */
export function useIssueReport() {
  const [issue, setIssue] = useState(noIssue)
  const [faults, setFaults] = useState(noIssue)
  const [hasLog, setHasLog] = useState(false)
  const [isSubmitting, setSubmitting] = useState(false)
  const [question, setQuestion] = useState<Question>()
  const isRunning = useRef(false)
  const startWork = useEndingWork()

  const change = (field: keyof Issue, text: string) => {
    setIssue({ ...issue, [field]: text })
    if (text.trim()) setFaults({ ...faults, [field]: '' })
  }
  const ask = (text: string, canCancel = true): Promise<boolean> =>
    new Promise(resolve => {
      const answer = (isWanted: boolean) => {
        setQuestion(undefined)
        resolve(isWanted)
      }
      setQuestion({ text, canCancel, answer })
    })

  const send = async (signal: AbortSignal) => {
    const texts = strings.ReportIssue
    const file = await packRecentLog(signal)
    // A browser opens the mail app only after a tap, and the user has to know what to do there.
    const { mail, share } = platform
    if (!mail.attachesFiles || share.needsTap()) {
      const text = mail.attachesFiles ? file : formatString(texts.ATTACH_LOG, file)
      if (!(await ask(text))) return
    }
    signal.throwIfAborted()
    const outcome = await handOver(writeLetter(issue, file))
    if (outcome === 'failed') throw new Error('no app has taken the report')
    if (outcome === 'noMailApp') {
      await ask(formatString(texts.NO_MAIL_APP, file, SUPPORT_EMAIL), false)
    } else if (outcome === 'shared') {
      ToastService.show(texts.SUCCESS_DRAFT, 'success', ToastTime.LONG)
      setIssue(noIssue)
      setHasLog(false)
    }
  }

  const submit = async () => {
    if (isRunning.current || !hasLog) return
    const found = checkIssue(issue)
    setFaults(found)
    if (Object.values(found).some(Boolean)) return
    const signal = startWork()
    isRunning.current = true
    setSubmitting(true)
    logInfo('Report issue submit pressed')
    try {
      await send(signal)
    } catch (error) {
      if (!signal.aborted) {
        logError(`Report issue submit error: ${messageOf(error)}`)
        ToastService.show(strings.Toast.FILESHAREERROR, 'error', ToastTime.LONG)
      }
    } finally {
      isRunning.current = false
      setSubmitting(false)
    }
  }

  return {
    issue,
    change,
    faults,
    hasLog,
    toggleLog: () => setHasLog(!hasLog),
    isSubmitting,
    submit,
    question,
  }
}
