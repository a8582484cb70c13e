// An owner whose folder takes no files gets another one, as Google asks of him, and his managers get new
// keys. What they have made for the old folder would stay on their phones.
import { hasCreated } from '../../core/cloudUser'
import { ActionFileType, LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { ProjectRepo } from '../../repositories/projectRepo'
import { changeProjectSettings } from '../../repositories/projectSettings'
import { StorageManager } from '../../storage/storageManager'

const logFailure = (error: unknown): void =>
  logError('Projects stay with the old folder', LogCategory.DATABASE, error)

/** Projects that the user has made for another folder than this, and that never arrived there. Never rejects. */
export async function findProjectsLeft(organisation: string): Promise<string[]> {
  const left: string[] = []
  try {
    for (const ProjectName of await ProjectRepo.getAllProjectNames()) {
      const context = { ProjectName }
      const found = await new StorageManager().readIfSound(ActionFileType.PROJECTSETTING, context)
      const isForAnother = found?.organisation && found.organisation !== organisation
      if (isForAnother && found.IsLocal !== false && hasCreated(found)) left.push(ProjectName)
    }
  } catch (error) {
    logFailure(error)
  }
  return left
}

/** Has them go to this one. Never rejects. */
export async function bringProjects(names: readonly string[], organisation: string): Promise<void> {
  for (const name of names) {
    const change = changeProjectSettings(name, settings => ({ ...settings, organisation }))
    await change.catch(logFailure)
  }
}
