import type { ReactNode } from 'react'
import { strings } from '../../i18n/strings'
import { Draft } from '../../ui/frames/draft'
import { EditScreen } from '../../ui/frames/EditScreen'
import { Notice } from '../../ui/Notice'
import { useNavigation } from '../../ui/navigation'
import { returnToJob } from '../leadOn'

interface LimitEditorProps<T extends object> {
  title: string
  draft: Draft<T>
  /** False when the current job cannot have such a limit. Another one may have become current. */
  isPossible: boolean
  /** The job does not have the limit yet. */
  isNew?: boolean
  saveText: string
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

/** A screen that gives the current job another limit by its button alone. */
export function LimitEditor<T extends object>({
  title,
  draft,
  isPossible,
  isNew,
  saveText,
  log,
  children,
}: LimitEditorProps<T>) {
  const navigation = useNavigation()
  const texts = strings.Limits
  const question = { title: texts.ALERT, text: texts.CHANGESLOST_MSG }
  const frame = {
    title,
    back: { log: log.back, question },
    home: { log: log.home, question },
    failureText: texts.SAVEFAILED_MSG,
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
      save={{ text: saveText, open: () => returnToJob(navigation) }}
    >
      {children}
    </EditScreen>
  )
}
