import { LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { logError, logInfo } from '../core/log'
import { ProjectRepo } from '../repositories/projectRepo'
import { recycleProjects } from '../repositories/recycling'

/** Moves projects to the recycle bin, unless none would stay or the one in use would go. */
export async function throwAway(names: readonly string[]): Promise<void> {
  try {
    const all = await ProjectRepo.getAllProjectNames()
    const isAnyLeft = all.some(name => !names.includes(name))
    if (!isAnyLeft || names.includes(CurrentProfile.Project.Name)) {
      throw new Error('The last project and the one in use stay')
    }
    logInfo(`Selected Projects are deleted.${names}`)
    await recycleProjects(names)
  } catch (error) {
    logError(`Not all projects are deleted: ${names}`, LogCategory.DATABASE, error)
    throw error
  }
}
