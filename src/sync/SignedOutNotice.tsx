import { LogoutType } from '../core/constants'
import { useLiveValue } from '../core/liveValue'
import { strings } from '../i18n/strings'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { signedOut } from './syncTicks'

/** Tells a user on any screen that he no longer belongs to the organisation. */
export function SignedOutNotice() {
  const reason = useLiveValue(signedOut)
  if (!reason) return null
  const { ALERT, NOTLOGGEDIN, TOKENEXPIRYLOGOUT } = strings.ModalComponent
  // Nothing passes `TOKENEXPIRE`: `DriveNotice` tells of a key that has ended.
  return (
    <PopupModalComponent
      labelName={ALERT}
      descriptionName={reason === LogoutType.TOKENEXPIRE ? TOKENEXPIRYLOGOUT : NOTLOGGEDIN}
      onpressOK={() => signedOut.set(undefined)}
    />
  )
}
