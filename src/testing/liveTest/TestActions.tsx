import { isCopperJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { IMAGE_CONSTANT } from '../../ui/images'
import type { LiveTest } from './liveTest'
import styles from './TestActions.module.css'
import { isFiberConnected } from './testConnection'
import type { Outcome } from './testOutcome'

interface TestActionsProps {
  test: LiveTest
  outcome: Outcome | null
  onSaveAs: () => void
}

/** What the technician can do now, under the thumb; the likely step stands out. */
export function TestActions({ test, outcome, onSaveAs }: TestActionsProps) {
  const isSeries = useContinuousTest() !== null
  const isConnected = useAppSelector(state => isFiberConnected(state.fiberDeviceWireMap))
  const texts = strings.SummaryAutoTestScreen
  const isCopper = useCurrent(isCopperJob)
  const isSaveOffered = outcome?.isSaveOffered === true
  const isOpen = outcome?.save === 'open'
  const isBusy = outcome?.save === 'busy'
  const canTest = !isBusy && (isCopper ? !isOpen : isConnected)
  const stopText = isSaveOffered ? strings.AutomatedAutoTest.STOPTEST : texts.STOPCONTINOUSTEST
  const startText = isCopper ? strings.home_Autotest.TEST : strings.home_Autotest.AUTOTEST
  const startIcon = isSeries ? IMAGE_CONSTANT.PowerMeter_StopIcon : IMAGE_CONSTANT.AutoTestIcon
  return (
    <footer className={styles.actions}>
      {isSaveOffered && (
        <>
          <ActionButton
            tag={isOpen || isBusy ? 'positive' : 'negative'}
            icon={IMAGE_CONSTANT.SaveIcon}
            label={texts.SAVE}
            disabled={!isOpen}
            isLoading={isBusy}
            onPress={() => test.outcome.save()}
            testID="TestSave"
          />
          <ActionButton
            tag="negative"
            label={texts.SAVEAS}
            disabled={!isOpen}
            onPress={onSaveAs}
            testID="TestSaveAs"
          />
        </>
      )}
      <ActionButton
        tag={isSaveOffered && isOpen ? 'negative' : 'positive'}
        icon={isSaveOffered ? undefined : startIcon}
        label={isSeries ? stopText : startText}
        fitLabel
        disabled={!isSeries && !canTest}
        onPress={() => (isSeries ? test.stopSeries() : test.start({ isByUser: true }))}
        testID="TestStart"
      />
    </footer>
  )
}
