// Nothing leads here: the app's buttons take the live test.
import { useState } from 'react'
import { setTestCycleState } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { AdHocTextModal } from '../../jobs/labels/AdHocTextModal'
import { ResultVerdict } from '../../results/ResultVerdict'
import type { ResultTab } from '../../results/ResultViews'
import { TopHeaderComponent } from '../../results/TopHeaderComponent'
import { getTesterContext } from '../../tester/testerContext'
import { StopQuestion } from '../../ui/AutomatedAutotestInProgressIndication'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { Notice } from '../../ui/Notice'
import { useNavigation, useRoute } from '../../ui/navigation'
import { LossQuestion } from '../liveTest/LossQuestion'
import { OutcomeView } from '../liveTest/OutcomeView'
import { TestActions } from '../liveTest/TestActions'
import { useLeaving } from '../liveTest/useLeaving'
import { toHub } from '../routes'
import { takeOverTest } from './finishedTest'
import { useSummary } from './useSummary'

/**
 * Shows the outcome of an automatic test and lets the user save it, save it under another label,
 * stop a series or go on to the next test. `takeOverTest` supplies the finished test, whose live
 * `state` drives what is drawn, so a save or another chosen record appears without copying results
 * into this component. `question` holds at most one of the screen's own dialogs, while
 * `useLeaving` keeps its separate question about losing a result. Without an outcome there is a
 * notice instead of a verdict, and the bottom bar still leads away.
 */
type Question = 'label' | 'stop'

/** How a test has ended, and what becomes of its result. The next test begins at the hub. */
export default function SummaryAutoTestScreen() {
  const { cableId = '' } = useRoute<'SummaryAutoTest'>().params ?? {}
  const navigation = useNavigation()
  // Passing the function itself makes React call it when the state is set up, not on later
  // renders, so the screen holds on to one finished test while it is mounted.
  const [finished] = useState(takeOverTest)
  const outcome = useLiveValue(finished.state)
  const [tab, setTab] = useState<ResultTab>('summary')
  const [question, ask] = useState<Question | null>(null)
  useSummary(finished)
  const leaving = useLeaving(finished, {
    ways: {
      back: () => navigation.dispatch(toHub()),
      // The reset leaves the home screen as the sole route, so going back from there cannot return
      // to this summary.
      home: () => navigation.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] }),
    },
  })
  // Undefined without an outcome and also when `shown` matches no record; the header then falls
  // back to the route's `cableId`, and the notice replaces the verdict.
  const record = outcome?.records[outcome.shown]
  // A cord gets no `onTest` below, so its summary offers no next test.
  const isCord = outcome?.tested.cord !== undefined
  // Runs once the user has confirmed `StopQuestion`; clearing `question` closes that dialog, and
  // the summary stays open.
  const stopSeries = () => {
    getTesterContext().stopContinuousTest()
    setTestCycleState({ isActive: false })
    ask(null)
  }
  const saveAs = (label: string) => {
    // Its own label makes it a usual save, or the next cable would get that label too.
    void finished.save(label === cableId ? undefined : label)
    ask(null)
  }
  return (
    <CustomScreen isSafe>
      <TopHeaderComponent
        cableId={record?.Id ?? cableId}
        showLabelLimit={record !== undefined}
        trcMode={isCord}
        profileDetail={record?.ProjectProfileDetail}
        hasCable
        hasOnlyUsedLimits
      />
      <main className={cards.cards} data-testid="SummaryAutoTest">
        {outcome && record ? (
          <>
            <ResultVerdict result={record} />
            <OutcomeView
              outcome={outcome}
              onSelect={index => finished.showRecord(index)}
              tab={tab}
              onTab={setTab}
            />
          </>
        ) : (
          <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
        )}
      </main>
      {outcome && (
        <TestActions
          outcome={outcome}
          onSave={() => finished.save()}
          onSaveAs={() => ask('label')}
          onTest={isCord ? undefined : () => navigation.dispatch(toHub({ newTest: true }))}
          onStopSeries={() => ask('stop')}
          isSaveFirst
        />
      )}
      <BackBottomComponent onclickBack={leaving.goBack} onclickHome={leaving.goHome} />

      {question === 'label' && (
        <AdHocTextModal
          labelName={strings.SummaryAutoTestScreen.ADDFILENAME}
          value={cableId}
          okayBtn={saveAs}
          cancelBtn={() => ask(null)}
        />
      )}
      {question === 'stop' && <StopQuestion onStop={stopSeries} onClose={() => ask(null)} />}
      {leaving.question && (
        <LossQuestion onLose={leaving.question.leave} onStay={leaving.question.stay} />
      )}
    </CustomScreen>
  )
}
