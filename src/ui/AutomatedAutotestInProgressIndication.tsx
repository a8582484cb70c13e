import { useState, useSyncExternalStore } from 'react'
import { AutomatedAutoTestInfo, setTestCycleState } from '../core/current'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import styles from './AutomatedAutotestInProgressIndication.module.css'
import { HourGlassAnimation } from './HourGlassAnimation'
import { CommonActions, navigationRef } from './navigation'
import { PopupModalComponent } from './PopupModalComponent'

export interface ContinuousTest {
  completed: number
  started: number
}

interface ContinuousTestSource {
  subscribe(listener: () => void): () => void
  /** The same object for as long as nothing has changed. */
  read(): ContinuousTest
  stop(): void
}

const idle: ContinuousTest = { completed: 0, started: 0 }
let source: ContinuousTestSource = { subscribe: () => () => {}, read: () => idle, stop() {} }

/** The one who runs the continuous test tells the headers about it. */
export function setContinuousTestSource(next: ContinuousTestSource): void {
  source = next
}

/** The counters of the continuous test, while one runs. */
export function useContinuousTest(): ContinuousTest | null {
  const test = useSyncExternalStore(source.subscribe, source.read)
  const isRunning = useCurrent(() => AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress)
  return isRunning ? test : null
}

interface StopQuestionProps {
  onStop: () => void
  onClose: () => void
}

/** Asks before a series of tests ends. */
export function StopQuestion({ onStop, onClose }: StopQuestionProps) {
  const texts = strings.AutomatedAutoTestInProgressIndication
  return (
    <PopupModalComponent
      labelName={texts.STOPCONTINUOSTEST}
      descriptionName={texts.STOPCONTINUOSTESTMESSAGE}
      onpressOK={onStop}
      onpressCancel={onClose}
    />
  )
}

/** Counts the tests of the continuous run and offers to stop it; takes no room without one. */
export function AutomatedAutotestInProgressIndication() {
  const test = useContinuousTest()
  const [isAsking, setAsking] = useState(false)
  if (!test) return null

  const stop = () => {
    source.stop()
    setTestCycleState({ isActive: false })
    navigationRef.dispatch(CommonActions.navigate('Home_AutoTest'))
    setAsking(false)
  }
  return (
    <>
      <button
        type="button"
        aria-label={strings.AutomatedAutoTestInProgressIndication.STOPCONTINUOSTEST}
        className={styles.indication}
        onClick={() => setAsking(true)}
      >
        <HourGlassAnimation />
        {test.completed}/{test.started}
      </button>
      {isAsking && <StopQuestion onStop={stop} onClose={() => setAsking(false)} />}
    </>
  )
}
