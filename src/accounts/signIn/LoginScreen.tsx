import { type ReactNode, useState } from 'react'
import { isCloudMember } from '../../core/cloudUser'
import { CloudStorageType } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { useCurrent } from '../../core/readers'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { NameDialog } from '../../ui/frames/NameDialog'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { TabbedView } from '../../ui/TabStrip'
import { isEmailAddress } from '../emailAddress'
import styles from './LoginScreen.module.css'
import { signInMember } from './memberSignIn'
import { type Drive, hasCloud } from './ownerSignIn'
import { useOwnerSignIn } from './useOwnerSignIn'

declare module '../../ui/navigation' {
  interface Routes {
    LoginScreen: undefined
  }
}

const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType

const drives = [
  {
    value: GOOGLE_DRIVE,
    label: 'Google Drive',
    icon: IMAGE_CONSTANT.GoogleDriveIcon,
    testID: 'GoogleDriveTab',
  },
  {
    value: ONE_DRIVE,
    label: 'OneDrive',
    icon: IMAGE_CONSTANT.OneDriveIcon,
    testID: 'OneDriveTab',
  },
] as const

/** Of an owner who only opens his drive once more. */
const driveOfUser = (): Drive | undefined =>
  drives
    .map(({ value }) => value)
    .find(kind => isCloudMember() && kind === CurrentUser.cloudStorageType)

interface WayProps {
  text: string
  /** Beside the text. */
  help?: ReactNode
  label: string
  icon: ImageSource
  onPress: () => void
  testID: string
}

const Way = ({ text, help, ...button }: WayProps) => (
  <section className={styles.way}>
    <div>
      <p>{text}</p>
      {help}
    </div>
    <ActionButton {...button} />
  </section>
)

type Dialog = 'access' | 'noCloud' | 'limited' | 'help' | 'email'

/** The organisation's owner opens its drive; everybody else only tells his address. */
export default function LoginScreen() {
  const texts = strings.LoginScreen
  const { navigate } = useNavigation()
  const known = useCurrent(driveOfUser)
  const [drive, setDrive] = useState<Drive>(known ?? GOOGLE_DRIVE)
  const [dialog, setDialog] = useState<Dialog>()
  const isGoogle = drive === GOOGLE_DRIVE

  const enter = (greeting: string, email = '') => {
    ToastService.show(greeting + email, 'success', ToastTime.LONG)
    navigate('UserScreen')
  }
  const { signIn, notice } = useOwnerSignIn(drive, ({ sharedfodlerurl, Email }) => {
    if (sharedfodlerurl) enter(strings.Toast.LOGINSUCCESSPART1, Email)
    else setDialog('limited')
  })
  const popups: Record<
    Exclude<Dialog, 'email'>,
    [title: string, text: string, then?: () => void]
  > = {
    access: [
      texts.DESCRIPTIVETEXT1,
      isGoogle ? texts.DESCRIPTIVETEXT2 : texts.DESCRIPTIVETEXTONEDRIVE,
      () => void signIn(),
    ],
    noCloud: [strings.Alert.ALERTTITLE, texts.NOCLOUD],
    limited: [texts.DESCRIPTIVETEXT1, texts.LIMITEDACCESSMSG, () => navigate('NewHomeScreen')],
    help: [texts.HELP, texts.HELPMSG],
  }
  const [title, text, then] = (dialog && dialog !== 'email' && popups[dialog]) || []

  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.CLOUDACCOUNTLOGIN} />
      <main className={styles.cards} data-testid="LoginScreen">
        <div className={styles.intro}>
          <Picture source={IMAGE_CONSTANT.Cloud_Computing} size={32} />
          <p>{texts.CLOUDLOGINDESCRIPTION1}</p>
        </div>
        <TabbedView
          tabs={drives.filter(({ value }) => !known || value === known)}
          selected={drive}
          onSelect={setDrive}
        >
          <p className={styles.storage}>
            {isGoogle ? texts.DRIVEDESCRIPTION1 : texts.ONEDRIVEDESCRIPTION1}
          </p>
          <Way
            text={isGoogle ? texts.SUPERUSERDESCRIPTION : texts.ONEDRIVESUPERUSERDESCRIPTION}
            help={
              <button
                type="button"
                aria-label={texts.HELP}
                onClick={() => setDialog('help')}
                data-testid="loginHelp"
              >
                <Picture source={IMAGE_CONSTANT.HelpIcon} size={24} />
              </button>
            }
            label={texts.LOGINASSUPERUSER}
            icon={IMAGE_CONSTANT.SuperUserIcon}
            onPress={() => setDialog(hasCloud(drive) ? 'access' : 'noCloud')}
            testID="ownerLogin"
          />
          {!known && (
            <Way
              text={texts.NONSUPERUSERDESCRIPTION}
              label={texts.LOGINASTECHNICIAN}
              icon={IMAGE_CONSTANT.TechnicianIcon}
              onPress={() => setDialog('email')}
              testID="UserLogin"
            />
          )}
        </TabbedView>
      </main>
      <HomeBottomTabInner />
      {text && (
        <PopupModalComponent
          labelName={title}
          descriptionName={text}
          onpressOK={() => {
            setDialog(undefined)
            then?.()
          }}
        />
      )}
      {dialog === 'email' && (
        <NameDialog
          labelName={texts.ENTEREMAILID}
          placeholder={texts.TYPEHERE}
          keyboardType="email-address"
          name=""
          carryOut={async address => {
            if (!isEmailAddress(address)) return texts.ENTERVALIDEMAILID
            await signInMember(drive, address)
            enter(strings.Toast.USERLOGINWITHEMAIL, address.toLowerCase())
            return undefined
          }}
          onClose={() => setDialog(undefined)}
        />
      )}
      {notice}
    </CustomScreen>
  )
}
