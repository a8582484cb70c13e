import type { ReactNode } from 'react'
import { strings } from '../../i18n/strings'
import type { Draft } from '../../ui/frames/draft'
import { EditScreen } from '../../ui/frames/EditScreen'
import { Notice } from '../../ui/Notice'
import { useNavigation } from '../../ui/navigation'
import { returnToJob } from '../leadOn'

interface LimitEditorProps<T extends object> {
  title: string
  draft: Draft<T>
  /** False when the current job cannot have such a limit. Another one may have become current. */
  isPossible: boolean
  saveText: string
  /** What the log says when the user leaves. */
  log: { back: string; home: string }
  children: ReactNode
}

/** A screen that gives the current job another limit by its button alone. */
export function LimitEditor<T extends object>({
  title,
  draft,
  isPossible,
  saveText,
  log,
  children,
}: LimitEditorProps<T>) {
  const navigation = useNavigation()
  const texts = strings.Limits
  const question = { title: texts.ALERT, text: texts.CHANGESLOST_MSG }
  return (
    <EditScreen
      title={title}
      draft={draft}
      save={isPossible ? { text: saveText, open: () => returnToJob(navigation) } : undefined}
      back={{ log: log.back, question }}
      home={{ log: log.home, question }}
      failureText={texts.SAVEFAILED_MSG}
    >
      {isPossible ? children : <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />}
    </EditScreen>
  )
}
