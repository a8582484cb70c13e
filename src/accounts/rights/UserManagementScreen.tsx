/*
 * Shows the projects of one member, and lets the user change his role in them, take them away or
 * go on to give him more. The list and the member's live value are created together and loaded on
 * each focus. Changes run through changeEach with the functions of projectRights, failures end up
 * in the notice, and the list is then loaded again. Ticked projects are not removed at once: they
 * arrive in `removed`, and the question has to be confirmed first.
 */
import { useCallback, useState } from 'react'
import type { Role } from '../../core/constants'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import type { PermissionRow } from '../../repositories/projectRepo'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { IMAGE_CONSTANT } from '../../ui/images'
import { useFocusEffect, useNavigation, useRoute } from '../../ui/navigation'
import { nameOfMember } from '../MemberText'
import { AccountHeader } from '../OrganisationRow'
import { TickList, TickRow } from '../TickList'
import { changeEach, giveRole, isRestricted, takeRole } from './projectRights'
import { RemovalQuestion, useRightsNotice } from './RightsNotice'
import { RoleChoice } from './RoleChoice'
import styles from './rights.module.css'
import { createProjectsOf } from './rightsLists'

declare module '../../ui/navigation' {
  interface Routes {
    UserManagementScreen: {
      /**
       * May be missing, as when the selection screen comes back with the email alone; merging then
       * keeps the name given earlier.
       */
      name?: string
      email: string
      /** Where Back leads, unless it is the list of those whose rights can be changed. */
      from?: 'ManageCloudUsersScreen'
    }
  }
}

/** On which projects a member works, and as what. */
export default function UserManagementScreen() {
  const navigation = useNavigation()
  const {
    name = '',
    email,
    from = 'UserAndProjectManagementScreen',
  } = useRoute<'UserManagementScreen'>().params
  const [removed, setRemoved] = useState<readonly PermissionRow[]>()
  // The list belongs to the email that the screen was mounted with. setRemoved receives the rows
  // to be removed.
  const [{ list, member }] = useState(() => createProjectsOf(email, setRemoved))
  // The tests have `isReadOnly` true for a manager and for the owner. Ticks and role choices then
  // fall away. The add button has to check it separately, because `others` is not empty for such a
  // member.
  const { isReadOnly, others } = useLiveValue(member)
  const { selected } = useLiveValue(list.state)
  const { notice, tell, refuse } = useRightsNotice()
  // The selection screen pops back to this one while it is still mounted, so an effect on mount
  // would miss the projects just given.
  useFocusEffect(useCallback(() => void list.load(), [list]))
  const texts = strings.UserManagementScreen

  // Without an email there is no key to store the role under, so nothing is written. The reload
  // brings the stored role into the row, from which the dropdown takes it.
  const changeRole = async (row: PermissionRow, role: Role) => {
    if (!email) return tell(strings.Toast.ENTEREMAILID)
    tell(await changeEach([row], ({ Project }) => giveRole(Project, [email], role), projectOf))
    await list.load()
  }
  // Each project has settings of its own and is changed separately, so one failure does not stop
  // the rest. A project that no longer names this member is left as it is and counts as done.
  const remove = async () => {
    const rows = removed ?? []
    tell(await changeEach(rows, ({ Project }) => takeRole(Project, email), projectOf))
    await list.load()
    // The question closes after the reload, so the user does not see the removed projects again in
    // between.
    setRemoved(undefined)
    list.leave()
  }
  // The check is made per row, since each project has its own creator: a manager may tick the ones
  // he made and gets the notice for the others.
  const toggle = (row: PermissionRow) => (isRestricted(row) ? refuse() : list.toggle(row))
  return (
    <CustomScreen isSafe>
      <AccountHeader />
      <TickList
        list={list}
        head={
          <div className={styles.subject}>
            <h1>{nameOfMember(name)}</h1>
            <p>{email}</p>
          </div>
        }
        buttons={
          <>
            <ActionButton
              label={texts.ADD}
              icon={IMAGE_CONSTANT.Plus}
              disabled={isReadOnly || others.length === 0}
              onPress={() =>
                navigation.navigate('SelectProjectForPermissionScreen', {
                  emailAdress: email,
                  projectListWithNoAccess: others,
                })
              }
              testID="AddProject"
            />
            <ActionButton
              tag="negative"
              label={texts.DELETE}
              icon={IMAGE_CONSTANT.Delete}
              disabled={selected.length === 0}
              onPress={() => list.run()}
              testID="DeleteProject"
            />
          </>
        }
        allLabel={isReadOnly ? undefined : texts.SELECTALL}
        none={{ icon: IMAGE_CONSTANT.ProjectTabIcon }}
        testID="ProjectsOfMember"
      >
        {row => {
          const isFaded = isRestricted(row)
          // A press on the row itself toggles it once something is selected, or explains the
          // refusal if it is faded. With nothing selected and no restriction it does nothing, so
          // the first tick has to come from the tick itself.
          const isTicked = selected.includes(row.Project)
          return (
            <TickRow
              label={row.Project}
              isTicked={isTicked}
              onTick={isReadOnly ? undefined : () => toggle(row)}
              isFaded={isFaded}
              onPress={isFaded || selected.length > 0 ? () => toggle(row) : undefined}
              end={
                !isReadOnly && (
                  <RoleChoice
                    label={row.Project}
                    role={row.role}
                    isDisabled={isFaded}
                    onChoose={role => void changeRole(row, role)}
                  />
                )
              }
              testID="projectItem"
            >
              {row.Project}
            </TickRow>
          )
        }}
      </TickList>
      <BackBottomComponent
        onclickBack={() => navigation.popTo(from)}
        onclickHome={() => navigation.navigate('NewHomeScreen')}
      />
      {removed && (
        <RemovalQuestion
          count={removed.length}
          subject={texts.PROJECTPERMISSIONS}
          remove={remove}
          onCancel={() => {
            // The member keeps his projects; closing the question and resuming the list is all
            // that happens.
            setRemoved(undefined)
            list.resume()
          }}
        />
      )}
      {notice}
    </CustomScreen>
  )
}

/**
 * Tells changeEach what to call a failed project. It may stand below the component because it is
 * read when a change runs, long after the module has been evaluated.
 */
const projectOf = ({ Project }: PermissionRow): string => Project
