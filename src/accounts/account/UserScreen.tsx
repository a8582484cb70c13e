/*
 * Shows the signed-in user's address and role, and offers what he can do with his account: load a
 * key, rename the organisation, sign out or sign in. What is offered follows from `CurrentUser`
 * and `isCloudMember`, read through `useCurrent`. One `dialog` state opens the rename and sign-out
 * dialogs, while `useKeyLoad` brings a notice of its own. Signing out leads home; closing a dialog
 * leaves the user here.
 */
import { useCallback, useState } from 'react'
import { isCloudMember, isManager } from '../../core/cloudUser'
import { CurrentUser } from '../../core/current'
import { Name } from '../../core/names'
import { useCurrent } from '../../core/readers'
import { store, useAppSelector } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { ProjectRepo } from '../../repositories/projectRepo'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { NameDialog } from '../../ui/frames/NameDialog'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useFocusEffect, useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { useKeyLoad } from '../keys/useKeyLoad'
import { OrganisationHeader, useOrganisationName } from '../OrganisationRow'
import { SignOutQuestion } from '../SignOutQuestion'
import { renameOrganization } from './renameOrganization'
import styles from './UserScreen.module.css'
import { useRoleLabel } from './useRole'

/**
 * Merges this screen into the `Routes` interface of the navigation module, which is how its name
 * gets known there without that module importing the screen.
 */
declare module '../../ui/navigation' {
  interface Routes {
    UserScreen: undefined
  }
}

/**
 * `rename` answers with the text of what went wrong, or with undefined once the new name is kept.
 * It doesn't reject when the renaming fails, as `renameOrganization` logs the error and throws it
 * on to the catch here.
 */
function RenameDialog({ name: present, onClose }: { name: string; onClose: () => void }) {
  const texts = strings.UserScreen
  const rename = async (name: string) => {
    // An empty name is turned down before anything is sent or written.
    if (!name) return texts.RENAMEORGANIZATION_PLACEHOLDER
    try {
      await renameOrganization(name)
    } catch {
      // The log has the reason.
      return texts.RENAMEORGANIZATIONERROR
    }
    ToastService.show(texts.ORGANIZATIONNAMERENAMED, 'success', ToastTime.LONG)
    return undefined
  }
  return (
    <NameDialog
      labelName={texts.RENAMEORGANIZATION}
      placeholder={texts.RENAMEORGANIZATION_PLACEHOLDER}
      name={present}
      carryOut={rename}
      onClose={onClose}
    />
  )
}

/** Whether managers see projects here that their organisation doesn't: those of the time before. */
function useLocalOnlyProjects(): boolean {
  // False until the projects are read, so the extra warning may join the notice a moment after the
  // rest.
  const [areThere, setThere] = useState(false)
  useFocusEffect(
    useCallback(() => {
      // Spares everybody but managers the reading of all projects.
      if (!isManager()) return
      // Read anew each time the screen gets focus, as projects may have changed meanwhile. A
      // project marked `doNotSync` counts unless it bears the default name: with just the default
      // project the warning stays away, and one more such project called "Tower" brings it. A
      // failed reading counts as none.
      ProjectRepo.getAll().then(
        projects =>
          setThere(
            projects.some(project => project.doNotSync && project.Name !== Name.DefaultProjectName),
          ),
        () => setThere(false),
      )
    }, []),
  )
  return areThere
}

/** What a user of the organisation's folder has to know. */
function FolderNotice() {
  const texts = strings.UserScreen
  const hasLocalProjects = useLocalOnlyProjects()
  return (
    <Section
      title={
        <>
          <Picture source={IMAGE_CONSTANT.Warning} size={20} />
          {texts.IMPORTANTNOTICE}
        </>
      }
    >
      <ul className={styles.notice}>
        <li>{texts.OWNER_INFO}</li>
        <li>{texts.DO_NOT_MODIFY_FILES}</li>
        <li>{texts.DATA_LOSS_INFO}</li>
        {hasLocalProjects && <li className={styles.warning}>{texts.LOCAL_ONLY_PROJECTS_INFO}</li>}
      </ul>
    </Section>
  )
}

/** Tells a member what he still needs, once after he has signed in. */
function KeyNotice() {
  // The flag lives in the store, not in this component, so the notice outlasts a change of screen
  // until it is answered.
  const isNew = useAppSelector(state => state.userInfo.isUserLogin)
  const isOwner = useCurrent(() => CurrentUser.isSuperUser)
  const texts = strings.UserScreen
  return isNew && !isOwner ? (
    <PopupModalComponent
      labelName={texts.DESCRIPTIVETEXT1}
      descriptionName={texts.DESCRIPTIVETEXT2}
      onpressOK={() => {
        // Lowering the flag is what closes the notice, and keeps it from coming back when the
        // screen is opened again.
        store.dispatch({ type: 'SET_USER_LOGIN', payload: false })
      }}
    />
  ) : null
}

/** The signed-in user's account, and his way into the organisation's folder. */
export default function UserScreen() {
  const texts = strings.UserScreen
  const navigation = useNavigation()
  const goHome = () => navigation.navigate('NewHomeScreen')
  const organisation = useOrganisationName()
  // With nobody signed in, `Email` is empty: the account card, the key button and the logout
  // vanish, and the login takes their place.
  const { Email = '', isSuperUser } = useCurrent(() => CurrentUser)
  // Decides between two things that exclude each other: a member with the folder gets the notice
  // on how to treat it, one without it gets the button that loads a key. An owner isn't offered
  // that button in either case.
  const hasFolder = useCurrent(isCloudMember)
  const role = useRoleLabel()
  // While `notice` has something to show it takes the place of `KeyNotice`, so the two don't lie
  // on top of each other.
  const { load, notice } = useKeyLoad()
  // One value for both dialogs, so they can't be open together; undefined means neither.
  const [dialog, setDialog] = useState<'rename' | 'signOut'>()
  const close = () => setDialog(undefined)

  return (
    <CustomScreen isSafe>
      <OrganisationHeader>
        {isSuperUser && organisation && (
          <button
            type="button"
            className={styles.rename}
            onClick={() => setDialog('rename')}
            data-testid="renameOrganization"
          >
            <Picture source={IMAGE_CONSTANT.Edit_Icon} size={16} />
            {strings.UserAndProjectManagementScreen.RENAME}
          </button>
        )}
      </OrganisationHeader>
      <main className={styles.cards} data-testid="UserScreen">
        {Email && (
          <Section title={texts.ACCOUNT_INFORMATION}>
            <div className={styles.user}>
              <span className={styles.initial} aria-hidden>
                {Email.charAt(0).toUpperCase()}
              </span>
              <span className={styles.email}>{Email}</span>
              <span className={styles.role} data-testid="RoleLabel">
                {role}
              </span>
            </div>
          </Section>
        )}
        {hasFolder && <FolderNotice />}
      </main>
      <div className={styles.actions}>
        {Email && !isSuperUser && !hasFolder && (
          <ActionButton
            label={texts.LOADORGANIZATIONKEY}
            icon={IMAGE_CONSTANT.ManagePermissionIcon}
            fitLabel
            onPress={() => void load()}
            testID="loadOrganizationKey"
          />
        )}
        {Email ? (
          <ActionButton
            tag="negative"
            label={texts.LOGOUT}
            icon={IMAGE_CONSTANT.LogoutIcon}
            onPress={() => setDialog('signOut')}
            testID="logout"
          />
        ) : (
          // The sync signs out a member who has left the organisation, on whatever screen he is.
          <ActionButton
            label={strings.TopHeaderComponent.LOGIN}
            icon={IMAGE_CONSTANT.LoginIcon}
            onPress={() => navigation.navigate('LoginScreen')}
            testID="login"
          />
        )}
      </div>
      <BackBottomComponent onclickBack={goHome} onclickHome={goHome} />
      {dialog === 'rename' && <RenameDialog name={organisation} onClose={close} />}
      {dialog === 'signOut' && <SignOutQuestion onSignedOut={goHome} onClose={close} />}
      {notice ?? <KeyNotice />}
    </CustomScreen>
  )
}
