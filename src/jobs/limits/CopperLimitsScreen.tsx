import { useRef } from 'react'
import { ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { CustomDropdown } from '../../ui/CustomDropdown'
import { DecimalRow } from '../../ui/frames/DecimalRow'
import type { Draft } from '../../ui/frames/draft'
import { Section } from '../../ui/Section'
import { Switch } from '../../ui/Switch'
import type { FieldElement } from '../../ui/TextField'
import { useJobCopy } from '../useJobCopy'
import styles from './CopperLimitsScreen.module.css'
import { type CopperField, type CopperValues, copperFields, openCopperLimits } from './copperLimits'
import { LimitEditor } from './LimitEditor'

declare module '../../ui/navigation' {
  interface Routes {
    CopperLimits: undefined
  }
}

interface RowProps {
  draft: Draft<CopperValues>
  field: CopperField
}

/** A limit that can be switched off. */
function LimitRow({ draft, field }: RowProps) {
  const input = useRef<FieldElement>(null)
  const { switch: name, unit, texts } = copperFields[field]
  const isOn = useLiveValue(draft.state, ({ values }) => values[name])
  const title = `${strings.FiberLimit[texts.title]} (${unit()})`
  const turn = (value: boolean) => {
    draft.change({ [name]: value, [field]: draft.state.read().values[field] })
    // Only once it is drawn again can it be typed into.
    if (value) requestAnimationFrame(() => input.current?.focus())
  }
  return (
    <Section>
      <DecimalRow
        isWide
        draft={draft}
        field={field}
        label={
          <>
            <strong className={styles.title}>{title}</strong>
            <small className={styles.hint}>{strings.FiberLimit.ENTER_POSITIVE_VALUE}</small>
          </>
        }
        control={<Switch value={isOn} onValueChange={turn} label={title} testID={name} />}
        isEditable={isOn}
        placeholder={strings.FiberLimit[texts.placeholder]}
        maxLength={8}
        ref={input}
      />
    </Section>
  )
}

const classes = Array.from({ length: 12 }, (_, i) => ({ label: `Item ${i + 1}`, value: i + 1 }))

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
