/*
 * Holds the dialog object of one report and draws the step that its state calls for: the options,
 * the CSV columns or the finished report. The steps share that object and call its methods, and
 * each change of its state redraws this screen. A problem lies as a popup over the step, which
 * stays as it was behind it.
 */
import { useEffect, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { StackActions, useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { ColumnDialog } from './ColumnDialog'
import { FinishedReport } from './FinishedReport'
import { ReportDialog } from './reportDialog'
import { type ReportSubject, toReportSource } from './reportSource'
import { TestResultExportModal } from './TestResultExportModal'

declare module '../../ui/navigation' {
  interface Routes {
    ReportOptions: ReportSubject
  }
}

/** Asks what a report shall be like, makes it and hands it over. */
export default function ReportOptionsScreen() {
  const navigation = useNavigation()
  const { params } = useRoute<'ReportOptions'>()
  // Kept in state so that redraws use the same dialog; a new one would lose the jobs found and the
  // report under way. Params that change later are not taken up.
  const [dialog] = useState(
    () =>
      new ReportDialog(toReportSource(params), {
        isFocused: navigation.isFocused,
        // Alone: another screen may have come to lie over it.
        close: () => navigation.dispatch(({ key }) => ({ ...StackActions.pop(), target: key })),
      }),
  )
  // `leave` is not called here but returned as the cleanup: when the screen goes, it aborts a
  // running report and keeps the dialog from closing a screen afterwards.
  useEffect(() => dialog.leave, [dialog])
  const { columns, finished, problem } = useLiveValue(dialog.state)
  // `finished` is asked first, because `columns` is still set after a CSV report is made.
  const Step = finished ? FinishedReport : columns ? ColumnDialog : TestResultExportModal
  return (
    <>
      <Step dialog={dialog} />
      {problem && (
        <PopupModalComponent
          labelName={strings.ModalComponent.ALERT}
          descriptionName={problem.text}
          onpressOK={() => dialog.goOn()}
          disableBackClose={false}
          onRequestClose={() => dialog.goOn()}
        />
      )}
    </>
  )
}
