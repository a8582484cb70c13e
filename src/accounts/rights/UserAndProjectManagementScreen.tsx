/*
 * Leads into the rights by two tabs, one with members and one with projects, where pressing a row
 * opens the screen that manages it. Both lists are created when the screen mounts and are kept
 * while the tabs change. A list is loaded when its tab is shown, by the effect in Ways. Back and
 * Home do the same here.
 */
import { useEffect, useState } from 'react'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import type { RowList } from '../../ui/frames/rowList'
import { ListRows } from '../../ui/frames/SelectionList'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { CommonActions, useNavigation } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { TabbedView } from '../../ui/TabStrip'
import { MemberText } from '../MemberText'
import { TickRow } from '../TickList'
import styles from './rights.module.css'
import { createAllMembers, createAllProjects } from './rightsLists'

declare module '../../ui/navigation' {
  interface Routes {
    UserAndProjectManagementScreen: undefined
  }
}

interface WaysProps<Row> {
  list: RowList<Row>
  onOpen: (row: Row) => void
  /**
   * With an "s" added it is also the test ID of the whole list: "userItem" gives "userItems".
   */
  rowID: string
  children: (row: Row) => React.ReactNode
}

/**
 * Generic over the row, so that members and projects share the loading, the arrow and the press.
 * The row's label comes from the list's own table, and `children` draws the rest.
 */
function Ways<Row>({ list, onOpen, rowID, children }: WaysProps<Row>) {
  // The dependency on `list` is needed: both tabs render a Ways in the same place, so React can
  // keep the component and merely swap its list. With an empty array of dependencies the second
  // tab might never load.
  useEffect(() => void list.load(), [list])
  return (
    <ListRows list={list} none={{ icon: IMAGE_CONSTANT.ManageProfile }} testID={`${rowID}s`}>
      {row => (
        <TickRow label={list.table.nameOf(row)} onPress={() => onOpen(row)} testID={rowID}>
          {children(row)}
          <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
        </TickRow>
      )}
    </ListRows>
  )
}

/** Leads to the rights of a member, or to those in a project. */
export default function UserAndProjectManagementScreen() {
  const { dispatch, navigate } = useNavigation()
  const [tab, setTab] = useState<'users' | 'projects'>('users')
  // The function itself is passed, not its result, so React calls it for the first render and not
  // again for each later one.
  const [members] = useState(createAllMembers)
  const [projects] = useState(createAllProjects)
  const texts = strings.UserAndProjectManagementScreen
  // A reset instead of a navigation leaves the home screen as the sole route, so going back from
  // there does not return to the rights.
  const goHome = () =>
    dispatch(CommonActions.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] }))
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.ManagePermission.MANAGEPERMISSION} />
      <main className={styles.tabs} data-testid="RightsScreen">
        <TabbedView
          tabs={[
            { value: 'users', label: texts.BYUSERS, testID: 'ByUsers' },
            { value: 'projects', label: texts.BYPROJECTS, testID: 'ByProjects' },
          ]}
          selected={tab}
          onSelect={setTab}
        >
          {tab === 'users' ? (
            <Ways
              list={members}
              onOpen={({ name, email }) => navigate('UserManagementScreen', { name, email })}
              rowID="userItem"
            >
              {member => <MemberText member={member} />}
            </Ways>
          ) : (
            <Ways
              list={projects}
              onOpen={({ Project }) =>
                navigate('ProjectManagementScreen', { projectname: Project })
              }
              rowID="projectItem"
            >
              {({ Project }) => <span className={styles.name}>{Project}</span>}
            </Ways>
          )}
        </TabbedView>
      </main>
      <BackBottomComponent onclickBack={goHome} onclickHome={goHome} />
    </CustomScreen>
  )
}
