// The roles that the signed-in user has in the organisation's projects, as the cloud last told them, and
// what they allow.
import { hasCreated } from '../core/cloudUser'
import { ActionFileType, LogCategory, Role, type UserAction } from '../core/constants'
import { CurrentUser } from '../core/current'
import { logError, logInfo } from '../core/log'
import { Name } from '../core/names'
import { CheckRolePermission, isManagerRole, isRoleInProject } from '../core/roles'
import { SQLiteHelper } from '../core/sqliteHelper'
import type { SqlResult, SqlValue } from '../platform/database'
import { checksumOf, convertJobToProfile } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName } from '../storage/fileNames'
import { filePlaces, recycledFilePlaces } from '../storage/filePlaces'
import { FileType, type ParentModal } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { removeFileExtension } from './resultNames'

const logPermission = (text: string): void => logInfo('', LogCategory.PERMISSION, text)

// Who made what

const { PROJECTSETTING, JOBSETTING, TESTRESULT } = ActionFileType
const { RESTOREPROJECTS, RESTOREJOBS, RESTORETESTRESULTFILE } = ActionFileType
const { RESTOREPROJECTSETTING, RESTOREJOBSETTING, RESTORETESTRESULT } = ActionFileType

/** Where a thing can be, the record there that names who made it, and what the log calls him. */
const homes = {
  project: [
    [PROJECTSETTING, PROJECTSETTING, 'ProjectCreator'],
    [RESTOREPROJECTS, RESTOREPROJECTSETTING, 'RecycleBinProjectCreator'],
  ],
  job: [
    [JOBSETTING, JOBSETTING, 'JobCreator'],
    [RESTOREJOBS, RESTOREJOBSETTING, 'RecycleBinJobCreator'],
  ],
  result: [
    [TESTRESULT, TESTRESULT, 'TestResultCreator'],
    [RESTORETESTRESULTFILE, RESTORETESTRESULT, 'RecycleBinTestResultCreator'],
  ],
} as const

const recordPlaces = { ...filePlaces, ...recycledFilePlaces }

/** A file that is missing or damaged names nobody. One that can't be read just now rejects. */
async function readCreator(kind: ActionFileType, path: ParentModal): Promise<string | undefined> {
  const file = recordPlaces[kind]!(path)
  if (!(await MarvexFileManager.folderExists(file))) return undefined
  const text = await MarvexFileManager.readFile(file)
  try {
    const { Data, Checksum } = JSON.parse(text)
    if (kind !== TESTRESULT && kind !== RESTORETESTRESULT) return Data.createdBy
    if (kind === TESTRESULT && checksumOf(Data) !== Checksum) return undefined
    const result = convertJobToProfile(text, TESTRESULT).Data
    const { email } = result.ProjectProfileDetail.OperatorDetails ?? {}
    // Tested here while nobody was signed in, or the key had expired.
    return !email || email === '-' ? CurrentUser.Email : email
  } catch {
    return undefined
  }
}

/** Undefined for what is nowhere on this phone. */
async function isOwn(thing: keyof typeof homes, path: ParentModal): Promise<boolean | undefined> {
  for (const [home, record, word] of homes[thing]) {
    if (!(await new StorageManager().folderExists(home, path))) continue
    const createdBy = await readCreator(record, path)
    const isCreator = hasCreated({ createdBy })
    logPermission(`Is${word}: ${isCreator}, ${word}Email: ${createdBy}`)
    return isCreator
  }
  return undefined
}

const INSPECTION = `${FileType.DeviceTypeInspectionOnly}1${FileType.FileNameSeparator}`

async function isOwnResult(path: ParentModal, fileName: string): Promise<boolean> {
  // An inspection alone names nobody.
  if (fileName.startsWith(INSPECTION)) return true
  const name = removeFileExtension(fileName)
  // "CAB_01" is a label; it could also be the file name of another.
  for (const TestResultName of new Set([name, restoreSanitizedFileName(name)])) {
    const answer = await isOwn('result', { ...path, TestResultName })
    if (answer !== undefined) return answer
  }
  return false
}

// The check

/** An empty table means something only then: a damaged database begins anew. */
let hasHeardFromCloud = false

const query = async (sql: string, parameters?: SqlValue[]): Promise<SqlResult['rows'][number]> =>
  (await SQLiteHelper.executeQuery(sql, parameters)).rows[0] ?? {}

const isTableEmpty = async (): Promise<boolean> =>
  (await query('SELECT COUNT(*) AS Count FROM ProjectRole')).Count === 0

const isTableOutstanding = async (): Promise<boolean> => !hasHeardFromCloud && isTableEmpty()

/** Whether any member of a project may do this. */
const isForMembers = (action: UserAction): boolean =>
  Object.entries(CheckRolePermission).some(
    ([role, allowed]) => isRoleInProject(role) && allowed[action],
  )

export const ProjectRoleRepo = {
  // For the download alone, which keeps one row for each project.
  async create(project: string, role: Role): Promise<number> {
    hasHeardFromCloud = true
    const sql = 'INSERT INTO ProjectRole(Project, Role) VALUES (?,?)'
    return (await SQLiteHelper.executeQuery(sql, [project, role])).insertId
  },
  update(role: Role, project: string): Promise<SqlResult> {
    hasHeardFromCloud = true
    return SQLiteHelper.executeQuery('UPDATE ProjectRole SET Role = ? WHERE Project = ?', [
      role,
      project,
    ])
  },
  delete(project: string): Promise<SqlResult> {
    hasHeardFromCloud = true
    return SQLiteHelper.executeQuery('DELETE FROM ProjectRole WHERE Project = ?', [project])
  },
  /** Says that the download has seen all projects, also when there are none. */
  markDownloaded(): void {
    hasHeardFromCloud = true
  },
  /** For another user. */
  async clear(): Promise<void> {
    hasHeardFromCloud = false
    await SQLiteHelper.executeQuery('DELETE FROM ProjectRole')
  },

  /** Whether the signed-in user works on any project of the organisation. */
  hasAny: async (): Promise<boolean> => !(await isTableEmpty()),

  async getRoleForProject(project: string): Promise<Role | false> {
    const row = await query('SELECT Role FROM ProjectRole WHERE Project = ?', [project])
    return (row.Role as Role | null | undefined) || false
  },
  /** Answers the project's name when the cloud has it. */
  async isCloud(project: string): Promise<string> {
    const { Project } = await query('SELECT Project FROM ProjectRole WHERE Project = ?', [project])
    return String(Project ?? '')
  },

  /**
   * Whether the signed-in user may carry out a change that waits for the cloud. Undefined when that can't
   * be known just now: then ask again later.
   */
  async validatePermission(
    ProjectName: string,
    action: UserAction,
    validateCreator = true,
    ProfileName = '',
    resultName = '',
  ): Promise<boolean | undefined> {
    if (ProjectName === Name.DefaultProjectName) return false
    const asked = `Project: ${ProjectName}, Action: ${action}, validateCreator: ${validateCreator}`
    try {
      const isManager = isManagerRole(CurrentUser.role)
      const role = isManager
        ? CurrentUser.role
        : await ProjectRoleRepo.getRoleForProject(ProjectName)
      if (!role) {
        if (isForMembers(action) && (await isTableOutstanding())) return undefined
        logPermission(`${asked}, Role: ${role}, Permission: false (No role assigned)`)
        return false
      }
      if (!isManager && !isRoleInProject(role)) {
        logError('', LogCategory.ACTION, `${asked} (Error occurred: no project has a ${role})`)
        return false
      }
      const entry = CheckRolePermission[role]?.[action]
      logPermission(`${asked}, Role: ${role}, Permission: ${entry ?? ''}`)
      if (!entry) return false
      if (role === Role.SUPER_USER || !validateCreator) return true
      const path = { ProjectName, ProfileName }
      // A manager answers for whole projects. One that is nowhere on this phone may be archived.
      const isForProject = isManager || !(ProfileName || resultName)
      if (isForProject && ((await isOwn('project', path)) ?? true)) return true
      // What he tests in the project of somebody else is his own all the same, as with an operator.
      if (resultName) return await isOwnResult(path, resultName)
      return ProfileName !== '' && ((await isOwn('job', path)) ?? false)
    } catch (error) {
      logError('', LogCategory.ACTION, `${asked} (Error occurred: ${error})`)
      return undefined
    }
  },
}
