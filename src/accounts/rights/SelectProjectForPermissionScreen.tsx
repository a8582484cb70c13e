/*
 * Gives FIRST_ROLE to everything ticked, in one of two directions: several projects to one member,
 * or one project to several members. Whether the params have `emailAdress` decides which. Both
 * kinds of rows are turned into choices first, so one list and one way of drawing rows serve both.
 * The rows come from the calling screen through the params, and once the roles are given, control
 * goes back to the screen of that member or project.
 */
import { useState } from 'react'
import { Role } from '../../core/constants'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import type { PermissionRow } from '../../repositories/projectRepo'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { RowList } from '../../ui/frames/rowList'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useNavigation, useRoute } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { MemberText } from '../MemberText'
import { asLoaded, TickList, TickRow } from '../TickList'
import { changeEach, giveRole, isMadeByAnother } from './projectRights'
import { useRightsNotice } from './RightsNotice'
import styles from './rights.module.css'
import { type ProjectMember, rightsLog } from './rightsLists'

interface ProjectsForMember {
  /** Who gets them. */
  emailAdress: string
  projectListWithNoAccess: readonly PermissionRow[]
}

interface MembersForProject {
  projectName: string
  userListWithNoAccess: readonly ProjectMember[]
}

declare module '../../ui/navigation' {
  interface Routes {
    SelectProjectForPermissionScreen: ProjectsForMember | MembersForProject
  }
}

/** Something that can be given, and what it is called. */
interface Choice {
  /**
   * A project's name or a member's email, depending on the direction. The list's `selected` holds
   * these keys, so `give` can pass them to giveRole as they are.
   */
  key: string
  member?: ProjectMember
  isRefused: boolean
}

/**
 * Projects are checked with isMadeByAnother and not with isRestricted, so here even SUPER_USER is
 * refused those that somebody else has created. Members are not refused, because
 * ProjectManagementScreen checks the right to the project before it opens this screen.
 */
const choicesOf = (given: ProjectsForMember | MembersForProject): Choice[] =>
  'emailAdress' in given
    ? given.projectListWithNoAccess.map(row => ({
        key: row.Project,
        isRefused: isMadeByAnother(row),
      }))
    : given.userListWithNoAccess.map(member => ({ key: member.email, member, isRefused: false }))

const createChoices = (choices: readonly Choice[]) =>
  new RowList<Choice>(
    {
      keyOf: ({ key }) => key,
      nameOf: ({ key }) => key,
      orders: asLoaded,
      // There is nothing to fetch: loading answers the same choices that the list is created with.
      load: async () => choices,
      actions: [],
      only: {
        label: () => strings.UserManagementScreen.ADD,
        icon: IMAGE_CONSTANT.Plus,
        takes: 'several',
        // Keeps refused projects out of the selection at the level of the list, not just in the
        // row's own handler.
        accepts: ({ isRefused }) => !isRefused,
        // Empty because the button calls `give` directly and never goes through list.run().
        run: () => {},
      },
      log: rightsLog,
    },
    choices,
  )

/** What somebody becomes in a project until his role there is changed. */
const FIRST_ROLE = Role.OPERATOR

/** Lets a member work on further projects, or further members on a project. */
export default function SelectProjectForPermissionScreen() {
  const navigation = useNavigation()
  const given = useRoute<'SelectProjectForPermissionScreen'>().params
  const { notice, tell, refuse } = useRightsNotice()
  const [isBusy, setBusy] = useState(false)
  const [list] = useState(() => createChoices(choicesOf(given)))
  const { selected } = useLiveValue(list.state)
  const texts = strings.SelectProjectForPermissionScreen
  const isForMember = 'emailAdress' in given

  // The two directions fail differently. For a member each project is a change of its own: with
  // three ticked and the second failing, he still gets the first and third. For a project all
  // ticked members go into one change, so a failure concerns all of them and names the project.
  const give = async () => {
    setBusy(true)
    const problem = isForMember
      ? await changeEach(
          selected,
          project => giveRole(project, [given.emailAdress], FIRST_ROLE),
          project => project,
        )
      : await changeEach(
          [given.projectName],
          project => giveRole(project, selected, FIRST_ROLE),
          project => project,
        )
    // changeEach turns rejections into text, so this line is reached after a failure, too, without
    // a `finally`.
    setBusy(false)
    // When the one change for a project fails, the screen stays open with its ticks, and the user
    // can press the button again.
    if (!isForMember) {
      if (problem) tell(problem)
      else navigation.popTo('ProjectManagementScreen', { projectname: given.projectName })
      return
    }
    // `merge` keeps the params that the member's screen already has, `name` and `from`; without it
    // they would be replaced by the email alone. After a partial failure this waits for the OK of
    // the notice, which would otherwise vanish with the screen.
    const goOn = () =>
      navigation.popTo('UserManagementScreen', { email: given.emailAdress }, { merge: true })
    // The other projects are his.
    if (problem) tell(problem, goOn)
    else goOn()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.SELECTPROJECTITLE}>
        <Picture source={IMAGE_CONSTANT.SmartPhone} size={24} className={styles.phone} />
      </HeaderComponent>
      <TickList
        list={list}
        head={<p className={styles.hint}>{texts.SELECTPROJECTDESCRIPTION}</p>}
        buttons={
          <ActionButton
            label={
              isForMember
                ? strings.UserManagementScreen.ADD
                : strings.ProjectManagementScreen.ADDUSER
            }
            icon={IMAGE_CONSTANT.Plus}
            disabled={selected.length === 0}
            isLoading={isBusy}
            onPress={() => void give()}
            testID="AddUser"
          />
        }
        allLabel={strings.UserManagementScreen.SELECTALL}
        testID="cloudProjectList"
      >
        {choice => {
          const { key, member, isRefused } = choice
          // A refused row still reacts to a press, in order to tell why it cannot be ticked.
          const toggle = () => (isRefused ? refuse() : list.toggle(choice))
          return (
            <TickRow
              label={member?.name ?? key}
              isTicked={selected.includes(key)}
              onTick={toggle}
              onPress={toggle}
              isFaded={isRefused}
              testID="ProjectItem"
            >
              {member ? <MemberText member={member} /> : key}
            </TickRow>
          )
        }}
      </TickList>
      <HomeBottomTabInner />
      {notice}
    </CustomScreen>
  )
}
