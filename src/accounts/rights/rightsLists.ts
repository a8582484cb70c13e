// What the screens of rights list: the projects of a member, and the members of a project.
import { ActionFileType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { LiveValue } from '../../core/liveValue'
import { Name } from '../../core/names'
import type { CloudUserEntry } from '../../core/records'
import { isManagerRole } from '../../core/roles'
import { compareNames } from '../../i18n/nameOrder'
import { strings } from '../../i18n/strings'
import { type PermissionRow, ProjectRepo } from '../../repositories/projectRepo'
import { StorageManager } from '../../storage/storageManager'
import { readUsers } from '../../storage/usersFile'
import { RowList, type RowTable } from '../../ui/frames/rowList'
import { IMAGE_CONSTANT } from '../../ui/images'
import { asLoaded } from '../TickList'
import { isMadeByAnother, isRestricted } from './projectRights'

export const rightsLog = {
  search: '',
  sort: '',
  select: 'Checkbox of the rights is pressed.',
  notLoaded: 'ERROR IN READING WHO WORKS ON WHICH PROJECT',
}

/** Rows that are selected to lose their right. */
const removalFrom = <Row>(
  accepts: (row: Row) => boolean,
  run: (rows: readonly Row[]) => void,
): Pick<RowTable<Row>, 'actions' | 'only' | 'orders' | 'startsAnew' | 'log'> => ({
  actions: [],
  only: {
    label: () => strings.UserManagementScreen.DELETE,
    icon: IMAGE_CONSTANT.Delete,
    takes: 'several',
    accepts,
    run,
  },
  orders: asLoaded,
  startsAnew: true,
  log: rightsLog,
})

// All

export const createAllMembers = () =>
  new RowList<CloudUserEntry>({
    keyOf: ({ email }) => email,
    nameOf: ({ name }) => name,
    orders: asLoaded,
    load: readUsers,
    actions: [],
    log: rightsLog,
  })

export const createAllProjects = () =>
  new RowList<PermissionRow>({
    keyOf: ({ Project }) => Project,
    nameOf: ({ Project }) => Project,
    orders: asLoaded,
    load: async () => pickRows(await ProjectRepo.getAllProjectListwithPermittedUsers()),
    actions: [],
    log: rightsLog,
  })

/** Whether the user has made a project on which others could work. */
export async function hasProjectsToGive(): Promise<boolean> {
  const rows = await ProjectRepo.getAllProjectListwithPermittedUsers()
  return pickRows(rows).some(row => !isMadeByAnother(row))
}

// By member

interface MemberState {
  /** He acts on all projects, or is the one who looks. */
  isReadOnly: boolean
  /** Projects on which he does not work yet, one row each. */
  others: readonly PermissionRow[]
}

/** One row for each project: the member's own where he has one. */
export function pickRows(rows: readonly PermissionRow[], email?: string): PermissionRow[] {
  const byProject = new Map<string, PermissionRow>()
  for (const row of rows) {
    const known = byProject.get(row.Project)
    if (!known || (row.emailId === email && known.emailId !== email))
      byProject.set(row.Project, row)
  }
  byProject.delete(Name.DefaultProjectName)
  return [...byProject.values()]
}

export function createProjectsOf(email: string, remove: (rows: readonly PermissionRow[]) => void) {
  const isReadOnly = email === CurrentUser.Email
  const member = new LiveValue<MemberState>({ isReadOnly, others: [] })
  const list = new RowList<PermissionRow>({
    ...removalFrom<PermissionRow>(row => !isRestricted(row), remove),
    keyOf: ({ Project }) => Project,
    nameOf: ({ Project }) => Project,
    load: async isWanted => {
      const user = (await readUsers()).find(known => known.email === email)
      const isReadOnly = member.read().isReadOnly || isManagerRole(user?.role)
      const rows = pickRows(await ProjectRepo.getAllProjectListwithPermittedUsers(), email)
      const others = rows.filter(({ emailId }) => emailId !== email)
      if (isWanted()) member.set({ isReadOnly, others })
      return isReadOnly ? rows : rows.filter(row => !others.includes(row))
    },
  })
  return { list, member }
}

// By project

export interface ProjectMember extends Pick<CloudUserEntry, 'name' | 'email'> {
  /** In the organisation. */
  role: Role
  /** Missing for members who act on all projects. */
  roleInProject?: Role
}

interface ProjectState {
  createdBy: string
  /** Who else works for the organisation. */
  others: readonly ProjectMember[]
  managers: readonly CloudUserEntry[]
}

const orderOfRoles: readonly Role[] = [Role.OPERATOR, Role.VIEWER, Role.MANAGER, Role.SUPER_USER]

const compareMembers = (left: ProjectMember, right: ProjectMember): number =>
  orderOfRoles.indexOf(left.role) - orderOfRoles.indexOf(right.role) ||
  compareNames(left.name, right.name)

/** Managers and the owner are not there by the project's leave. */
export const isLocked = ({ role }: Pick<ProjectMember, 'role'>): boolean => isManagerRole(role)

export function createMembersOf(
  ProjectName: string,
  remove: (rows: readonly ProjectMember[]) => void,
) {
  const project = new LiveValue<ProjectState | undefined>(undefined)
  const list = new RowList<ProjectMember>({
    ...removalFrom<ProjectMember>(member => !isLocked(member), remove),
    keyOf: ({ email }) => email,
    nameOf: ({ name }) => name,
    load: async isWanted => {
      // A look at the rights makes no settings for a project that has lost its own.
      const settings = await new StorageManager().readIfSound(ActionFileType.PROJECTSETTING, {
        ProjectName,
      })
      const { Users = {}, createdBy = '' } = settings ?? {}
      const users = await readUsers()
      const members = users.map(({ name, email, role }) => ({
        name,
        email,
        role,
        roleInProject: Users[email],
      }))
      const isMember = (member: ProjectMember) => isLocked(member) || member.roleInProject
      const others = members.filter(member => !isMember(member))
      const managers = users.filter(({ role }) => role === Role.MANAGER)
      if (isWanted()) project.set({ createdBy, others, managers })
      return members.filter(isMember).sort(compareMembers)
    },
  })
  return { list, project }
}
