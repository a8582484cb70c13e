import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Remark } from '../../ui/Remark'
import { Spinner } from '../../ui/Spinner'
import { MpoTools } from './HubMpo'
import styles from './HubTestBar.module.css'
import { type TestConditions, testButtonState } from './hubControls'
import { jobFamily, pressTest } from './hubStarts'
import type { TestHub } from './testHub'
import { useTestConditions } from './useHubConditions'

type Cause = [applies: boolean, text: () => string]

/** Why no test can start. What the screen says elsewhere is not said twice. */
function reasonFor(now: TestConditions, isWithoutLabel: boolean): string | undefined {
  const { home_Autotest: texts, SetReference, SummaryAutoTestScreen, Toast } = strings
  const isSaidElsewhere = !now.isConnected || now.lightSourcePowerMeterOn || now.isSimplexJob
  const causes: Cause[] = [
    [now.remoteMPOBlocked, () => Toast.REMOTE_MPO_OPERATION_BLOCKED],
    [now.isCableLive, () => SummaryAutoTestScreen.HIGH_VOLTAGE],
    [now.isToneOn, () => `${texts.TONE_GENERATOR}: ${texts.ON}`],
    [now.mpoWiremapInvalid, () => SetReference.WIREMAPCONNECTION],
    [now.fiberLinkNotReady, () => SetReference.BROKENCONNECTIVITY],
    [isWithoutLabel, () => texts.LABELDESCRIPTION],
  ]
  return isSaidElsewhere ? undefined : causes.find(([applies]) => applies)?.[1]()
}

/** The button that the app is made for, where the thumb is. */
export function HubTestBar({ hub }: { hub: TestHub }) {
  const now = useTestConditions(hub)
  const { isDisabled, isGreyed } = testButtonState(now)
  const isWithoutLabel = useLiveValue(hub.nextLabel, label => label === '')
  const reason = (isDisabled || isGreyed) && reasonFor(now, isWithoutLabel)
  const isAsking = isDisabled && !reason && now.toolStatusPending
  const isFiber = useCurrent(jobFamily) === 'fiber'
  const { AUTOTEST, TEST } = strings.home_Autotest
  return (
    <div className={styles.bar}>
      {reason && <Remark testID="NoTestReason">{reason}</Remark>}
      <div className={styles.buttons}>
        <MpoTools hub={hub} />
        <button
          type="button"
          className={classNames(styles.test, isGreyed && styles.greyed)}
          disabled={isDisabled}
          aria-busy={isAsking}
          onClick={() => pressTest(hub)}
          data-testid="btnAutoTest"
        >
          {isAsking ? (
            <Spinner size={30} />
          ) : (
            <Picture source={IMAGE_CONSTANT.autoTestEnable} size={30} tint="currentcolor" />
          )}
          {isFiber ? AUTOTEST : TEST}
        </button>
      </div>
    </div>
  )
}
