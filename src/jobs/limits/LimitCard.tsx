import { useLiveValue } from '../../core/liveValue'
import { lengthOf, withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getMaximumLength } from '../../measurement/jobLimits'
import { isMarkedAsEdited } from '../../measurement/limitNames'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import styles from './LimitCard.module.css'
import { LimitRows } from './LimitRows'
import { getLimitDisplayName, isPerKilometre, type LimitEdit } from './limitEdit'

/** Which limit it is, as it would be called if it were saved now, and the way to another one. */
function LimitName({ job, draft }: LimitEdit) {
  const navigation = useNavigation()
  const name = useLiveValue(draft.state, ({ values }) => getLimitDisplayName(job, values))
  return (
    <button
      type="button"
      className={styles.limit}
      onClick={() => navigation.navigate('FiberLimit')}
      data-testid="LimitRow"
    >
      <span>{strings.Limits.LIMIT}</span>
      <span className={classNames(styles.name, isMarkedAsEdited(name) && styles.edited)}>
        {name}
      </span>
      <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
    </button>
  )
}

/** An application judges the length of a link, too, by the grade of its fiber. Nobody can change it. */
function MaximumLength({ job }: Pick<LimitEdit, 'job'>) {
  const length = getMaximumLength(job)
  if (length === undefined) return null
  return (
    <p className={styles.length}>
      <span>{`${strings.FiberLimit.LENGTH} (${job.Limit.Type})`}</span>
      <strong>{withUnit(lengthOf(length, 0))}</strong>
    </p>
  )
}

/** A limit with its name and all its values. */
export const LimitCard = ({ title, edit }: { title: string; edit: LimitEdit }) => (
  <Section title={title}>
    <LimitName {...edit} />
    <MaximumLength {...edit} />
    <LimitRows
      heading={isPerKilometre(edit.job) ? strings.Limits.LOSSKM : strings.Limits.LOSS}
      edit={edit}
    />
  </Section>
)
