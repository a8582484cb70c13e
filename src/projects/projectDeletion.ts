import { LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { logInfo } from '../core/log'
import { ProjectRepo } from '../repositories/projectRepo'
import { recycleProjects } from '../repositories/recycling'

/** Moves a project to the recycle bin, unless it is the last one or in use. */
export async function throwAway(name: string): Promise<void> {
  const all = await ProjectRepo.getAllProjectNames()
  if (name === CurrentProfile.Project.Name || all.every(other => other === name)) {
    throw new Error('The last project and the one in use stay')
  }
  await recycleProjects([name])
  logInfo(`${name} Project is Moved To RecycleBin`, LogCategory.DATABASE)
}
