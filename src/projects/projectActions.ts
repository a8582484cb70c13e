// What is done with projects: new ones, copies, other names, and the way to the recycle bin.
import { LogCategory } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { logError, logInfo, toJson } from '../core/log'
import type { CopyWatch } from '../repositories/copying'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { recycleProjects } from '../repositories/recycling'
import type { Rename } from '../repositories/renaming'
import { findFaultOfName, type NameFault } from '../storage/fileNames'
import { followRename } from './currentJob'
import { restoreJob } from './restoreJob'

/** Why a project cannot be called so. */
export const findNameFault = async (name: string): Promise<NameFault | undefined> =>
  findFaultOfName(name, await ProjectRepo.getAllProjectNames())

/** Makes an empty project. */
export async function addProject(name: string): Promise<void> {
  try {
    await ProjectRepo.createProject({ Name: name }, {}, { isQueued: true })
  } catch (error) {
    logError('The project is not created', LogCategory.DATABASE, error)
    throw error
  }
  logInfo(`Create new project name.${name}`, LogCategory.DATABASE)
}

/** A job that has lost its record comes back first: a copy needs it. */
export async function copyProjectAs(
  newName: string,
  sourceName: string,
  hasResults: boolean,
  watch: CopyWatch,
): Promise<void> {
  try {
    for (const { record, ...path } of await ProfileRepo.listAll(sourceName)) {
      if (!record) await restoreJob(path)
    }
    await ProfileRepo.copyProject(newName, sourceName, hasResults, watch)
    logInfo(`Copy project successfully${sourceName}`, LogCategory.DATABASE)
    logInfo(`Copy job successfully${sourceName}`, LogCategory.DATABASE)
  } catch (error) {
    logError('ERROR IN PROJECT IS NOT COPY', LogCategory.DATABASE, error)
    throw error
  }
}

/**
 * Renames a project or a job, and has what the app remembers by name follow. Rejects when there is none
 * of the old name or it could not be renamed; nothing has changed then.
 */
export async function renameAndFollow(rename: Rename, work: () => Promise<boolean>): Promise<void> {
  try {
    if (!(await work())) throw new Error(`There is no ${Object.values(rename.from).join(', ')}`)
  } catch (error) {
    logError(`Not renamed: ${toJson(rename)}`, LogCategory.DATABASE, error)
    throw error
  }
  await followRename(rename).catch(error =>
    logError('The last used jobs are not remembered', LogCategory.ACTION, error),
  )
}

export async function renameProject(newName: string, oldName: string): Promise<void> {
  const rename = { from: { ProjectName: oldName }, to: { ProjectName: newName } }
  await renameAndFollow(rename, () => ProjectRepo.update_proName(newName, oldName))
  logInfo(`Project rename successfully${oldName}`, LogCategory.DATABASE)
  if (CurrentProfile.Project.Name === newName) {
    const text = `After project name rename get job.${CurrentProfile.ProfileName}`
    logInfo(text, LogCategory.DATABASE)
  }
}

/** Moves a project to the recycle bin, unless it is the last one. The one in use stays, too. */
export async function throwAway(name: string): Promise<void> {
  const all = await ProjectRepo.getAllProjectNames()
  if (all.every(other => other === name)) throw new Error('The last project stays')
  await recycleProjects([name])
  logInfo(`${name} Project is Moved To RecycleBin`, LogCategory.DATABASE)
}
