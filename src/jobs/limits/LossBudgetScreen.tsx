/*
 * Edits a loss budget for the current job. openLossBudget makes the draft from the job and the
 * waiting cable, if the route brought one, and LimitEditor saves it by its button. Above the
 * fields stands the limit that the job has at present, since the draft is a different one until it
 * is saved.
 */
import { useCallback } from 'react'
import { strings } from '../../i18n/strings'
import { CurrentChoice } from '../../ui/frames/CurrentChoice'
import { useRoute } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { useJobCopy } from '../useJobCopy'
import { useJobsOwn } from '../useJobsOwn'
import type { CableInWaiting } from './certifications'
import { LimitEditor } from './LimitEditor'
import { LimitRows } from './LimitRows'
import { getLimitGroups, type LimitedJob } from './limitEdit'
import { openLossBudget } from './lossBudget'
import { useCurrentLimit } from './useCurrentLimit'

declare module '../../ui/navigation' {
  interface Routes {
    LossBudget: CableInWaiting | undefined
  }
}

/** One allowed loss for each wavelength, whatever the link is made of. */
export default function LossBudgetScreen() {
  const cable = useJobsOwn(useRoute<'LossBudget'>().params?.pendingCable)
  // Memoised on the cable, so useJobCopy gets the same function on each render until the cable is
  // another one.
  const edit = useJobCopy(useCallback((job: LimitedJob) => openLossBudget(job, cable), [cable]))
  const present = useCurrentLimit()
  const texts = strings.LossBudget
  return (
    <LimitEditor
      title={texts.LOSSBUDGET}
      draft={edit.draft}
      isPossible={getLimitGroups(edit.job).length > 0}
      isNew={edit.isNew}
      saveText={texts.SAVE}
      log={{
        back: 'Moved from LossBudget screen to limit screen',
        home: 'Moved from LossBudget screen to home screen',
      }}
    >
      <CurrentChoice {...present} />
      <Section>
        <LimitRows edit={edit} unit={texts.UNIT} />
      </Section>
    </LimitEditor>
  )
}
