import type { ReactNode } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob, isFiberJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import type { ProjectProfileModel } from '../../core/records'
import { lengthOf, ohms } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { DefaultTRCProfile } from '../../measurement/jobLimits'
import { AutomatedAutotestInProgressIndication } from '../../ui/AutomatedAutotestInProgressIndication'
import { classNames } from '../../ui/classNames'
import { LabelText } from '../../ui/LabelText'
import styles from './TopHeaderComponent.module.css'

interface TopHeaderProps {
  /** The label of the shown result. */
  cableId: string
  /** Off while a test runs. */
  showLabelLimit?: boolean
  trcMode?: boolean
  /** The job of the test, or of the shown result; the current one before there is any. */
  profileDetail?: ProjectProfileModel
  isPoETestMode?: boolean
}

/** Tells the limits even where they are switched off. */
function copperLimit({ Limit: limit }: ProjectProfileModel): string {
  const { RESISTANCE, LENGTH } = strings.ProfileDetailsScreen
  const [resistance, length] = [ohms(limit.Resistance), lengthOf(limit.Length, 0)]
  return `${RESISTANCE}: ${resistance.text} (${resistance.unit}), ${LENGTH}: ${length.text} (${length.unit})`
}

interface LineProps {
  caption: string
  value: ReactNode
  testID: string
  isLarge?: boolean
}

const Line = ({ caption, value, testID, isLarge }: LineProps) => (
  <>
    <dt>{caption}:</dt>
    <dd className={classNames(isLarge && styles.large)} data-testid={testID}>
      {value}
    </dd>
  </>
)

/** Whose cable is tested, and once there is a result, its label and the limit that judged it. */
export function TopHeaderComponent({
  cableId,
  showLabelLimit = true,
  trcMode = false,
  profileDetail,
  isPoETestMode = false,
}: TopHeaderProps) {
  const texts = strings.ProfileDetailsScreen
  const current = useCurrent(() => CurrentProfile)
  const job = profileDetail ?? current
  const fallback = trcMode ? DefaultTRCProfile : current
  return (
    <header className={styles.header}>
      <dl className={styles.lines}>
        <Line caption={texts.PROJECTNAME} value={job.Project?.Name} testID="TestProject" />
        {job.ProfileName !== '' && (
          <Line caption={texts.JOBNAME} value={job.ProfileName} testID="TestJob" />
        )}
        {showLabelLimit && (
          <Line
            caption={texts.LABEL}
            value={<LabelText>{cableId}</LabelText>}
            testID="TestLabel"
            isLarge
          />
        )}
        {showLabelLimit && isFiberJob({ ProfileType: job.ProfileType }) && (
          <Line
            caption={texts.LIMIT}
            value={profileDetail?.Limit?.Name ?? fallback.Limit?.Name}
            testID="TestLimit"
          />
        )}
        {showLabelLimit && !isPoETestMode && isCopperJob(job) && (
          <Line caption={texts.LIMIT} value={copperLimit(job)} testID="TestCopperLimit" />
        )}
      </dl>
      <AutomatedAutotestInProgressIndication />
    </header>
  )
}
