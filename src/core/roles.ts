// What the roles of an organisation allow.
import { Role, UserAction } from './constants'
import { CurrentUser } from './current'

type Allowed = Partial<Record<UserAction, 'Y'>>

const allow = (...actions: UserAction[]): Allowed =>
  Object.fromEntries(actions.map(action => [action, 'Y']))

const viewing = allow(
  UserAction.READ_CLOUD_PROJECT,
  UserAction.DOWNLOAD_PROJECT,
  UserAction.READ_CLOUD_JOB,
  UserAction.DOWNLOAD_JOB,
  UserAction.DOWNLOAD_TEST_RESULT,
  UserAction.VIEW_TEST_RESULT,
  UserAction.EXPORT_TEST_RESULT,
)
const testing: Allowed = {
  ...viewing,
  ...allow(
    UserAction.CREATE_CLOUD_JOB,
    UserAction.DELETE_CLOUD_JOB,
    UserAction.PERFORM_TEST,
    UserAction.UPLOAD_TEST_RESULT,
  ),
}
const managing: Allowed = {
  ...testing,
  ...allow(
    UserAction.CREATE_CLOUD_PROJECT,
    UserAction.EDIT_CLOUD_PROJECT,
    UserAction.DELETE_CLOUD_PROJECT,
    UserAction.EDIT_CLOUD_JOB,
  ),
}

/** What a role lacks is forbidden to it. */
export const CheckRolePermission: Readonly<Partial<Record<Role, Allowed>>> = {
  [Role.SUPER_USER]: {
    ...managing,
    ...allow(UserAction.CREATE_STORAGE_ACCOUNT, UserAction.SHARE_STORAGE_ACCOUNT),
  },
  [Role.MANAGER]: managing,
  [Role.LEADER]: testing,
  [Role.OPERATOR]: testing,
  [Role.VIEWER]: viewing,
}

/** Those that a project can give its members. */
const rolesInProjects: readonly unknown[] = [Role.LEADER, Role.OPERATOR, Role.VIEWER]

export const isRoleInProject = (role: unknown): role is Role => rolesInProjects.includes(role)

/** Roles that hold in every project. */
export const isManagerRole = (role: Role | undefined): boolean =>
  role === Role.SUPER_USER || role === Role.MANAGER

/** What a project's own list says of the signed-in user. Owner and managers need not be in it. */
export function getListedRole(users: Record<string, Role> | undefined): Role | undefined {
  const role = users?.[CurrentUser.Email ?? '']
  return isRoleInProject(role) ? role : undefined
}

/** The signed-in user's role in a project with these members; none for somebody who is no member. */
export const getEffectiveRole = (users: Record<string, Role>): Role | undefined =>
  getListedRole(users) ?? (isManagerRole(CurrentUser.role) ? CurrentUser.role : undefined)
