import { useEffect, useState } from 'react'
import { isCloudMember } from '../../core/cloudUser'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { Name } from '../../core/names'
import { useCurrent } from '../../core/readers'
import type { CloudUserEntry } from '../../core/records'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { followFolder } from '../../storage/fileManager'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Remark } from '../../ui/Remark'
import { KeyDialog } from '../keys/KeyDialog'
import { findKeyObstacle, shareKey } from '../keys/shareKey'
import { MemberText, nameOfMember, RoleBadge } from '../MemberText'
import { hasProjectsToGive } from '../rights/rightsLists'
import { TickList, TickRow } from '../TickList'
import styles from './ManageCloudUsersScreen.module.css'
import { MemberDialog } from './MemberDialog'
import { deleteMembers, type MemberEntry } from './memberChanges'
import {
  areMembersSelected,
  canChange,
  createMemberList,
  isLocked,
  toggleMembers,
} from './memberList'

declare module '../../ui/navigation' {
  interface Routes {
    ManageCloudUsersScreen: undefined
  }
}

type Dialog = 'add' | 'rename' | 'key'

/** Who works for the organisation, and the keys with which they get into its folder. */
export default function ManageCloudUsersScreen() {
  const texts = strings.ManageCloudUsersScreen
  const { navigate } = useNavigation()
  const [removed, setRemoved] = useState<readonly CloudUserEntry[]>()
  const [list] = useState(() => createMemberList(setRemoved))
  const { selected } = useLiveValue(list.state)
  const [dialog, setDialog] = useState<Dialog>()
  const [newcomer, setNewcomer] = useState<MemberEntry>()
  const isGoogle = useCurrent(() => CurrentUser.cloudStorageType === CloudStorageType.GOOGLE_DRIVE)
  const obstacle = useCurrent(findKeyObstacle)
  // An owner who has opened only a part of his drive has none.
  const hasList = useCurrent(() => isCloudMember() || CurrentUser.role !== Role.SUPER_USER)
  useEffect(() => {
    const load = () => void list.load()
    load()
    // Colleagues change it, too, and an answer may come after the user has given up.
    return followFolder(Name.UsersFileName, load)
  }, [list])

  const selection = list.selection()
  const one = selection.length === 1 ? selection[0] : undefined
  const areChangeable = selection.length > 0 && selection.every(canChange)
  const open = (next: Dialog, log: string) => {
    logInfo(`ManageCloudUsersScreen - ${log}`)
    setDialog(next)
  }
  const close = () => setDialog(undefined)
  const finish = () => {
    close()
    list.leave()
  }
  const remove = async (members: readonly CloudUserEntry[]) => {
    try {
      await deleteMembers(members.map(({ email }) => email))
      setRemoved(undefined)
      finish()
    } catch {
      // The log has the reason.
      ToastService.show(strings.Toast.ERRORINRENAMEUSER, 'error', ToastTime.LONG)
    }
  }
  /** Managers see all projects; others none, until somebody chooses them. */
  const welcome = async (member: MemberEntry) => {
    if (member.role === Role.MANAGER) return
    // He can be given some later, too.
    if (await hasProjectsToGive().catch(() => false)) setNewcomer(member)
  }
  const share = async (member: CloudUserEntry, end: number, code: string) => {
    await shareKey(member, end, code).catch(() =>
      ToastService.show(strings.Toast.FILESHAREERROR, 'error', ToastTime.LONG),
    )
    close()
  }
  const { ALERTTITLE, DELETEMESSAGECON, USERCOUNT, RENAME, DELETE } =
    strings.UserAndProjectManagementScreen
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.COMPANYCLOUDDRIVE} />
      <TickList
        list={list}
        head={
          <>
            <p className={styles.drive}>
              <Picture
                source={isGoogle ? IMAGE_CONSTANT.GoogleDriveIcon : IMAGE_CONSTANT.OneDriveIcon}
                size={20}
              />
              {isGoogle ? texts.GOOGLEDRIVE : texts.ONEDRIVE}
            </p>
            <div className={styles.users}>
              <h2>{texts.USERS}</h2>
              <button
                type="button"
                disabled={!hasList}
                onClick={() => open('add', 'NewUser dialog opened')}
                data-testid="AddUser"
              >
                <Picture source={IMAGE_CONSTANT.NewUser} size={20} tint="currentcolor" />
                {strings.ProjectManagementScreen.ADDUSER}
              </button>
            </div>
          </>
        }
        buttons={
          <>
            <ActionButton
              tag="negative"
              label={RENAME}
              icon={IMAGE_CONSTANT.RenameEnable}
              disabled={!one || !areChangeable}
              onPress={() => open('rename', `RenameUser dialog opened | User: ${one?.email}`)}
              testID="RenameUser"
            />
            <ActionButton
              tag="negative"
              label={DELETE}
              icon={IMAGE_CONSTANT.Delete}
              disabled={!areChangeable}
              onPress={() => {
                logInfo(
                  `ManageCloudUsersScreen - DeleteUser dialog opened | Count: ${selection.length}`,
                )
                list.run()
              }}
              testID="DeleteUser"
            />
            {obstacle ? (
              <Remark>{obstacle}</Remark>
            ) : (
              <ActionButton
                label={texts.SHAREACCESSKEY}
                icon={IMAGE_CONSTANT.ShareIcon}
                disabled={!one}
                onPress={() => setDialog('key')}
                testID="ShareAccessKey"
              />
            )}
          </>
        }
        allLabel={texts.SELECTALL}
        areAllTicked={areMembersSelected(list)}
        onTickAll={() => toggleMembers(list)}
        none={{ icon: IMAGE_CONSTANT.NewUser }}
        testID="MembersOfOrganisation"
      >
        {member => {
          const toggle = isLocked(member) ? undefined : () => list.toggle(member)
          return (
            <TickRow
              label={nameOfMember(member.name)}
              isLocked={isLocked(member)}
              isTicked={selected.includes(member.email)}
              onTick={toggle}
              onPress={toggle}
              testID="userItem"
            >
              <MemberText member={{ name: member.name, email: member.email }} />
              <RoleBadge role={member.role} />
            </TickRow>
          )
        }}
      </TickList>
      <HomeBottomTabInner />
      {dialog === 'add' && (
        <MemberDialog onAdded={member => void welcome(member)} onDone={finish} onCancel={close} />
      )}
      {dialog === 'rename' && one && <MemberDialog member={one} onDone={finish} onCancel={close} />}
      {dialog === 'key' && one && (
        <KeyDialog
          needsCode={one.role === Role.SUPER_USER}
          onShare={(end, code) => share(one, end, code)}
          onCancel={close}
        />
      )}
      {newcomer && (
        <PopupModalComponent
          labelName={strings.UserManagementScreen.ADD}
          descriptionName={formatString(texts.SEESNOPROJECT, newcomer.name)}
          isVFLPopup
          onpressOK={() => {
            setNewcomer(undefined)
            const { name, email } = newcomer
            navigate('UserManagementScreen', { name, email, from: 'ManageCloudUsersScreen' })
          }}
          onpressCancel={() => setNewcomer(undefined)}
        />
      )}
      {removed && (
        <PopupModalComponent
          labelName={ALERTTITLE}
          descriptionName={DELETEMESSAGECON + removed.length + USERCOUNT}
          onpressOK={() => remove(removed)}
          onpressCancel={() => {
            setRemoved(undefined)
            list.resume()
          }}
        />
      )}
    </CustomScreen>
  )
}
