import type { KeyboardEvent, MouseEvent } from 'react'
import { LabelSchemeType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { safeNumber } from '../core/numbers'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { CountCell, Counts } from './CountSigns'
import styles from './ProfileStatisticsCard.module.css'
import { type Count, testedShare, untestedShare } from './useHomeCounts'

interface ProfileStatisticsCardProps {
  /** The counts cover the cloud too. */
  isUserLoggedIn: boolean
  loader: boolean
  passValue: number
  failValue: number
  untestedValue: Count
  totalCount: Count
  onRefresh: () => void
  openStatistic: () => void
}

/** How far the current job is: passed, failed and still to test. A press counts again. */
export function ProfileStatisticsCard(props: ProfileStatisticsCardProps) {
  const { isUserLoggedIn, loader, passValue, failValue, untestedValue, totalCount } = props
  const tested = passValue + failValue
  const scheme = useCurrent(() => CurrentProfile.LabelScheme?.LabelSchmeType)
  const isAdHoc = scheme === LabelSchemeType.ADHOCLABEL
  const texts = strings.Home_screen

  const open = (event: MouseEvent) => {
    event.stopPropagation()
    props.openStatistic()
  }
  const pressKey = (event: KeyboardEvent) => {
    // The statistics button answers its keys itself.
    if (![' ', 'Enter'].includes(event.key) || event.target !== event.currentTarget) return
    event.preventDefault()
    props.onRefresh()
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button cannot hold the statistics button
    <div
      role="button"
      tabIndex={0}
      className={styles.card}
      onClick={props.onRefresh}
      onKeyDown={pressKey}
      data-testid="JobStatistics"
    >
      <Counts
        isCloud={isUserLoggedIn}
        isCounting={loader}
        sideView={
          <button
            type="button"
            className={styles.statistics}
            onClick={open}
            aria-label={strings.TestResultInfoButtonOption.VISUALIZATION}
            data-testid="StatisticsBtn"
          >
            <Picture source={IMAGE_CONSTANT.Statestics} size={24} />
          </button>
        }
      >
        <CountCell
          icon={IMAGE_CONSTANT.Check}
          label={texts.PASS}
          value={safeNumber(passValue)}
          share={testedShare(passValue, tested)}
          color="var(--pass-text)"
          testID="JobPassCount"
        />
        <CountCell
          icon={IMAGE_CONSTANT.Cancel}
          label={texts.FAIL}
          value={safeNumber(failValue)}
          share={testedShare(failValue, tested)}
          color="var(--fail-text)"
          testID="JobFailCount"
        />
        <CountCell
          icon={IMAGE_CONSTANT.Untested}
          label={texts.UNTESTED}
          value={isAdHoc ? '-' : safeNumber(untestedValue)}
          share={isAdHoc ? '-' : untestedShare(untestedValue, totalCount)}
          testID="JobUntestedCount"
        />
        <CountCell
          icon={IMAGE_CONSTANT.Total}
          label={texts.TOTAL}
          value={isAdHoc ? '-' : safeNumber(totalCount)}
          testID="JobTotalCount"
        />
      </Counts>
    </div>
  )
}
