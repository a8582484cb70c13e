import { strings } from '../../i18n/strings'
import { JobEditor, type JobEditorProps } from '../JobEditor'

type LimitEditorProps<T extends object> = Omit<JobEditorProps<T>, 'question' | 'failureText'>

/** A screen that gives the current job another limit by its button alone. */
export const LimitEditor = <T extends object>(props: LimitEditorProps<T>) => (
  <JobEditor
    {...props}
    question={strings.Limits.CHANGESLOST_MSG}
    failureText={strings.Limits.SAVEFAILED_MSG}
  />
)
