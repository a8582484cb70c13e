/*
 * Edits the limits of a copper job: resistance, length and, for one type of job, a class. All rows
 * work on one draft, which openCopperLimits makes from the current job and LimitEditor saves. Each
 * limit has a value and a flag that switches it on, and the rows change both through draft.change.
 */
import { ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { CustomDropdown } from '../../ui/CustomDropdown'
import type { Draft } from '../../ui/frames/draft'
import { Section } from '../../ui/Section'
import { Switch } from '../../ui/Switch'
import { useJobCopy } from '../useJobCopy'
import styles from './CopperLimitsScreen.module.css'
import { type CopperField, type CopperValues, copperFields, openCopperLimits } from './copperLimits'
import { LimitEditor } from './LimitEditor'
import { SwitchedLimit } from './SwitchedLimit'

declare module '../../ui/navigation' {
  interface Routes {
    CopperLimits: undefined
  }
}

interface RowProps {
  draft: Draft<CopperValues>
  field: CopperField
}

/**
 * The flag, the unit and the texts of a row come from copperFields, so both numeric limits share
 * this component. The unit is a function and is called while drawing.
 */
function LimitRow({ draft, field }: RowProps) {
  const { switch: flag, unit, texts } = copperFields[field]
  return (
    <Section>
      <SwitchedLimit
        draft={draft}
        field={field}
        flag={flag}
        title={`${strings.FiberLimit[texts.title]} (${unit()})`}
        hint={strings.FiberLimit.ENTER_POSITIVE_VALUE}
        placeholder={strings.FiberLimit[texts.placeholder]}
      />
    </Section>
  )
}

/**
 * The index runs from 0 to 11, which gives "Item 1" with value 1 up to "Item 12" with value 12.
 * The draft keeps the label and not the number, so a changed label would no longer match a class
 * chosen earlier.
 */
const classes = Array.from({ length: 12 }, (_, i) => ({ label: `Item ${i + 1}`, value: i + 1 }))

/**
 * Turning the switch either way empties the class in the same change. After switching on, the
 * class is '' and the dropdown is forced open; choosing "Item 3" fills it and ends that. Switched
 * off, the dropdown is disabled.
 */
function ClassRow({ draft }: Pick<RowProps, 'draft'>) {
  const { values, fault } = useLiveValue(draft.state, ({ values, faults }) => ({
    values,
    fault: faults.find(({ field }) => field === 'Class'),
  }))
  const texts = strings.FiberLimit
  return (
    <Section>
      <div className={styles.class}>
        <p className={styles.head}>
          <strong className={styles.title}>{texts.CLASS}</strong>
          <Switch
            value={values.isClassEnabled}
            onValueChange={isClassEnabled => draft.change({ isClassEnabled, Class: '' })}
            label={texts.CLASS}
            testID="isClassEnabled"
          />
        </p>
        <CustomDropdown
          data={classes}
          selectedItem={classes.find(({ label }) => label === values.Class)}
          onSelect={({ label }) => draft.change({ Class: label })}
          placeholder={texts.SELECT_CLASS}
          disable={!values.isClassEnabled}
          forceOpen={values.isClassEnabled && values.Class === ''}
          error={fault?.text}
          label={texts.CLASS}
          testID="Class"
        />
      </div>
    </Section>
  )
}

/** The resistance and the length that the pairs of a copper cable may have. */
export default function CopperLimitsScreen() {
  const draft = useJobCopy(openCopperLimits)
  // The type decides two things: whether the job is a copper one at all, and whether the row for
  // the class is drawn.
  const type = useCurrent(() => CurrentProfile.ProfileType)
  return (
    <LimitEditor
      title={strings.FiberLimit.LIMIT}
      draft={draft}
      isPossible={isCopperJob({ ProfileType: type })}
      saveText={strings.FiberLimit.SAVE}
      log={{
        back: 'Moved from limit screen to profile details screen',
        home: 'Moved from limit screen to home screen',
      }}
    >
      <LimitRow draft={draft} field="Resistance" />
      <LimitRow draft={draft} field="Length" />
      {type === ProfileType.CUPOE && <ClassRow draft={draft} />}
    </LimitEditor>
  )
}
