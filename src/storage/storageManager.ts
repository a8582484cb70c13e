import { ActionFileType as Kind, type Role } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logInfo, reportFailure } from '../core/log'
import { Name } from '../core/names'
import type {
  AnyTestResult,
  CloudUserEntry,
  LabelModel,
  ProjectProfileModel,
  SettingInfoModel,
} from '../core/records'
import { strings } from '../i18n/strings'
import type { FileEntry } from '../platform/files'
import { oneAtATime } from '../platform/oneAtATime'
import {
  type ConvertedData,
  checksumOf,
  convertJobToProfile,
  convertProfileToJob,
  createResultEnvelope,
  type Envelope,
} from './envelopes'
import { type FileChanger, FileStep, MarvexFileManager } from './fileManager'
import {
  copies,
  csvFilePlaces,
  deletablePlaces,
  filePlaces,
  givenName,
  itemPlaces,
  listedFiles,
  listedFolders,
  madeFolders,
  moves,
  readableCsvKinds,
  recycledFilePlaces,
  storedName,
  testedPlaces,
} from './filePlaces'
import {
  hasValidInspectionChecksum,
  type InspectionSet,
  inspectionIn,
  inspectionSetOf,
  inspectionSlots,
} from './inspectionSets'
import { Extension, FileType, type ParentModal } from './paths'
import { pathSegment } from './segments'
import { readUsers, writeUsers } from './usersFile'

/** What a project says about itself, apart from its jobs. */
export interface StoredProjectSettings {
  createdBy: string
  IsLock: boolean
  IsLocal: boolean
  doNotSync: boolean
  Users: Record<string, Role>
  projectId: string
  projectModificationTime: number
  /** Marks the organisation for whose folder it was made; missing before the first sync. */
  organisation?: string
}

/** The label of a job's next result. */
export interface StoredLabel {
  CurrentLabel: string
  /** Its place in the job's list, in which a label may come more than once. */
  Position?: number
}

interface StoredData {
  [Kind.PROJECTSETTING]: StoredProjectSettings
  [Kind.JOBSETTING]: ProjectProfileModel
  [Kind.LABELSCHEME]: LabelModel
  [Kind.LABELS]: string[]
  [Kind.CURRENTLABEL]: StoredLabel
  [Kind.SETTINGS]: SettingInfoModel
  [Kind.TESTRESULT]: AnyTestResult
  [Kind.USERS]: CloudUserEntry[]
}
type Stored<K> = K extends keyof StoredData ? StoredData[K] : unknown

/** Type word and version of each envelope. */
const envelopes: Partial<Record<Kind, readonly [type: string, version: number]>> = {
  [Kind.PROJECTSETTING]: [FileType.Projectsettings, 2],
  [Kind.JOBSETTING]: [FileType.Profile, 1],
  [Kind.LABELS]: [FileType.Labels, 1],
  [Kind.CURRENTLABEL]: [FileType.Labels, 1],
  [Kind.LABELSCHEME]: [FileType.Labels, 1],
  [Kind.SETTINGS]: [FileType.Settings, 1],
  [Kind.SERVICEACCOUNTFILE]: [FileType.ServiceAccount, 1],
  [Kind.QUEUELOGMANAGERFILE]: [FileType.QueueLog, 1],
  [Kind.CLOUDIDFile]: [FileType.CloudID, 1],
}

type Places = Partial<Record<Kind, (context: ParentModal) => string>>

/** Callers tell a kind that an operation does not know from a failure by the plain `false`. */
async function pathOf(places: Places, kind: Kind, context: ParentModal): Promise<string> {
  const place = places[kind]
  if (!place) throw false
  return place(context)
}

const corruptedResult = (): Error =>
  new Error(strings.Alert.SOMETHINGWENTWRONGTESTRESULTFILEISCORRUPTED)

function checkResult(text: string): void {
  const { Data, Checksum }: Envelope = JSON.parse(text)
  if (checksumOf(Data) !== Checksum) throw corruptedResult()
}

const recreating = oneAtATime()

/** The app's typed file store. A context is read when an operation is called, not later. */
export class StorageManager {
  /** `changer` takes the files of which this store knows no kind. */
  constructor(readonly changer: FileChanger = MarvexFileManager) {}

  /** For results `inspection` goes into the same file, under a checksum of its own. */
  async writeFile(
    data: unknown,
    kind: Kind,
    context: ParentModal,
    keepModificationTime = false,
    inspection?: unknown,
  ): Promise<true> {
    const { Name: schemeName, ID } = (data ?? {}) as { Name?: string; ID?: string }
    const path = await pathOf(filePlaces, kind, {
      ...context,
      ...(kind === Kind.LABELSCHEME && { LabelSchemeName: schemeName }),
      ...(kind === Kind.TESTRESULT && { TestResultName: ID }),
      ...(kind === Kind.QUEUELOGMANAGERFILE && {
        QueueLog: pathSegment(context.QueueLog) + Extension.JSON,
      }),
    })
    try {
      if (kind === Kind.USERS) {
        await writeUsers(data as CloudUserEntry[], this.changer)
      } else if (kind === Kind.TESTRESULT) {
        await this.changer.writeFile(path, createResultEnvelope(data, inspection))
      } else {
        if (kind === Kind.JOBSETTING && !keepModificationTime) {
          const now = Date.now()
          Object.assign(data as ProjectProfileModel, { ModifiedOn: now, jobModificationTime: now })
        }
        const [Type, Version] = envelopes[kind]!
        const Data = convertProfileToJob(data, kind)
        await this.changer.writeFile(path, { Version, Type, Data })
      }
      return true
    } catch (error) {
      throw new Error(`error write file in storage manager :::::::::::::${error}`, { cause: error })
    }
  }

  async writeFileCSV(text: string, kind: Kind, context: ParentModal): Promise<true> {
    await this.changer.writeText(await pathOf(csvFilePlaces, kind, context), text)
    return true
  }

  async readFile<K extends Kind>(kind: K, context: ParentModal): Promise<Stored<K>> {
    const asCalled = { ...context }
    const path = await pathOf({ ...filePlaces, ...recycledFilePlaces }, kind, asCalled)
    return (await this.readData(kind, path, asCalled)) as Stored<K>
  }

  /**
   * Undefined for a file that is missing or broken; the broken text stays beside it. A read that fails
   * says nothing about the file, and rejects.
   */
  async readIfSound<K extends Kind>(kind: K, context: ParentModal): Promise<Stored<K> | undefined> {
    const path = await pathOf(filePlaces, kind, context)
    if (!(await MarvexFileManager.folderExists(path))) return undefined
    const text = await MarvexFileManager.readFile(path)
    try {
      const { Data } = convertJobToProfile(text, kind)
      if (Data) return Data as Stored<K>
    } catch {
      // No JSON, as after a phone that died while it wrote.
    }
    await MarvexFileManager.writeText(`${path}.broken`, text)
    return undefined
  }

  private async readData(kind: Kind, path: string, context: ParentModal) {
    if (kind === Kind.USERS) return readUsers()
    if (kind === Kind.PROJECTSETTING) return this.readProjectSettings(context)
    if (kind === Kind.TESTRESULT) return this.readResult(path, context.TestResultName)
    return convertJobToProfile(await MarvexFileManager.readFile(path), kind).Data
  }

  private async readResult(path: string, TestResultName = '') {
    const text = await MarvexFileManager.readFile(path)
    if (TestResultName.startsWith(`${FileType.DeviceTypeInspectionOnly}1`)) {
      const inspection = this.parseInspectionData(text)
      if (!inspection) throw corruptedResult()
      return inspection
    }
    checkResult(text)
    return convertJobToProfile(text, Kind.TESTRESULT).Data
  }

  private async readProjectSettings({ ProjectName = '' }: ParentModal) {
    const read = () => this.readIfSound(Kind.PROJECTSETTING, { ProjectName })
    // Calls at the same time get the same identity.
    return (
      (await read()) ??
      recreating(async () => (await read()) ?? this.recreateProjectSettings(ProjectName))
    )
  }

  private async recreateProjectSettings(ProjectName: string): Promise<StoredProjectSettings> {
    logInfo(
      `READING PROJECTSETTINGS FILE BUT NOT FOUND, RETURNING DEFAULT PROJECTSETTINGS For::${ProjectName}`,
    )
    const settings: StoredProjectSettings = {
      createdBy: '-',
      IsLock: false,
      IsLocal: true,
      doNotSync: false,
      Users: {},
      projectId: newIdentity(),
      projectModificationTime: Date.now(),
    }
    // A file would bring a deleted project back.
    if (!(await this.folderExists(Kind.PROJECTSETTING, { ProjectName }))) return settings
    try {
      await this.writeFile(settings, Kind.PROJECTSETTING, { ProjectName })
    } catch (error) {
      logInfo(`ERROR IN PROJECT SETTING INFO CREATION::${error}`)
      throw error
    }
    logInfo(`Re-Created ProjectSettings With Id:: ${settings.projectId}, Name:: ${ProjectName}`)
    return settings
  }

  /** The text of a table, or the whole envelope of any other file. */
  readFileAllContent(
    kind: typeof Kind.CABLE | typeof Kind.CONNECTOR | typeof Kind.LIMIT_CERTIFICATION,
    context: ParentModal,
  ): Promise<string>
  readFileAllContent<K extends Kind>(
    kind: K,
    context: ParentModal,
  ): Promise<Envelope<ConvertedData<K>>>
  async readFileAllContent(kind: Kind, context: ParentModal): Promise<unknown> {
    const isCsv = readableCsvKinds.includes(kind)
    const withContent: readonly Kind[] = [
      Kind.PROJECTSETTING,
      Kind.JOBSETTING,
      Kind.LABELSCHEME,
      Kind.SETTINGS,
      Kind.TESTRESULT,
    ]
    if (!isCsv && !withContent.includes(kind)) throw false
    const path = await pathOf(isCsv ? csvFilePlaces : filePlaces, kind, context)
    const text = await MarvexFileManager.readFile(path)
    if (isCsv) return text
    if (kind === Kind.TESTRESULT) checkResult(text)
    return convertJobToProfile(text, kind)
  }

  /**
   * Writes a changed result under its new `ID`, here or in another job. What else its file holds, such
   * as the pictures of end faces, stays with it.
   */
  async rewriteResult(
    source: ParentModal,
    target: ParentModal,
    change: (result: AnyTestResult) => AnyTestResult,
  ): Promise<void> {
    const text = await MarvexFileManager.readFile(await pathOf(filePlaces, Kind.TESTRESULT, source))
    checkResult(text)
    const changed = change(convertJobToProfile(text, Kind.TESTRESULT).Data)
    const context = { ...target, TestResultName: changed.ID }
    const document: Envelope = JSON.parse(text)
    await this.changer.writeFile(await pathOf(filePlaces, Kind.TESTRESULT, context), {
      ...document,
      ...createResultEnvelope(changed, undefined, inspectionIn(document)),
    })
  }

  /** The result's text when it carries inspection records. */
  async readInspectionSource(context: ParentModal): Promise<string | undefined> {
    try {
      const path = await pathOf(filePlaces, Kind.TESTRESULT, context)
      const text = await MarvexFileManager.readFile(path)
      return /"InspectionData"/.test(text) && /"Data_[12]_[12]"\s*:/.test(text) ? text : undefined
    } catch {
      // A result that is not there has no inspection either.
      return undefined
    }
  }

  /** Undefined when there are no records, or when they were changed outside the app. */
  parseInspectionData(text: string | undefined): InspectionSet | undefined {
    if (!text) return undefined
    try {
      const document: Envelope = JSON.parse(text)
      const records = inspectionSetOf(document)
      if (!records || !hasValidInspectionChecksum(document)) return undefined
      return inspectionSlots.some(slot => records[slot]) ? records : undefined
    } catch {
      logInfo('COULD NOT PARSE INSPECTION DATA')
      return undefined
    }
  }

  // Folders and whole files

  async renameFileOrFolder(kind: Kind, context: ParentModal, newName: string): Promise<void> {
    const path = await pathOf(itemPlaces, kind, context)
    const folder = path.slice(0, path.lastIndexOf('/') + 1)
    await this.changer.moveFileOrFolder(path, folder + storedName(kind, newName))
  }

  async deleteFileOrFolder(kind: Kind, context: ParentModal): Promise<void> {
    await this.changer.deleteFileOrFolder(await pathOf(deletablePlaces, kind, context))
  }

  async folderExists(kind: Kind, context: ParentModal): Promise<boolean> {
    return MarvexFileManager.folderExists(await pathOf(testedPlaces, kind, context))
  }

  async makeFolder(kind: Kind, context: ParentModal): Promise<void> {
    await MarvexFileManager.makeFolder(await pathOf(madeFolders, kind, context))
  }

  async getFolderList(kind: Kind, context: ParentModal): Promise<FileEntry[]> {
    return MarvexFileManager.getFolderList(await pathOf(listedFolders, kind, context))
  }

  /** Results and label schemes are listed under the names that they were given. */
  async getFileList(kind: Kind, context: ParentModal): Promise<FileEntry[]> {
    const files = await MarvexFileManager.getFileList(await pathOf(listedFiles, kind, context))
    return files
      .filter(({ name }) => kind !== Kind.TESTRESULT || name !== Name.CloudIDFile)
      .map(file => ({ ...file, name: givenName(kind, file.name) }))
  }

  async moveFileOrFolder(kind: Kind, source: ParentModal, target: ParentModal): Promise<void> {
    const places = moves[kind]
    if (!places) throw false
    const [from, to] = places
    const move = this.changer.moveFileOrFolder(from(source), to(target))
    await reportFailure('ERROR IN MOVE DATA STORAGE MANAGER::', move)
  }

  async copyFileOrFolder(kind: Kind, source: ParentModal, target: ParentModal): Promise<void> {
    const places = copies[kind]
    if (!places) throw false
    const [from, to] = places
    const copy = this.changer.copyFile(from(source), to(target))
    await reportFailure('ERROR IN MOVE DATA STORAGE MANAGER::', copy)
  }
}

/**
 * Makes the changes that the work asks of its store together, once it ends: all or none, also when the
 * app ends in between. Work that fails changes nothing. New folders are made at once.
 */
export async function inOneStep<T>(work: (storage: StorageManager) => Promise<T>): Promise<T> {
  const step = new FileStep()
  const result = await work(new StorageManager(step))
  await step.make()
  return result
}
