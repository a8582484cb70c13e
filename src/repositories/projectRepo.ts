import { getCreator, isCloudMember, isCloudUser, isManager } from '../core/cloudUser'
import { ActionFileType, type Role, UserAction } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logInfo } from '../core/log'
import type { ProjectListEntry } from '../core/records'
import { getListedRole } from '../core/roles'
import { StorageManager, type StoredProjectSettings } from '../storage/storageManager'
import {
  getAllTestedCount,
  getProjectLabelSchemeInfo,
  getTotalTestResultCountForProject,
} from './projectCounts'
import { organisationMark, readProjectSettings, writeProjectSettings } from './projectSettings'
import { readEach } from './readEach'
import { renameProject } from './renaming'

/** What a project from the cloud brings along. */
interface CreateProjectOptions {
  /** A wish that only managers are granted, unless it is privileged. */
  isLocked?: boolean
  isPrivileged?: boolean
  IsLocal?: boolean
  projectId?: string
  projectModificationTime?: number
  createdBy?: string
  /** Has the cloud follow. */
  isQueued?: boolean
}

/** One member's role in a project; both are empty for a project without members. */
export interface PermissionRow {
  emailId: string
  role: Role | ''
  Project: string
  createdBy: string
}

/** A name that no project can have is that of something else, such as a copy that is being made. */
async function listProjects(): Promise<string[]> {
  const folders = await new StorageManager().getFolderList(ActionFileType.PROJECTSETTING, {})
  return folders.map(({ name }) => name).filter(name => !name.startsWith('.'))
}

/** By which the cloud tells the projects apart, whatever they are called. */
export async function listProjectIdentities(): Promise<string[]> {
  const projects = await Promise.all((await listProjects()).map(readProjectSettings))
  return projects.map(({ projectId }) => projectId)
}

/** The settings of all projects that can be read, in the order in which the phone lists them. */
async function readAllSettings(): Promise<(StoredProjectSettings & { Name: string })[]> {
  const projects = await readEach(await listProjects(), async Name => ({
    ...(await readProjectSettings(Name)),
    Name,
  }))
  return projects.filter(({ Users }) => Users)
}

/** Every operation on projects. */
export const ProjectRepo = {
  async createProject(
    { Name }: { Name: string },
    Users: Record<string, Role> = {},
    options: CreateProjectOptions = {},
  ): Promise<true> {
    const { isLocked = true, isPrivileged = false, IsLocal = true } = options
    const settings: StoredProjectSettings = {
      createdBy: options.createdBy || getCreator(),
      IsLock: isLocked && isCloudUser() && (isManager() || isPrivileged),
      IsLocal,
      doNotSync: !isCloudMember(),
      Users,
      projectId: options.projectId || newIdentity(),
      projectModificationTime: options.projectModificationTime ?? Date.now(),
      organisation: organisationMark(),
    }
    const queued = options.isQueued ? UserAction.CREATE_CLOUD_PROJECT : undefined
    await writeProjectSettings(Name, settings, queued)
    logInfo(`Created Project With Id:: ${settings.projectId}, Name:: ${Name}`)
    return true
  },

  async createProjectFolder({ Name }: { Name: string }): Promise<true> {
    const path = { ProjectName: Name }
    await new StorageManager().makeFolder(ActionFileType.PROJECTSETTING, path)
    return true
  },

  async getAll(): Promise<ProjectListEntry[]> {
    return (await readAllSettings()).map(project => ({
      Name: project.Name,
      IsLock: project.IsLock,
      IsLocal: project.IsLocal,
      roleInProject: getListedRole(project.Users) ?? '',
      createdBy: project.createdBy,
      doNotSync: project.doNotSync === true,
    }))
  },

  getAllProjectNames: listProjects,

  /** Deletes projects for good, with all in them. */
  async deleteID(names: readonly string[]): Promise<void> {
    const storage = new StorageManager()
    await Promise.all(
      names.map(ProjectName =>
        storage.deleteFileOrFolder(ActionFileType.PROJECTSETTING, { ProjectName }),
      ),
    )
  },

  /** Who may do what in the synchronised projects. */
  async getAllProjectListwithPermittedUsers(): Promise<PermissionRow[]> {
    const projects = (await readAllSettings()).filter(({ doNotSync }) => doNotSync !== true)
    return projects.flatMap(({ Name: Project, Users, createdBy }): PermissionRow[] => {
      const members = Object.entries(Users)
      if (members.length === 0) return [{ emailId: '', role: '', Project, createdBy }]
      return members.map(([emailId, role]) => ({ emailId, role, Project, createdBy }))
    })
  },

  update_proName: renameProject,

  getProjectLabelSchemeInfo,
  getTotalTestResultCountForProject,
  getAllTestedCount,
}
