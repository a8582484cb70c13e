import { useEffect, useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob, isSimpleFiberJob } from '../../core/kinds'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { LastVerdict } from '../../jobs/labels/LastVerdict'
import { SetupPicture } from '../../results/ConnectionPicture'
import { ResultVerdict } from '../../results/ResultVerdict'
import type { ResultTab } from '../../results/ResultViews'
import { TopHeaderComponent } from '../../results/TopHeaderComponent'
import { NoTester } from '../../tester/NoTester'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { useNavigation, useRoute } from '../../ui/navigation'
import styles from './LiveTestScreen.module.css'
import { LossQuestion } from './LossQuestion'
import type { LiveTestParams } from './liveTest'
import { OutcomeView } from './OutcomeView'
import { SaveAsBottomSheet } from './SaveAsBottomSheet'
import { TestActions } from './TestActions'
import { TestProgressOverlay } from './TestProgressOverlay'
import { TestQuestions } from './TestQuestions'
import { isRunning } from './testRunFlow'
import { useLeaving } from './useLeaving'
import { useLiveTest } from './useLiveTest'

const noParams: LiveTestParams = {}

/** Before the first result, and after a test that gave none. */
function NothingMeasured() {
  const job = useCurrent(() => CurrentProfile)
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  if (!isConnected) {
    return (
      <section className={styles.nothing}>
        <NoTester />
      </section>
    )
  }
  return (
    <section className={styles.nothing}>
      {isSimpleFiberJob(job) && <SetupPicture job={job} />}
      <p>
        {strings.SummaryAutoTestScreen.TESTTYPE}{' '}
        {isCopperJob(job) ? job.TestOption : job.Configuration}
      </p>
    </section>
  )
}

/** Tests the cable that is plugged in, shows how it did and keeps the result. */
export default function LiveTestScreen() {
  const { params = noParams } = useRoute<'TestScreen'>()
  const navigation = useNavigation<'TestScreen'>()
  const test = useLiveTest(params)
  const { run, label } = useLiveValue(test.state)
  const outcome = useLiveValue(test.outcome.state)
  const leaving = useLeaving(test.outcome, { isTesting: () => isRunning(test.state.read().run) })
  /** The result for which a label is sought; a newer one must not get it. */
  const [savedAs, setSavedAs] = useState<typeof outcome>(null)
  const [tab, setTab] = useState<ResultTab>('summary')
  const [isNew, setNew] = useState(true)
  useEffect(() => setNew(false), [])

  const { scannedLabels, skipAutoStartOnFocus, isPoETestMode, trcMode: isCord = false } = params
  useEffect(() => {
    if (skipAutoStartOnFocus) navigation.setParams({ skipAutoStartOnFocus: undefined })
  }, [skipAutoStartOnFocus, navigation])
  const saveAs = (result: typeof outcome) => {
    setSavedAs(result)
    navigation.setParams({ scannedLabels: undefined })
  }

  const record = outcome?.records[outcome.shown]
  // The first test is what the screen was opened for: nothing else is seen before it.
  const isBeginning = !record && (isNew || run === 'checking')
  const isTesting = isRunning(run) || isBeginning
  const isSavingAs = savedAs !== null && savedAs === outcome && !isTesting
  return (
    <CustomScreen isSafe>
      <TopHeaderComponent
        cableId={record?.Id ?? label}
        // Once this result is stored, it is the last one.
        note={
          record &&
          outcome?.save !== 'done' &&
          !isCord && <LastVerdict label={record.Id ?? label} job={test.tested.job} />
        }
        showLabelLimit={!isTesting && record !== undefined}
        trcMode={isCord}
        profileDetail={isTesting ? test.tested.job : record?.ProjectProfileDetail}
        hasLimit={!isPoETestMode}
      />
      <main className={styles.body} data-testid="LiveTest">
        {/* A screen reader says what comes into it, but not what it comes with. */}
        <div role="status" className={styles.verdict}>
          {!isTesting && record && <ResultVerdict result={record} />}
        </div>
        {isTesting ? (
          <TestProgressOverlay
            test={test}
            label={label}
            isPreparingResult={run === 'grading'}
            isPoEMode={isPoETestMode === true}
          />
        ) : outcome && record ? (
          <OutcomeView
            outcome={outcome}
            onSelect={index => test.outcome.showRecord(index)}
            tab={tab}
            onTab={setTab}
          />
        ) : (
          <NothingMeasured />
        )}
      </main>
      {!isTesting && (
        <TestActions
          outcome={outcome}
          onSave={() => test.outcome.save()}
          onSaveAs={() => saveAs(outcome)}
          onTest={() => test.start({ isByUser: true })}
          onStopSeries={() => test.stopSeries()}
        />
      )}
      <BackBottomComponent onclickBack={leaving.goBack} onclickHome={leaving.goHome} />

      <TestQuestions test={test} run={run} />
      {isSavingAs && (
        <SaveAsBottomSheet
          // What was read begins it anew.
          key={scannedLabels?.join()}
          scannedLabels={scannedLabels}
          job={savedAs.tested.job}
          currentLabel={label}
          onClose={() => saveAs(null)}
          onSave={name => {
            saveAs(null)
            void test.saveAs(name)
          }}
        />
      )}
      {leaving.question && (
        <LossQuestion onLose={leaving.question.leave} onStay={leaving.question.stay} />
      )}
    </CustomScreen>
  )
}
