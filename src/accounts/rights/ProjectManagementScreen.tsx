/*
 * Shows one project with its creator and members, and lets the user change roles, remove members,
 * add others or hand the project to a new creator. Two live values feed the screen: the list with
 * its ticks, and the project with its creator, others and managers. Changes go through changeEach
 * to the functions of projectRights, and its answer ends up in the notice. Role changes and
 * removals load the list again, while a handover writes the new creator into the live value
 * itself. A removal takes two steps: the chosen rows arrive in `removed`, which opens a question,
 * and confirming it takes the roles away.
 */
import { useCallback, useState } from 'react'
import { Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import type { CloudUserEntry } from '../../core/records'
import { strings } from '../../i18n/strings'
import { isSameEmail } from '../../sync/organisation/users'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useFocusEffect, useNavigation, useRoute } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { MemberText } from '../MemberText'
import { AccountHeader } from '../OrganisationRow'
import { TickList, TickRow } from '../TickList'
import { CreatorChoice } from './CreatorChoice'
import { changeCreator, changeEach, giveRole, isRestricted, takeRole } from './projectRights'
import { RemovalQuestion, useRightsNotice } from './RightsNotice'
import { RoleChoice } from './RoleChoice'
import styles from './rights.module.css'
import { createMembersOf, isLocked, type ProjectMember } from './rightsLists'

/**
 * Declaration merging adds the route to the navigation module's Routes, which is how useRoute
 * below knows the type of `projectname`.
 */
declare module '../../ui/navigation' {
  interface Routes {
    ProjectManagementScreen: { projectname: string }
  }
}

const greyed = { borderColor: 'var(--off)', background: 'var(--off)', color: 'var(--off-text)' }

/**
 * Names the failed rows for changeEach. It asks for no more than an email, so it serves list rows
 * and the managers of a handover alike.
 */
const emailOf = ({ email }: Pick<ProjectMember, 'email'>): string => email

/** Who has made a project, who works on it, and as what. */
export default function ProjectManagementScreen() {
  const navigation = useNavigation()
  const { projectname } = useRoute<'ProjectManagementScreen'>().params
  // Undefined means that no question is open. An array opens it, even an empty one, since an empty
  // array is truthy.
  const [removed, setRemoved] = useState<readonly ProjectMember[]>()
  // The initializer keeps one list for as long as the screen is mounted, bound to the project name
  // it was mounted with. setRemoved goes along as the receiver of the rows to be removed; the
  // handlers below do no more than clear it.
  const [{ list, project }] = useState(() => createMembersOf(projectname, setRemoved))
  // Until the project's live value is filled, these defaults hold: the creator shows as "-", and
  // the empty `others` keeps the add button disabled.
  const { createdBy = '', others = [], managers = [] } = useLiveValue(project) ?? {}
  const { selected } = useLiveValue(list.state)
  const [isChoosing, setChoosing] = useState(false)
  const { notice, tell, refuse } = useRightsNotice()
  // Handing over is for SUPER_USER alone. A manager cannot do it even in a project of his own, and
  // finds the button disabled instead of getting a notice.
  const isOwner = useCurrent(() => CurrentUser.role === Role.SUPER_USER)
  // Loading on focus, and not just on mount, makes members show up who were added on the selection
  // screen. useCallback matters here: a new function in each render would start the effect, and
  // with it the loading, again and again.
  useFocusEffect(useCallback(() => void list.load(), [list]))
  const texts = strings.ProjectManagementScreen
  // An empty `createdBy` counts as unrestricted, so nothing is faded before the project has
  // loaded.
  const isFaded = isRestricted({ createdBy })
  /** A user who may not change the project hears it in place of the question. */
  const unlessRestricted = (ask: () => void) => (isFaded ? refuse() : ask())

  // Rights are keyed by email, so a member without one gets a message and nothing is written.
  // After a success changeEach answers undefined, and `tell` then clears any former notice. The
  // list is loaded after a failure as well, because the dropdown takes its role from the row and
  // not from what was chosen.
  const changeRole = async (member: ProjectMember, role: Role) => {
    if (!member.email) return tell(strings.Toast.ENTEREMAILID)
    tell(await changeEach([member], ({ email }) => giveRole(projectname, [email], role), emailOf))
    await list.load()
  }
  // Runs once the question is confirmed. Members are removed one by one: if the second of three
  // fails, the first and third are still removed and the notice names the second. The question
  // stays open until the list has been loaded again.
  const remove = async () => {
    const rows = removed ?? []
    tell(await changeEach(rows, ({ email }) => takeRole(projectname, email), emailOf))
    await list.load()
    setRemoved(undefined)
    list.leave()
  }
  // A list of one is enough to get changeEach's wording for a failure. The choice closes whether
  // or not the handover worked.
  const handOver = async (manager: CloudUserEntry) => {
    const problem = await changeEach(
      [manager],
      ({ email }) => changeCreator(projectname, email),
      emailOf,
    )
    setChoosing(false)
    // The list is not loaded again after a success. `set` replaces the whole value, so `others`
    // and `managers` have to be passed along; without them the defaults above would apply, and
    // nobody could be added any more.
    if (problem) tell(problem)
    else project.set({ createdBy: manager.email, others, managers })
  }
  // The name comes from the loaded rows, which may not be there yet or may lack the creator. With
  // "max@org" as creator and no such row, "max@org" shows as both name and email.
  const creator = list.state.read().rows?.find(({ email }) => isSameEmail(email, createdBy))
  return (
    <CustomScreen isSafe>
      <AccountHeader />
      <TickList
        list={list}
        head={
          <>
            <div className={styles.subject}>
              <span className={styles.label}>{texts.PROJECTS}</span>
              <h1>{projectname}</h1>
            </div>
            <div className={styles.creator}>
              <div data-testid="ProjectCreator">
                <span className={styles.label}>{texts.CREATOR}</span>
                <MemberText
                  member={{ name: creator?.name ?? (createdBy || '-'), email: createdBy || '-' }}
                />
              </div>
              <button
                type="button"
                aria-label={texts.SELECTCREATOR}
                className={styles.edit}
                disabled={!isOwner}
                onClick={() => setChoosing(true)}
                data-testid="editCreator"
              >
                <Picture source={IMAGE_CONSTANT.Edit_Icon} size={20} tint="currentcolor" />
              </button>
            </div>
          </>
        }
        buttons={
          <>
            <ActionButton
              label={texts.ADDUSER}
              icon={IMAGE_CONSTANT.Plus}
              disabled={others.length === 0}
              // It says why when it is pressed.
              style={isFaded ? greyed : undefined}
              onPress={() =>
                unlessRestricted(() =>
                  navigation.navigate('SelectProjectForPermissionScreen', {
                    projectName: projectname,
                    userListWithNoAccess: others,
                  }),
                )
              }
              testID="addUser"
            />
            <ActionButton
              tag="negative"
              label={strings.UserManagementScreen.DELETE}
              icon={IMAGE_CONSTANT.Delete}
              disabled={selected.length === 0}
              onPress={() => unlessRestricted(() => list.run())}
              testID="delete"
            />
          </>
        }
        allLabel={texts.USER}
        none={{ icon: IMAGE_CONSTANT.NewUser }}
        testID="MembersOfProject"
      >
        {member => {
          // A locked member can be neither toggled by a press nor given a role here.
          const hasAllRights = isLocked(member)
          return (
            <TickRow
              label={member.name}
              isLocked={hasAllRights}
              isTicked={selected.includes(member.email)}
              onTick={() => list.toggle(member)}
              onPress={hasAllRights ? undefined : () => list.toggle(member)}
              end={
                !hasAllRights && (
                  <RoleChoice
                    label={member.name}
                    role={member.roleInProject}
                    isDisabled={isFaded}
                    onChoose={role => void changeRole(member, role)}
                  />
                )
              }
              testID="userItem"
            >
              <MemberText member={member} />
            </TickRow>
          )
        }}
      </TickList>
      <BackBottomComponent
        onclickBack={() => navigation.popTo('UserAndProjectManagementScreen')}
        onclickHome={() => navigation.navigate('NewHomeScreen')}
      />
      {isChoosing && (
        <CreatorChoice
          createdBy={createdBy}
          managers={managers}
          onChoose={manager => void handOver(manager)}
          onClose={() => setChoosing(false)}
        />
      )}
      {removed && (
        <RemovalQuestion
          count={removed.length}
          subject={texts.USERPERMISSIONS}
          remove={remove}
          onCancel={() => {
            // Cancelling writes nothing. The list gets resume() here, where a finished removal
            // calls leave().
            setRemoved(undefined)
            list.resume()
          }}
        />
      )}
      {notice}
    </CustomScreen>
  )
}
