// A delivered project is packed into one archive on the phone, and comes back whole. Projects that go to
// another computer are packed into one file.
import { ActionFileType, UserAction } from '../core/constants'
import { newIdentity } from '../core/identity'
import { platform } from '../platform/platform'
import { listTree, packZip, unpackZip, type ZipWatch } from '../platform/zip'
import { inApp, MarvexFileManager } from '../storage/fileManager'
import { findFreeEnding } from '../storage/fileNames'
import { itemPlaces } from '../storage/filePlaces'
import { Extension, Path } from '../storage/paths'
import { pathSegment } from '../storage/segments'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { listResults, makeOutOfSight } from './copying'
import { discardExports, placeOfExport } from './exports'
import { changeJobInTurn, listJobs, readSoundRecords } from './jobFiles'
import { refuseInUse } from './jobsInUse'
import { listProjectIdentities } from './projectRepo'
import { changeSettingsInTurn, readProjectSettings } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { folderDeletion } from './recycling'

const { JOBSETTING, PROJECTSETTING } = ActionFileType
const { CREATE_CLOUD_JOB, CREATE_CLOUD_PROJECT, DELETE_CLOUD_PROJECT, UPLOAD_TEST_RESULT } =
  UserAction

const folderOf = (ProjectName: string): string => itemPlaces[PROJECTSETTING]!({ ProjectName })
const archiveOf = (name: string): string =>
  `${Path.ProjectArchive}/${pathSegment(name)}${Extension.ZIP}`

const treeOf = (ProjectName: string, name?: string) =>
  listTree(platform.files, inApp(folderOf(ProjectName)), name)

/** The names of the archived projects. */
export async function listArchives(): Promise<string[]> {
  const files = await MarvexFileManager.getFileList(Path.ProjectArchive)
  return files.flatMap(({ name }) => /^(.+)\.zip$/s.exec(name)?.[1] ?? [])
}

/** Tests are saved and settings changed before or after all of it. */
const moveInOneStep = <T>(move: (storage: StorageManager) => Promise<T>): Promise<T> =>
  changeJobInTurn(() => changeSettingsInTurn(() => inOneStep(move)))

/** An archived project of the same name stays as it is. */
async function findFreeArchive(name: string): Promise<string> {
  const isTaken = (ending: string) => MarvexFileManager.folderExists(archiveOf(name + ending))
  return archiveOf(name + (await findFreeEnding(isTaken)))
}

/** How often a project is packed into which tests are being saved. */
const TRIES = 3

/** Puts an archive in the place of a project. */
export const archiveProject = (ProjectName: string, watch: ZipWatch = {}): Promise<void> =>
  makeOutOfSight(async hidden => {
    const [folder, packed] = [folderOf(ProjectName), `${folderOf(hidden)}/packed${Extension.ZIP}`]
    refuseInUse({ ProjectName })
    for (let tries = 0; tries < TRIES; tries++) {
      const sources = await treeOf(ProjectName)
      await packZip(platform.files, sources, inApp(packed), watch)
      const isDone = await moveInOneStep(async storage => {
        watch.signal?.throwIfAborted()
        refuseInUse({ ProjectName })
        // What has been saved meanwhile would be lost.
        if (JSON.stringify(await treeOf(ProjectName)) !== JSON.stringify(sources)) return false
        await storage.changer.deleteFileOrFolder(folder)
        await storage.changer.moveFileOrFolder(packed, await findFreeArchive(ProjectName))
        await queueChange(folderDeletion(DELETE_CLOUD_PROJECT, folder), storage)
        return true
      })
      if (isDone) return
    }
    throw new Error('The project is being changed all the time')
  })

/**
 * Has the cloud, which has deleted the project with all in it, get everything anew. Until then it counts
 * as on this phone only, or the next sync would take it for deleted in the cloud.
 */
async function announce(storage: StorageManager, hidden: string, ProjectName: string) {
  const settings = await readProjectSettings(hidden)
  const isTaken = (await listProjectIdentities()).includes(settings.projectId)
  const projectId = isTaken ? newIdentity() : settings.projectId
  const project = { ...settings, IsLocal: true, projectId }
  await storage.writeFile(project, PROJECTSETTING, { ProjectName })
  await queueChange(fileChange(CREATE_CLOUD_PROJECT, { ProjectName }), storage)
  const jobs = await listJobs(hidden)
  const records = await readSoundRecords(jobs)
  for (const [index, source] of jobs.entries()) {
    const job = { ...source, ProjectName }
    const record = records[index]
    if (record) {
      const Project = { ...record.Project, Name: ProjectName }
      await storage.writeFile({ ...record, IsLocal: true, Project }, JOBSETTING, job, true)
      await queueChange(fileChange(CREATE_CLOUD_JOB, job), storage)
    }
    for (const TestResultName of await listResults(source)) {
      await queueChange(fileChange(UPLOAD_TEST_RESULT, { ...job, TestResultName }), storage)
    }
  }
}

/** False when there is a project of that name, which stays as it is. */
export const unarchiveProject = (ProjectName: string, watch: ZipWatch = {}): Promise<boolean> =>
  makeOutOfSight(async hidden => {
    const [folder, archive] = [folderOf(ProjectName), archiveOf(ProjectName)]
    if (await MarvexFileManager.folderExists(folder)) return false
    await unpackZip(platform.files, inApp(archive), inApp(folderOf(hidden)), watch)
    await moveInOneStep(async storage => {
      watch.signal?.throwIfAborted()
      await storage.changer.moveFileOrFolder(folderOf(hidden), folder)
      await announce(storage, hidden, ProjectName)
      await storage.changer.deleteFileOrFolder(archive)
    })
    return true
  })

// Export

/** Answers the path of a file that holds the projects, among the phone's files. */
export const exportProjects = (
  names: readonly string[],
  fileName: string,
  watch: ZipWatch = {},
): Promise<string> =>
  makeOutOfSight(async hidden => {
    const exported = placeOfExport(fileName)
    const packed = `${folderOf(hidden)}/packed${Extension.ZIP}`
    const trees = await Promise.all(names.map(name => treeOf(name, `${folderOf(name)}/`)))
    await packZip(platform.files, trees.flat(), inApp(packed), watch)
    await discardExports()
    await MarvexFileManager.moveFileOrFolder(packed, exported)
    return inApp(exported)
  })
