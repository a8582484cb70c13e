import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { EditScreen } from '../../ui/frames/EditScreen'
import { Notice } from '../../ui/Notice'
import { useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { returnToJob } from '../leadOn'
import { useJobCopy } from '../useJobCopy'
import { LimitName, LimitRows } from './LimitRows'
import {
  getLimitDisplayName,
  getLimitGroups,
  isLossBudget,
  isPerKilometre,
  type LimitEdit,
  openLimit,
} from './limitEdit'

declare module '../../ui/navigation' {
  interface Routes {
    Limits: undefined
  }
}

/** As it would be called if it were saved now. */
function EditedName({ job, draft }: LimitEdit) {
  const name = useLiveValue(draft.state, ({ values }) => getLimitDisplayName(job, values))
  return <LimitName name={name} />
}

/** The values against which the current job grades its fibers. Leaving the screen saves them. */
export default function LimitsScreen() {
  const navigation = useNavigation()
  const { job, draft } = useJobCopy(openLimit)
  const groups = getLimitGroups(job)
  const texts = strings.Limits
  return (
    <EditScreen
      title={strings.FiberLimit.LIMIT}
      draft={draft}
      back={{
        log: 'Moved from limit screen to profile details screen',
        open: () => returnToJob(navigation),
      }}
      home={{ log: 'Moved from limit screen to home screen' }}
      failureText={texts.SAVEFAILED_MSG}
    >
      {groups.length === 0 ? (
        <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
      ) : (
        <Section title={isLossBudget(job) ? texts.LOSS_BUDGET_LIMIT : texts.CERTIFICATIONLIMIT}>
          <EditedName job={job} draft={draft} />
          <LimitRows
            heading={isPerKilometre(job) ? texts.LOSSKM : texts.LOSS}
            draft={draft}
            groups={groups}
          />
        </Section>
      )}
    </EditScreen>
  )
}
