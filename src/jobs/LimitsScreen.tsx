import { CurrentDeviceInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { getJobWavelengths } from '../core/kinds'
import { useLiveValue } from '../core/liveValue'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString, getEditedLimitDisplayName } from '../i18n/texts'
import { classNames } from '../ui/classNames'
import { DecimalRow } from '../ui/frames/DecimalRow'
import { EditScreen } from '../ui/frames/EditScreen'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import { Section } from '../ui/Section'
import styles from './LimitsScreen.module.css'
import { findLimitKinds, returnToJob } from './leadOn'
import {
  getLimitDisplayName,
  getLimitGroups,
  isCount,
  isLossBudget,
  isPerKilometre,
  isWavelengthLossField,
  type LimitEdit,
  type LimitField,
  openLimit,
} from './limitEdit'
import { useJobCopy } from './useJobCopy'

declare module '../ui/navigation' {
  interface Routes {
    Limits: undefined
  }
}

/** The name of the limit as it would be saved now, and the way to another one. */
function LimitRow({ job, draft }: LimitEdit) {
  const navigation = useNavigation()
  const name = useLiveValue(draft.state, ({ values }) => getLimitDisplayName(job, values))
  const open = findLimitKinds(navigation)
  const Row = open ? 'button' : 'div'
  return (
    <Row className={styles.limit} onClick={open} data-testid="LimitRow">
      <span>{strings.Limits.LIMIT}</span>
      <span className={classNames(styles.name, name.startsWith('#') && styles.edited)}>{name}</span>
      {open && <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />}
    </Row>
  )
}

function getLabels(): Record<LimitField, string> {
  const [short, long] = getJobWavelengths(CurrentProfile, CurrentDeviceInfo)
  const texts = strings.Limits
  return {
    ShortLoss: formatString(texts.EIGHTFIFTYNM, short),
    LongLoss: formatString(texts.THIRTEENHUNDREDNM, long),
    NoOfEndConnector: texts.NOOFENDCONECTORS,
    EndAdapterLoss: texts.ENDCONNECTORLOSS,
    NoOfAdaptor: texts.NOOFCONNECTORS,
    AdapterLoss: texts.CONNECTORLOSS,
    NoOfSplice: texts.NOOFSPLICES,
    SpliceLoss: texts.SPLICELOSS,
  }
}

/** The values against which the current job grades its fibers. Leaving the screen saves them. */
export default function LimitsScreen() {
  const navigation = useNavigation()
  const { job, draft } = useJobCopy(openLimit)
  const labels = useCurrent(getLabels)
  const texts = strings.Limits
  const groups = getLimitGroups(job)

  const navigateToProfileDetails = () => {
    const { Limit, ProfileLimit } = CurrentProfile
    returnToJob(navigation, {
      limitDisplayName: getEditedLimitDisplayName(Limit, ProfileLimit),
      limitUpdatedAt: Date.now(),
    })
  }
  return (
    <EditScreen
      title={strings.FiberLimit.LIMIT}
      draft={draft}
      back={{
        log: 'Moved from limit screen to profile details screen',
        open: navigateToProfileDetails,
      }}
      home={{ log: 'Moved from limit screen to home screen' }}
      failureText={texts.SAVEFAILED_MSG}
    >
      {groups.length === 0 ? (
        <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
      ) : (
        <Section title={isLossBudget(job) ? texts.LOSS_BUDGET_LIMIT : texts.CERTIFICATIONLIMIT}>
          <LimitRow job={job} draft={draft} />
          <h3 className={styles.heading}>{isPerKilometre(job) ? texts.LOSSKM : texts.LOSS}</h3>
          {groups.map(fields => (
            <div key={fields[0]} className={styles.group}>
              {fields.map(field => (
                <DecimalRow
                  key={field}
                  draft={draft}
                  field={field}
                  label={labels[field]}
                  decimals={isCount(field) ? 0 : 'preserve'}
                  missing={isWavelengthLossField(field) ? '-' : undefined}
                  maxLength={4}
                />
              ))}
            </div>
          ))}
        </Section>
      )}
    </EditScreen>
  )
}
