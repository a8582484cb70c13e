import { CurrentUser } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { Name } from '../../core/names'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { driveTrouble, endDriveTrouble } from './driveTrouble'

/** Says why nothing gets into the organisation's drive, and what to do about it. */
export function DriveNotice() {
  const trouble = useLiveValue(driveTrouble)
  const { navigate } = useNavigation()
  const isOwner = useCurrent(() => CurrentUser.isSuperUser)
  if (!trouble) return null
  const { ModalComponent, SyncComponent, TopHeaderComponent } = strings
  const notSent = `${SyncComponent.NOTSENT}: **${trouble.of}**\n`
  const texts = {
    clock: SyncComponent.WRONGCLOCK,
    expiredKey: ModalComponent.TOKENEXPIRYLOGOUT,
    signIn: isOwner ? SyncComponent.LOGINAGAIN : SyncComponent.SIGNINLOST,
    noRoom: formatString(SyncComponent.NOROOM, Name.ProjectFolderName),
    noRight: `${notSent}${SyncComponent.NORIGHT}\n${SyncComponent.SAFEHERE}`,
    elsewhere: `${notSent}${SyncComponent.OTHERORGANIZATION}`,
    staysHere: formatString(SyncComponent.STAYSHERE, trouble.of),
  }
  // A member who came with a key needs another one.
  const canLogIn = trouble.kind === 'signIn' && isOwner
  const logIn = async () => {
    await endDriveTrouble()
    navigate('LoginScreen')
  }
  return (
    <PopupModalComponent
      labelName={ModalComponent.ALERT}
      descriptionName={texts[trouble.kind]}
      okButtonText={canLogIn ? TopHeaderComponent.LOGIN : undefined}
      onpressOK={canLogIn ? logIn : endDriveTrouble}
      onpressCancel={canLogIn ? () => void endDriveTrouble() : undefined}
    />
  )
}
