/*
 * Asks for the name of a job that is to be added, copied or renamed, and passes it on to the job
 * actions. The shared dialogs do the asking; what they get from here is the work and the texts for
 * a name that cannot be used. When adding or renaming, the work returns a text if something is
 * wrong and undefined otherwise.
 */
import { isMPOFeatureEnabled, LogCategory, ProfileType } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { store } from '../../core/store'
import { strings } from '../../i18n/strings'
import { CopyDialog, RenameDialog } from '../../projects/GivenNameDialogs'
import type { NameFault } from '../../storage/fileNames'
import { NameDialog } from '../../ui/frames/NameDialog'
import { addJob, copyJob, findNameFault, renameJob } from './jobActions'
import type { JobDialogProps } from './jobList'

/**
 * Built on each call, so the texts are those of that moment. The Record type demands a text for
 * each kind of fault.
 */
const faultTexts = (): Record<NameFault, string> => ({
  taken: strings.ProjectList_screen.UNIQUENAMEPROFILE,
  invalid: strings.ProjectList_screen.VALIDATION,
})

/**
 * No fault gives no text, so callers can pass on the result of a check as it is.
 */
function describe(fault: NameFault | undefined, name: string): string | undefined {
  if (!fault) return undefined
  logInfo(`A job cannot be called so: ${fault}`, LogCategory.ACTION, name)
  return faultTexts()[fault]
}

export function AddJobDialog({
  projectName,
  onClose,
  onCancel,
  onDoneLate,
  onOpen,
}: JobDialogProps) {
  const add = async (ProfileName: string, closed: AbortSignal) => {
    const job = { ProjectName: projectName, ProfileName }
    // Read from the store when the name is confirmed, so the kind of job is the one chosen by
    // then.
    const { radioValue } = store.getState().profileInfo
    // Chosen when there were such jobs; the card is gone.
    if (radioValue === ProfileType.MPOF && !isMPOFeatureEnabled) {
      logInfo('Create MPO profile blocked because MPO feature is disabled.')
      return undefined
    }
    // A name that cannot be used comes back as a value and gets its own text. Anything thrown is
    // logged and answered with the general message.
    try {
      const fault = await addJob(job, radioValue)
      if (fault) return describe(fault, ProfileName)
    } catch (error) {
      logError(`Your ${radioValue} profile is not created`, LogCategory.DATABASE, error)
      return strings.Alert.SOMETHINGWENTWRONGPROFILEISNOTCREATED
    }
    // The dialog may have been closed while the job was being created. The job stays, but the user
    // is not taken to it.
    if (!closed.aborted) onOpen(job)
    return undefined
  }
  const texts = strings.ProjectList_screen
  return (
    <NameDialog
      onClose={onClose}
      onCancel={onCancel}
      onDoneLate={onDoneLate}
      title={strings.ProfileListScreen.ADDPROFILE}
      labelName={texts.ModaleLableName}
      name=""
      carryOut={add}
      jobType={texts.JOBTYPE}
      showRadion
    />
  )
}

export function CopyJobDialog({ jobs, onClose, onDoneLate }: JobDialogProps) {
  // Works on the first job alone, so the list must not be empty.
  const source = jobs[0]!
  return (
    <CopyDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      labelName={strings.ModalComponent.ENTERPROFILENAME}
      name={source.ProfileName}
      findFault={ProfileName => findNameFault({ ...source, ProfileName })}
      faultTexts={faultTexts()}
      copy={(name, hasResults, watch) => copyJob(source, name, hasResults, watch)}
    />
  )
}

export function RenameJobDialog({ jobs, onClose, onDoneLate }: JobDialogProps) {
  const job = jobs[0]!
  const rename = async (ProfileName: string) => {
    const fault = await findNameFault({ ...job, ProfileName })
    // The name is checked first, and a fault leaves the job untouched. An error from the renaming
    // itself is not caught here but goes on to the dialog.
    if (!fault) await renameJob(job, ProfileName)
    return describe(fault, ProfileName)
  }
  return (
    <RenameDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      labelName={strings.ModalComponent.ENTERPROFILENAME}
      name={job.ProfileName}
      carryOut={rename}
    />
  )
}
