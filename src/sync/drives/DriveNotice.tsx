import { CurrentUser } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { Name } from '../../core/names'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { driveTrouble, endDriveTrouble } from './driveTrouble'

/** Says why nothing gets into the organisation's drive, and what to do about it. */
export function DriveNotice() {
  const trouble = useLiveValue(driveTrouble)
  if (!trouble) return null
  const { NOROOM, WRONGCLOCK } = strings.SyncComponent
  return (
    <PopupModalComponent
      labelName={strings.ModalComponent.ALERT}
      descriptionName={
        trouble === 'clock' ? WRONGCLOCK : formatString(NOROOM, Name.ProjectFolderName)
      }
      onpressOK={() => endDriveTrouble(CurrentUser)}
    />
  )
}
