import { LogCategory, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logInfo } from '../../core/log'
import type { CloudUserEntry } from '../../core/records'
import { compareNames } from '../../i18n/nameOrder'
import { strings } from '../../i18n/strings'
import { readUsers } from '../../storage/usersFile'
import { isSameEmail } from '../../sync/organisation/users'
import { RowList } from '../../ui/frames/rowList'
import { IMAGE_CONSTANT } from '../../ui/images'

const orderOfRoles: readonly Role[] = [Role.VIEWER, Role.OPERATOR, Role.MANAGER]

/** The owner comes last. */
const placeOf = ({ role }: CloudUserEntry): number =>
  orderOfRoles.includes(role) ? orderOfRoles.indexOf(role) : orderOfRoles.length

const compareMembers = (left: CloudUserEntry, right: CloudUserEntry): number =>
  placeOf(left) - placeOf(right) || compareNames(left.name, right.name)

/** Owners and the user himself are neither renamed nor deleted here. */
export const canChange = ({ email, role }: CloudUserEntry): boolean =>
  role !== Role.SUPER_USER && !isSameEmail(email, CurrentUser.Email)

/** An owner selects them all the same, to share their keys. */
export const isLocked = (member: CloudUserEntry): boolean =>
  CurrentUser.role !== Role.SUPER_USER && !canChange(member)

export const createMemberList = (remove: (rows: readonly CloudUserEntry[]) => void) =>
  new RowList<CloudUserEntry>({
    keyOf: ({ email }) => email,
    nameOf: ({ name }) => name,
    orders: [{ label: '', compare: compareMembers }],
    load: async () => {
      const users = await readUsers()
      logInfo(`ManageCloudUsersScreen - Users list loaded | Count: ${users.length}`)
      return users
    },
    actions: [],
    only: {
      label: () => strings.UserManagementScreen.DELETE,
      icon: IMAGE_CONSTANT.Delete,
      takes: 'several',
      accepts: member => !isLocked(member),
      run: remove,
    },
    log: {
      search: '',
      sort: '',
      select: 'A user is selected, or no longer.',
      notLoaded: 'ManageCloudUsersScreen - Failed to load users list: ',
    },
  })

/** Selects everybody who can be changed; nobody if they are. */
export function toggleMembers(list: RowList<CloudUserEntry>): void {
  const selected = areMembersSelected(list) ? [] : changeable(list)
  logInfo('All users are selected, or none.', LogCategory.ACTION, selected.length)
  list.state.change({ selected })
}

const changeable = (list: RowList<CloudUserEntry>): string[] =>
  list
    .shown()
    .filter(canChange)
    .map(({ email }) => email)

export function areMembersSelected(list: RowList<CloudUserEntry>): boolean {
  const all = changeable(list)
  const { selected } = list.state.read()
  return (
    all.length > 0 && all.length === selected.length && all.every(one => selected.includes(one))
  )
}
