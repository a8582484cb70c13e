// Who works on which project, and with which role, as the projects' settings have it. What is changed here
// reaches the others with the next sync.
import { hasCreated, isCloudUser } from '../../core/cloudUser'
import { Role, UserAction } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ProjectRoleRepo } from '../../repositories/projectRoles'
import { changeProjectSettings, readSettingsToChange } from '../../repositories/projectSettings'
import type { StoredProjectSettings } from '../../storage/storageManager'
import { syncAnew } from '../../sync/syncService'

interface Created {
  /** "-" for nobody by name: that is somebody else, too. */
  createdBy?: string
}

export const isMadeByAnother = ({ createdBy }: Created): boolean =>
  isCloudUser() && Boolean(createdBy) && !hasCreated({ createdBy })

/** Only the owner of the organisation gives rights to what somebody else has created. */
export const isRestricted = (project: Created): boolean =>
  CurrentUser.role !== Role.SUPER_USER && isMadeByAnother(project)

interface Rights {
  Users: Record<string, Role>
  createdBy: string
}

/** Settings in place of lost ones: they know neither the project's members nor who has made it. */
const areMadeUp = ({ IsLocal, organisation }: StoredProjectSettings): boolean =>
  IsLocal && organisation === undefined

/** Rejects when nothing could be changed; the log then has the reason. */
async function changeRights(
  project: string,
  change: (rights: Rights) => Partial<Rights> | undefined,
): Promise<void> {
  try {
    const isInCloud = (await ProjectRoleRepo.isCloud(project)) !== ''
    if (isInCloud && areMadeUp(await readSettingsToChange(project))) await syncAnew()
    await changeProjectSettings(
      project,
      settings => {
        if (isInCloud && areMadeUp(settings)) {
          throw new Error('Its own settings have yet to come from the cloud')
        }
        const changed = change(settings)
        return changed && { ...settings, ...changed }
      },
      UserAction.CREATE_CLOUD_PROJECT,
    )
  } catch (error) {
    logError(`The rights to "${project}" are not changed: ${error}`)
    throw error
  }
  logInfo(`The rights to "${project}" are changed`)
}

export const giveRole = (project: string, emails: readonly string[], role: Role): Promise<void> =>
  changeRights(project, ({ Users }) => ({
    Users: { ...Users, ...Object.fromEntries(emails.map(email => [email, role])) },
  }))

export const takeRole = (project: string, email: string): Promise<void> =>
  changeRights(project, ({ Users }) => {
    if (!(email in Users)) return undefined
    const { [email]: _, ...others } = Users
    return { Users: others }
  })

export const changeCreator = (project: string, createdBy: string): Promise<void> =>
  changeRights(project, () => ({ createdBy }))

/** One after the other. Answers what to tell the user of those that failed, if any did. */
export async function changeEach<Row>(
  rows: readonly Row[],
  change: (row: Row) => Promise<void>,
  nameOf: (row: Row) => string,
): Promise<string | undefined> {
  const failed: string[] = []
  for (const row of rows) await change(row).catch(() => failed.push(`\n**${nameOf(row)}**`))
  return failed.length > 0
    ? strings.MasterDataScreen.SOMETHINGWENTWRONG + failed.join('')
    : undefined
}
