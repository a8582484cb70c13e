import type { ReactNode } from 'react'
import { strings } from '../i18n/strings'
import { Draft } from '../ui/frames/draft'
import { EditScreen } from '../ui/frames/EditScreen'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'
import { returnToJob } from './returnToJob'

export interface JobEditorProps<T extends object> {
  title: string
  draft: Draft<T>
  /** False when the current job has nothing of the kind. Another one may have become current. */
  isPossible: boolean
  /** The job does not have yet what the draft began with. */
  isNew?: boolean
  saveText: string
  /** Of a button that leaves without saving, as the way back does. */
  cancelText?: string
  /** Asked before changes are given up. */
  question: string
  /** Said when the changes could not be written. */
  failureText: string
  /** What the log says when the user leaves. */
  log: { back: string; home: string }
  children: ReactNode
}

/** Nobody can mend what they don't see, so it keeps nobody from leaving. */
const nothing = new Draft<object>(
  {},
  () => [],
  async () => {},
)

/** A screen that changes the current job by its button alone. */
export function JobEditor<T extends object>({
  title,
  draft,
  isPossible,
  isNew,
  saveText,
  cancelText,
  question: text,
  failureText,
  log,
  children,
}: JobEditorProps<T>) {
  const navigation = useNavigation()
  const question = { title: strings.Limits.ALERT, text }
  const frame = {
    title,
    back: { log: log.back, question },
    home: { log: log.home, question },
    failureText,
  }
  if (!isPossible) {
    return (
      <EditScreen {...frame} draft={nothing}>
        <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
      </EditScreen>
    )
  }
  return (
    <EditScreen
      {...frame}
      // The way back leads to where it was chosen.
      home={{ ...frame.home, losesDraft: isNew }}
      draft={draft}
      save={{ text: saveText, cancelText, open: () => returnToJob(navigation) }}
    >
      {children}
    </EditScreen>
  )
}
