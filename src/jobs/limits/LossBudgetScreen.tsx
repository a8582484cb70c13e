import { strings } from '../../i18n/strings'
import { CurrentChoice } from '../../ui/frames/CurrentChoice'
import { Section } from '../../ui/Section'
import { useJobCopy } from '../useJobCopy'
import { LimitEditor } from './LimitEditor'
import { LimitRows } from './LimitRows'
import { getLimitGroups } from './limitEdit'
import { openLossBudget } from './otherLimits'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    LossBudget: undefined
  }
}

/** One allowed loss for each wavelength, whatever the link is made of. */
export default function LossBudgetScreen() {
  const { job, draft } = useJobCopy(openLossBudget)
  const present = useCurrentLimit()
  const groups = getLimitGroups(job)
  const texts = strings.LossBudget
  return (
    <LimitEditor
      title={texts.LOSSBUDGET}
      draft={draft}
      isPossible={groups.length > 0}
      saveText={texts.SAVE}
      log={{
        back: 'Moved from LossBudget screen to limit screen',
        home: 'Moved from LossBudget screen to home screen',
      }}
    >
      <CurrentChoice {...present} />
      <Section>
        <LimitRows draft={draft} groups={groups} unit={texts.UNIT} />
      </Section>
    </LimitEditor>
  )
}
