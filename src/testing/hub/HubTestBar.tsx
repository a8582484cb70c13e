import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { MpoTools } from './HubMpo'
import styles from './HubTestBar.module.css'
import { testButtonState } from './hubControls'
import { jobFamily, pressTest } from './hubStarts'
import type { TestHub } from './testHub'
import { useTestConditions } from './useHubConditions'

/** The button that the app is made for, where the thumb is. */
export function HubTestBar({ hub }: { hub: TestHub }) {
  const { isDisabled, isGreyed } = testButtonState(useTestConditions(hub))
  const isFiber = useCurrent(jobFamily) === 'fiber'
  const { AUTOTEST, TEST } = strings.home_Autotest
  return (
    <div className={styles.bar}>
      <MpoTools hub={hub} />
      <button
        type="button"
        className={classNames(styles.test, isGreyed && styles.greyed)}
        disabled={isDisabled}
        onClick={() => pressTest(hub)}
        data-testid="btnAutoTest"
      >
        <Picture source={IMAGE_CONSTANT.autoTestEnable} size={30} tint="currentcolor" />
        {isFiber ? AUTOTEST : TEST}
      </button>
    </div>
  )
}
