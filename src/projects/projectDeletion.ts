import { LogCategory } from '../core/constants'
import { logInfo } from '../core/log'
import { ProjectRepo } from '../repositories/projectRepo'
import { recycleProjects } from '../repositories/recycling'

/** Moves a project to the recycle bin, unless it is the last one. The one in use stays, too. */
export async function throwAway(name: string): Promise<void> {
  const all = await ProjectRepo.getAllProjectNames()
  if (all.every(other => other === name)) throw new Error('The last project stays')
  await recycleProjects([name])
  logInfo(`${name} Project is Moved To RecycleBin`, LogCategory.DATABASE)
}
