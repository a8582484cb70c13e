// One phone of a story: the app's own repositories and sync, on a disk of its own. Each phone loads this
// module anew, and with it all of the app.

import { ActionFileType, Role, UserAction } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { LoggerManager } from '../../core/logger'
import type { Files } from '../../platform/files'
import { setPlatform } from '../../platform/platform'
import { createMemoryFiles } from '../../platform/standIns/filesMemory'
import { createMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { copyProject, profileCopy } from '../../repositories/copying'
import { changeOperator, updateStartCable } from '../../repositories/correcting'
import { FiberInspectionRecords } from '../../repositories/inspectionRecords'
import { changeJobInTurn } from '../../repositories/jobFiles'
import { lockProject } from '../../repositories/locking'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { organisationMark } from '../../repositories/projectSettings'
import { fileChange } from '../../repositories/queuedFiles'
import {
  keepUploadsOnly,
  listAside,
  listWaitingChanges,
  queueChange,
  tryAgain,
} from '../../repositories/queueLog'
import { deleteRecycled, listRecycled, restoreRecycled } from '../../repositories/recycleBin'
import { recycleJobs, recycleProjects, recycleResults } from '../../repositories/recycling'
import { TriggerManager } from '../../repositories/syncState'
import { MarvexFileManager } from '../../storage/fileManager'
import { inOneStep } from '../../storage/storageManager'
import { CloudTree } from '../cloudTree'
import { runCycle } from '../cycle'
import { CloudError, type CloudFailure } from '../drives/cloudStore'
import { memberRights } from '../memberRights'
import { withOwner } from '../ownership/ownersStore'
import { listPhoneJobs, listPhoneProjects, type PhoneFolder } from '../phoneFolders'
import { followSession, MustWait, type SyncContext, SyncEnded } from '../syncContext'
import { SyncRecords } from '../syncRecords'
import type { MemoryCloud, Wire } from './memoryCloud'

/** Where the phone has a result. */
export interface Held {
  /**
   * Name of the result's file. The same result lying in two jobs gives two entries.
   */
  result: string
  /**
   * Project and job are given by identity. `SavedResults` compares them with the `projectId` and
   * `Id` that it reads from the settings in the cloud.
   */
  project: string
  job: string
  type: unknown
  text: string
}

/**
 * Lies beside "Marvex" and not in it, so that the whole data folder can be replaced by it.
 */
const BACKUP = 'Backup'

/**
 * The label "A" gives "F1$&A$&Pass$&3$&5$&1000". `labelOf` takes the second part, and the searches
 * below know results by the "F1" in front.
 */
const resultName = (label: string) => `F1$&${label}$&Pass$&3$&5$&1000`

/**
 * Calls that fail on a full disk. `remove` is not among them and still works then, while `apply`
 * is refused whatever its steps are.
 */
const writing: readonly (keyof Files)[] = ['write', 'append', 'makeFolder', 'copy', 'apply']

/**
 * Files that take their time now and then, so that something else can happen in between. `disk`: nothing is
 * written while it is full.
 */
function createSlowFiles(disk: { isFull: boolean }): Files {
  const files = createMemoryFiles()
  // One count for all methods together, so it depends on the order of all file calls which of them
  // waits.
  let count = 0
  return new Proxy(files, {
    get:
      (_, name: keyof Files) =>
      async (...args: unknown[]) => {
        // Thrown before the call is counted or passed on, so a refused write changes nothing on
        // the disk.
        if (disk.isFull && writing.includes(name)) throw new Error('ENOSPC')
        // Calls 3, 6, 9 and so on wait for a turn of the event loop, in which other work of the
        // test can run. It is a fixed pattern, not chance.
        if (++count % 3 === 0) await new Promise(resolve => setImmediate(resolve))
        return (files[name] as (...args: unknown[]) => unknown)(...args)
      },
  })
}

export interface PhoneOptions {
  /** Those of an organisation, in place of a simple rule about projects. */
  areRightsReal?: boolean
  /** The owner of the drive has it, and takes over what the others make. */
  isOwners?: boolean
  /** Hears what the app writes into its log. */
  tellLog?: (text: string) => void
}

export async function startPhone(
  cloud: MemoryCloud,
  name: string,
  { areRightsReal = false, isOwners = false, tellLog = () => {} }: PhoneOptions = {},
) {
  // Handed out with the phone, so that a story can fill the disk and free it again while the app
  // runs.
  const disk = { isFull: false }
  let pictures = 0
  const phone = createMemoryPlatform({ files: createSlowFiles(disk) })
  // Set on the prototype, so it reaches the loggers of this whole copy of the app. A second phone
  // in the same copy would take the log over.
  LoggerManager.prototype.Info = async (_, text) => tellLog(`   ${name} ${text}`)
  setPlatform(phone)
  const { files } = phone
  await files.makeFolder('Marvex/Projects')
  const email = `${name}@org`
  // Read anew by `signIn` and by the simple rights at each call, so that a switch of role counts
  // without a new start.
  let role: Role = Role.MANAGER
  // The current user gets the role as a value, so this has to run again after each change of it.
  const signIn = () =>
    setCurrentUser({ isLocal: false, Email: email, role, sharedfodlerurl: cloud.root })
  signIn()
  TriggerManager.TestResultDownload = true

  const simpleRights: SyncContext['rights'] = {
    // A manager may send everything, an operator all but the actions whose value ends in
    // "_PROJECT".
    maySend: async ({ UserAction: action }) => role === Role.MANAGER || !/_PROJECT$/.test(action),
    mayMakeProjects: () => role === Role.MANAGER,
    takeRole: async () => true,
    endRoles: () => {},
    mayReceiveResults: async () => true,
    maySendResults: async () => true,
  }
  const rights = areRightsReal ? memberRights : simpleRights

  /** The sync as it begins after a start of the app. */
  function startSync(wire: Wire, tell: (problem: string) => void = () => {}, drive = cloud) {
    const throughWire: Wire = async request => {
      try {
        return await wire(request)
      } catch (error) {
        // The cloud knows another copy of the app's classes.
        const { kind, message } = error as { kind: CloudFailure; message: string }
        // Made anew from this copy's class, or the `instanceof` below would not know it and an
        // ordinary failure of the cloud would break the story. Errors without a kind pass
        // unchanged.
        throw kind ? new CloudError(kind, message) : error
      }
    }
    // Writes in the name of the team, as no account is given. The owner's phone gets a second
    // store in the owner's name, over the same wire.
    const store = drive.connect(throughWire)
    const owner = isOwners
      ? { store: drive.connect(throughWire, drive.owner), team: drive.team }
      : undefined
    // Lives as long as this start of the sync and is shared by its cycles. Calling `startSync`
    // again makes a new tree and new records, as a restart does.
    const context: SyncContext = {
      root: drive.root,
      organisation: organisationMark()!,
      tree: new CloudTree(owner ? withOwner(store, owner.store) : store),
      owner,
      records: new SyncRecords(organisationMark()!),
      rights,
      confirm: followSession(),
      isSettled: false,
    }
    // Kept between the cycles of one start; a restart begins with none.
    const tries = new Map<number, number>()
    // Each call runs one cycle. It answers false after a failure that the sync has to live with,
    // and otherwise what `runCycle` answers.
    return () =>
      runCycle(context, tries).catch(error => {
        // Told of every failure, also of those that are swallowed below.
        tell(String(error))
        if (error instanceof CloudError || error instanceof SyncEnded) return false
        if (error instanceof MustWait) return false
        // The user has moved something at this very moment, or there is no room.
        if (/ENOENT|ENOSPC/.test(String(error))) return false
        // Whatever else goes wrong is passed on, so that the test fails and does not take it for a
        // bad connection.
        throw error
      })
  }

  const projects = () => ProjectRepo.getAllProjectNames()
  async function jobsIn(name: string) {
    // A project that is not on the phone has no jobs here; that is no error.
    const project = (await listPhoneProjects()).find(other => other.name === name)
    return project ? listPhoneJobs(project) : []
  }

  // What a user can do on the phone. Several acts look first whether the thing is there and the
  // new name is free, and answer false before writing anything if not.
  const acts = {
    async project(Name: string) {
      if ((await projects()).includes(Name)) return false
      const members = [0, 1, 2, 3, 4].map(number => [`phone${number}@org`, Role.OPERATOR])
      await ProjectRepo.createProject({ Name }, Object.fromEntries(members), { isQueued: true })
    },
    async job(Name: string, ProfileName: string, type: 'MMF' | 'LCU') {
      if (!(await projects()).includes(Name)) return false
      const job = copyTemplateJob(type)!
      const taken = await jobsIn(Name)
      if (taken.some(other => other.name === ProfileName)) return false
      // The template brings a project of its own, whose name has to give way to the chosen one.
      const Project = { ...job.Project, Name }
      await ProfileRepo.createProfile({ ...job, ProfileName, Project }, false, { isQueued: true })
    },
    test: (ProjectName: string, ProfileName: string, label: string) =>
      // Like every save: no rename comes in between.
      changeJobInTurn(async () => {
        // Read within the turn, so that the result carries the settings the job has at this
        // moment.
        const job = (await ProfileRepo.getDataWithProjectID_ex(ProjectName)).find(
          other => other.ProfileName === ProfileName,
        )
        if (!job) return false
        const ID = resultName(label)
        const path = { ProjectName, ProfileName, TestResultName: ID }
        const detail = { ...job, OperatorDetails: { userName: name, email } }
        // The result and its waiting upload are written together. Otherwise a failure in between
        // could leave a result that is never sent, or an upload without a file.
        await inOneStep(async storage => {
          const result = { ID, Id: label, IsLocal: true, ProjectProfileDetail: detail }
          await storage.writeFile(result, ActionFileType.TESTRESULT, path)
          await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path), storage)
        })
      }),
    /** Changes one field of a job's settings. */
    async edit(ProjectName: string, ProfileName: string, field: string, value: string) {
      // Settings are read again for each edit, and all fields but the one are written back as they
      // were found.
      const jobs = await ProfileRepo.getDataWithProjectID_ex(ProjectName)
      const job = jobs.find(other => other.ProfileName === ProfileName)
      if (!job) return false
      await ProfileRepo.createProfile({ ...job, [field]: value }, false, { isQueued: true })
    },
    lock: (project: string, isLocked: boolean) => lockProject(project, isLocked),
    renameProject: async (from: string, to: string) => {
      if ((await projects()).includes(to)) return false
      // The new name comes first, here as in the calls for renaming a job and for copying.
      return ProjectRepo.update_proName(to, from)
    },
    renameJob: async (project: string, from: string, to: string) => {
      if ((await jobsIn(project)).some(({ name }) => name === to)) return false
      return ProfileRepo.update_ProfileName(to, from, project)
    },
    // The call inside goes to the imported function of the same name, not back to this act.
    copyProject: async (from: string, to: string) =>
      !(await projects()).includes(to) && copyProject(to, from, true),
    copyJob: async (project: string, from: string, to: string) =>
      !(await jobsIn(project)).some(({ name }) => name === to) &&
      profileCopy(to, from, project, true),
    recycleProject: (project: string) => recycleProjects([project]),
    recycleJob: (project: string, job: string) => recycleJobs(project, [job]),
    recycleResult: (ProjectName: string, ProfileName: string, name: string) =>
      recycleResults({ ProjectName, ProfileName }, [name]),
    // Replaces the first "$&" part only: "F1$&A$&Pass" with label "B" becomes "F1$&B$&Pass". In a
    // replacement text "$$" stands for one dollar sign; a plain "$&" would put the matched old
    // label in again.
    relabel: (ProjectName: string, ProfileName: string, name: string, label: string) =>
      updateStartCable({ ProjectName, ProfileName }, name.replace(/\$&[^$]+/, `$$&${label}`), name),
    changeOperator: (ProjectName: string, ProfileName: string, name: string, operator: string) =>
      changeOperator({ ProjectName, ProfileName }, [name], operator),
    inspect: (ProjectName: string, ProfileName: string, label: string, fiberEnd = 1) => {
      // No two pictures are the same.
      const timestamp = Date.now() + ++pictures / 1000
      const record = { timestamp, verdict: { overall: 'PASS' } } as const
      const { saveInspectionRecord } = FiberInspectionRecords
      return saveInspectionRecord(ProjectName, ProfileName, label, record, { fiberEnd })
    },
    async restore(pick: <T>(items: readonly T[]) => T | undefined) {
      const ProjectName = pick(await listRecycled({}))
      if (!ProjectName) return false
      if (!(await projects()).includes(ProjectName)) {
        await restoreRecycled({}, [ProjectName])
        return `${ProjectName}`
      }
      const ProfileName = pick(await listRecycled({ ProjectName }))
      if (!ProfileName) return false
      const jobs = await jobsIn(ProjectName)
      if (!jobs.some(job => job.name === ProfileName)) {
        await restoreRecycled({ ProjectName }, [ProfileName])
        return `${ProjectName}/${ProfileName}`
      }
      const place = { ProjectName, ProfileName }
      // Project and job are both on the phone, so everything in the job's bin is restored, without
      // picking.
      const taken = await restoreRecycled(place, await listRecycled(place))
      return `${ProjectName}/${ProfileName}/* ${taken.length}`
    },
    /** Answers the results that are gone for good. */
    async deleteForGood(pick: <T>(items: readonly T[]) => T | undefined) {
      // The bin is compared before and after, because deleting a project or job takes along
      // results that were not picked. A name that is still somewhere in the bin does not count as
      // gone.
      const before = await readBin()
      const ProjectName = pick(await listRecycled({}))
      // The added undefined lets the whole project be picked even if it has jobs in the bin.
      const ProfileName = ProjectName && pick([...(await listRecycled({ ProjectName })), undefined])
      const place = { ProjectName, ProfileName }
      const name = ProfileName ? pick(await listRecycled(place)) : undefined
      // Only the deepest thing picked is deleted: a result, else its job, else the project.
      if (name) await deleteRecycled(place, [name])
      else if (ProfileName) await deleteRecycled({ ProjectName }, [ProfileName])
      else if (ProjectName) await deleteRecycled({}, [ProjectName])
      const after = await readBin()
      return before.filter(result => !after.includes(result))
    },
    /** Nobody can read any more which new result waits. */
    async damage(pick: <T>(items: readonly T[]) => T | undefined) {
      const path = `Marvex/QueueLogs/${pick(await listWaitingChanges())}`
      // If nothing waits, the path ends in "undefined"; no such file is found, and the empty text
      // leads to false below.
      const text = (await files.exists(path)) ? await files.readText(path) : ''
      if (!/"Created".*TestResults\/F1/.test(text)) return false
      // Twenty characters cut the entry off before its closing brace, so it no longer parses. The
      // path answered below comes from the text read before.
      await files.write(path, text.slice(0, 20))
      return JSON.parse(text).Data.Path as string
    },
    async backUp() {
      // There is one backup at a time. The old one goes first, so that none of its files remain
      // among the new.
      if (await files.exists(BACKUP)) await files.remove(BACKUP)
      await files.copy('Marvex', BACKUP)
    },
    /** Answers the results that only the present data have. The app has to start anew. */
    async restoreBackup() {
      // Undefined means that there was no backup; an empty list means that the backup has all
      // results too.
      if (!(await files.exists(BACKUP))) return undefined
      await keepUploadsOnly(BACKUP)
      // Both lists are needed before the swap, after which "Marvex" holds the old state. They are
      // compared by file name, so a result that only lies in another job is not reported.
      const before = await findResults('Marvex')
      const after = await findResults(BACKUP)
      // The move uses the backup up, so another restore needs a new `backUp` first. On a full disk
      // this fails and the present data stay.
      await files.apply([{ remove: 'Marvex' }, { move: BACKUP, to: 'Marvex' }])
      return before.filter(result => !after.includes(result))
    },
    async role() {
      role = role === Role.MANAGER ? Role.OPERATOR : Role.MANAGER
      signIn()
      // Comes after the new sign-in, so that what is tried again meets the new role.
      await tryAgain()
      return role
    },
  }

  async function findResults(folder: string): Promise<string[]> {
    const found: string[] = []
    for (const { path, isFolder, name: file } of await files.list(folder)) {
      // Goes through all folders below, so a result counts wherever it lies.
      if (isFolder) found.push(...(await findResults(path)))
      else if (/^FI?1/.test(file)) found.push(file)
    }
    return found
  }

  /** What is moved while it is read is read again. */
  async function readSteadily<T>(read: () => Promise<T>): Promise<T> {
    // Starts the whole read over, so no list is half from before a move and half from after it.
    // `read` has to look its paths up anew each time; otherwise it would ask for the lost one
    // without end.
    while (true) {
      try {
        return await read()
      } catch (error) {
        if (!/ENOENT/.test(String(error))) throw error
      }
    }
  }

  async function readHeld(): Promise<Held[]> {
    // Made within the call, so that a repeated read does not keep entries of the failed one.
    const held: Held[] = []
    for (const project of await listPhoneProjects()) {
      for (const job of await listPhoneJobs(project)) {
        for (const { name: result } of await MarvexFileManager.getFileList(
          `${job.path}/TestResults`,
        )) {
          const type = job.envelope.Data.JobType
          const text = await MarvexFileManager.readFile(`${job.path}/TestResults/${result}`)
          held.push({ result, project: project.identity, job: job.identity, type, text })
        }
      }
    }
    return held
  }

  /** Names of the results in the bin. */
  async function readBin(folder = 'RecycleBin'): Promise<string[]> {
    // A phone that has not deleted anything may have no bin yet.
    if (!(await MarvexFileManager.folderExists(folder))) return []
    const found = await MarvexFileManager.getFileList(folder)
    const folders = await MarvexFileManager.getFolderList(folder)
    // Folders with this prefix are left out with everything in them, at every depth.
    const below = folders.filter(({ name: below }) => !below.startsWith('LOCAL*P*DELETED_'))
    const inner = await Promise.all(below.map(({ name }) => readBin(`${folder}/${name}`)))
    // Other files in the bin, such as settings, do not match the pattern and are dropped.
    return [...found.map(({ name }) => name).filter(name => /^FI?1/.test(name)), ...inner.flat()]
  }

  async function find(part: string, folder = 'Marvex'): Promise<string[]> {
    const found: string[] = []
    for (const { path, isFolder, name: file } of await files.list(folder)) {
      // Folder names are not compared with the part, only searched through. The seven characters
      // cut off below are "Marvex/", so "Marvex/Projects/A/x" is answered as "Projects/A/x".
      if (isFolder) found.push(...(await find(part, path)))
      else if (file.includes(part)) found.push(path.slice(7))
    }
    return found
  }

  return {
    name,
    find: (part: string) => readSteadily(() => find(part)),
    files,
    disk,
    startSync,
    acts,
    readHeld: () => readSteadily(readHeld),
    readBin,
    listWaiting: listWaitingChanges,
    listAside,
    // New records for each call, apart from those that a running sync holds in its context.
    readRecords: () => new SyncRecords(organisationMark()!).organisationNow(),
    listProjects: () => readSteadily(listPhoneProjects),
    /** None when the project has gone. */
    listJobs: (project: PhoneFolder) => listPhoneJobs(project).catch(() => []),
  }
}

/**
 * Follows from what `startPhone` returns, so a new member needs no second declaration.
 * `SavedResults` imports it as a type only and thus does not load the app.
 */
export type SimulatedPhone = Awaited<ReturnType<typeof startPhone>>
