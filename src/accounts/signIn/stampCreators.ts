import { ActionFileType, LogCategory } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { logError } from '../../core/log'
import {
  changeJobInTurn,
  isCurrentJob,
  listJobs,
  readSoundRecords,
} from '../../repositories/jobFiles'
import { ProjectRepo } from '../../repositories/projectRepo'
import { changeSettingsInTurn } from '../../repositories/projectSettings'
import { inOneStep, StorageManager } from '../../storage/storageManager'

const { PROJECTSETTING, JOBSETTING } = ActionFileType

/** What the organisation has may be anybody's. */
const isNobodys = (made: { createdBy?: string; IsLocal?: boolean }): boolean =>
  made.createdBy === '-' && made.IsLocal !== false

async function stampProject(ProjectName: string, createdBy: string): Promise<void> {
  const settings = await new StorageManager().readIfSound(PROJECTSETTING, { ProjectName })
  const paths = await listJobs(ProjectName)
  const records = await readSoundRecords(paths)
  await inOneStep(async storage => {
    if (settings && isNobodys(settings)) {
      await storage.writeFile({ ...settings, createdBy }, PROJECTSETTING, { ProjectName })
    }
    for (const [index, path] of paths.entries()) {
      const job = records[index]
      if (!job || !isNobodys(job)) continue
      await storage.writeFile({ ...job, createdBy }, JOBSETTING, path)
      if (!isCurrentJob(path)) continue
      storage.changer.afterwards(() => setCurrentProfile({ ...CurrentProfile, createdBy }))
    }
  })
}

const logFailure =
  (text: string) =>
  (error: unknown): void =>
    logError(text, LogCategory.DATABASE, error)

async function stampAll(email: string): Promise<void> {
  for (const name of await ProjectRepo.getAllProjectNames()) {
    const stamp = () => stampProject(name, email)
    await changeJobInTurn(() => changeSettingsInTurn(stamp)).catch(
      logFailure(`"${name}" keeps nobody as its creator`),
    )
  }
}

/** What nobody by name has made on this phone is from now on that of the user who signs in. Never rejects. */
export const stampCreators = (email: string): Promise<void> =>
  stampAll(email).catch(logFailure('The projects keep nobody as their creator'))
