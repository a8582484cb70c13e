/*
 * Shows the limit of the current job for editing, or a notice when getLimitGroups finds no fields
 * for that job, as with a copper one. useJobCopy opens the draft through openLimit; EditScreen
 * saves it, and LimitCard draws its rows from the same edit.
 */
import { strings } from '../../i18n/strings'
import { EditScreen } from '../../ui/frames/EditScreen'
import { Notice } from '../../ui/Notice'
import { useNavigation, useRoute } from '../../ui/navigation'
import { Remark } from '../../ui/Remark'
import { returnToJob } from '../returnToJob'
import { useJobCopy } from '../useJobCopy'
import { LimitCard } from './LimitCard'
import { getLimitGroups, isLossBudget, openLimit } from './limitEdit'

declare module '../../ui/navigation' {
  interface Routes {
    /** The limit is new, and has changed how many connectors and splices the job counts. */
    Limits: { areCountsReset?: boolean } | undefined
  }
}

/** The values against which the current job grades its fibers. Leaving the screen saves them. */
export default function LimitsScreen() {
  const navigation = useNavigation()
  // Set by CertificationSelect after a limit was chosen; opened in another way, the screen may
  // have no params at all.
  const areCountsReset = useRoute<'Limits'>().params?.areCountsReset
  const edit = useJobCopy(openLimit)
  const texts = strings.Limits
  return (
    <EditScreen
      title={strings.FiberLimit.LIMIT}
      draft={edit.draft}
      back={{
        log: 'Moved from limit screen to profile details screen',
        // A chosen limit pushes this screen on top of the lists it was chosen from, so a single
        // step back could end in one of them.
        open: () => returnToJob(navigation),
      }}
      home={{ log: 'Moved from limit screen to home screen' }}
      failureText={texts.SAVEFAILED_MSG}
    >
      {getLimitGroups(edit.job).length === 0 ? (
        <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
      ) : (
        <>
          {areCountsReset && <Remark testID="CountsReset">{texts.COUNTSRESET}</Remark>}
          <LimitCard
            title={isLossBudget(edit.job) ? texts.LOSS_BUDGET_LIMIT : texts.CERTIFICATIONLIMIT}
            edit={edit}
          />
        </>
      )}
    </EditScreen>
  )
}
