import type { ReactNode } from 'react'
import { CurrentProfile } from '../core/currentProfile'
import { isCopperJob, isFiberJob } from '../core/kinds'
import { useCurrent } from '../core/readers'
import type { ProjectProfileModel } from '../core/records'
import { copperLength, ohms } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { describeCable } from '../i18n/texts'
import { DefaultTRCProfile } from '../measurement/jobLimits'
import { AutomatedAutotestInProgressIndication } from '../ui/AutomatedAutotestInProgressIndication'
import { MiddleCut, NotedLabel } from '../ui/LabelText'
import styles from './TopHeaderComponent.module.css'

interface TopHeaderProps {
  /** The label of the shown result. */
  cableId: string
  /** Stands beside the label. */
  note?: ReactNode
  /** Off while a test runs. */
  showLabelLimit?: boolean
  trcMode?: boolean
  /** The job of the test, or of the shown result; the current one before there is any. */
  profileDetail?: ProjectProfileModel
  /** Off where nothing was judged, as on a live port. */
  hasLimit?: boolean
  /** Tells what kind of copper cable it is. */
  hasCable?: boolean
  /** Tells only those limits of a copper cable that are switched on. */
  hasOnlyUsedLimits?: boolean
}

function copperLimit({ Limit: limit }: ProjectProfileModel, isOnlyUsed: boolean): string {
  const { RESISTANCE, LENGTH } = strings.ProfileDetailsScreen
  const tell = (isUsed: boolean | undefined, { text, unit }: ReturnType<typeof ohms>) =>
    isUsed || !isOnlyUsed ? `${text} (${unit})` : '-'
  const resistance = tell(limit.isResistanceEnabled, ohms(limit.Resistance))
  const length = tell(limit.isLengthEnabled, copperLength(limit.Length))
  return `${RESISTANCE}: ${resistance}, ${LENGTH}: ${length}`
}

interface LineProps {
  caption: string
  value: ReactNode
  testID?: string
}

const Line = ({ caption, value, testID }: LineProps) => (
  <>
    <dt>{caption}:</dt>
    <dd data-testid={testID}>{value}</dd>
  </>
)

/** Whose cable is tested, and once there is a result, its label and the limit that judged it. */
export function TopHeaderComponent({
  cableId,
  note,
  showLabelLimit = true,
  trcMode = false,
  profileDetail,
  hasLimit = true,
  hasCable = false,
  hasOnlyUsedLimits = false,
}: TopHeaderProps) {
  const texts = strings.ProfileDetailsScreen
  const current = useCurrent(() => CurrentProfile)
  const job = profileDetail ?? current
  const fallback = trcMode ? DefaultTRCProfile : current
  return (
    <header className={styles.header}>
      <dl className={styles.lines}>
        <Line
          caption={texts.PROJECTNAME}
          value={<MiddleCut>{job.Project?.Name ?? ''}</MiddleCut>}
          testID="TestProject"
        />
        {job.ProfileName !== '' && (
          <Line
            caption={texts.JOBNAME}
            value={<MiddleCut>{job.ProfileName}</MiddleCut>}
            testID="TestJob"
          />
        )}
        {showLabelLimit && (
          <Line
            caption={texts.LABEL}
            value={<NotedLabel label={cableId} note={note} testID="TestLabel" />}
          />
        )}
        {showLabelLimit && hasLimit && isFiberJob({ ProfileType: job.ProfileType }) && (
          <Line
            caption={texts.LIMIT}
            value={profileDetail?.Limit?.Name ?? fallback.Limit?.Name}
            testID="TestLimit"
          />
        )}
        {showLabelLimit && hasLimit && isCopperJob(job) && (
          <Line
            caption={texts.LIMIT}
            value={copperLimit(job, hasOnlyUsedLimits)}
            testID="TestCopperLimit"
          />
        )}
        {hasCable && isCopperJob(job) && (
          <Line caption={texts.CABLE} value={describeCable(job.Cable)} testID="TestCable" />
        )}
      </dl>
      <AutomatedAutotestInProgressIndication />
    </header>
  )
}
