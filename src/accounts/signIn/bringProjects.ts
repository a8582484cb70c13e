import { hasCreated } from '../../core/cloudUser'
import { ActionFileType, LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { ProjectRepo } from '../../repositories/projectRepo'
import { changeProjectSettings, organisationMark } from '../../repositories/projectSettings'
import { StorageManager } from '../../storage/storageManager'

/**
 * An owner whose folder took no files has another one now, as Google asks of him. What he has made for the
 * old one and never arrived there goes to the new one. Never rejects.
 */
export async function bringProjects(): Promise<void> {
  const organisation = organisationMark()
  try {
    for (const ProjectName of await ProjectRepo.getAllProjectNames()) {
      const context = { ProjectName }
      const found = await new StorageManager().readIfSound(ActionFileType.PROJECTSETTING, context)
      const isLeft = found?.organisation && found.organisation !== organisation
      if (!isLeft || found.IsLocal === false || !hasCreated(found)) continue
      await changeProjectSettings(ProjectName, settings => ({ ...settings, organisation }))
    }
  } catch (error) {
    logError('Projects stay with the old folder', LogCategory.DATABASE, error)
  }
}
