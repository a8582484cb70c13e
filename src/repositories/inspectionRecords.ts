// The analysed end faces of a label lie in its fiber result, or in a file of their own as long as
// the label has not been tested.
import {
  ActionFileType,
  QueueActionType,
  QueueLogFlags,
  Status,
  UserAction,
} from '../core/constants'
import type { ProjectProfileModel } from '../core/records'
import { normalizeEpochSeconds } from '../core/times'
import { checksumOf, type Envelope } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces, givenName, listedFiles } from '../storage/filePlaces'
import {
  type End,
  hasValidInspectionChecksum,
  type InspectionRecord,
  type InspectionSet,
  inspectedEnds,
  inspectionSetOf,
  inspectionSlots,
  slotOf,
} from '../storage/inspectionSets'
import { Extension, FileType } from '../storage/paths'
import { RememberedNames } from '../storage/rememberedNames'
import { StorageManager } from '../storage/storageManager'
import {
  changeJobInTurn,
  isInspectionOnly,
  type JobPath,
  pathOfJob,
  type ResultPath,
} from './jobFiles'
import { saveInOneStep } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { bringTestedJob } from './recycleBin'
import {
  generateInspectionName,
  parseFileName,
  removeFileExtension,
  withInspectionPrefix,
} from './resultNames'

const INSPECTION_RESULT_TYPE = 'Inspection Test Result'

interface LabelOptions {
  /** Whose label it is. By now it may have another name, or have been thrown away, and then comes back. */
  testedJob?: ProjectProfileModel
}

interface SaveOptions extends LabelOptions {
  /** 1 or 2. */
  fiberNo?: number
  /** 1 or 2. */
  fiberEnd?: number
  /** Milliseconds since the epoch. */
  timestampMs?: number
}

interface FoundFile {
  path: ResultPath
  document: Envelope
}

/** Of a label without a test. */
interface StandaloneInspection {
  /** More than one where phones have exchanged theirs, or one has come back from the recycle bin. */
  paths: ResultPath[]
  records: InspectionSet
}

const isBlank = (...names: string[]): boolean => names.some(name => !name.trim())

const jobNow = (ProjectName: string, ProfileName: string, job?: ProjectProfileModel): JobPath =>
  job ? pathOfJob(job) : { ProjectName, ProfileName }

const placeOf = (path: ResultPath): string => filePlaces[ActionFileType.TESTRESULT]!(path)

const withInspections: readonly string[] = [
  FileType.DeviceTypeFiber,
  FileType.DeviceTypeFiberWithInspection,
  FileType.DeviceTypeInspectionOnly,
]

async function listNames(job: JobPath): Promise<string[]> {
  const files = await new StorageManager().getFileList(ActionFileType.TESTRESULT, job)
  return files.map(({ name }) => name)
}

/** Each result that is saved asks for them. */
const standaloneNames = new RememberedNames(`${FileType.DeviceTypeInspectionOnly}1`)

async function listStandaloneNames(job: JobPath): Promise<string[]> {
  const names = await standaloneNames.list(listedFiles[ActionFileType.TESTRESULT]!(job))
  return names.map(name => givenName(ActionFileType.TESTRESULT, name))
}

/** Those files of a label that can hold an inspection, the newest first. */
function filesOf(label: string, job: JobPath, names: readonly string[]): ResultPath[] {
  return names
    .flatMap(name => {
      const [result] = name.endsWith(Extension.JSON) ? parseFileName([name]) : []
      const isWanted =
        result?.LabelName.trim() === label.trim() && withInspections.includes(result.DeviceType)
      return isWanted ? [{ name, time: Number(result.TimeStamp) || 0 }] : []
    })
    .toSorted((left, right) => right.time - left.time)
    .map(({ name }) => ({ ...job, TestResultName: removeFileExtension(name) }))
}

/** Undefined for a file that is broken, or whose records were changed outside the app. */
async function open(path: ResultPath): Promise<FoundFile | undefined> {
  const text = await MarvexFileManager.readFile(placeOf(path))
  try {
    const document: Envelope = JSON.parse(text)
    return hasValidInspectionChecksum(document) ? { path, document } : undefined
  } catch {
    return undefined
  }
}

const isAlone = ({ path }: FoundFile): boolean => isInspectionOnly(path.TestResultName)

/**
 * What the next record of a label joins: its newest result, and what was inspected without a test. It
 * rejects when the phone cannot tell: a further file would hide the records that are there.
 */
async function findCurrent(job: JobPath, label: string): Promise<FoundFile[]> {
  const files = filesOf(label, job, await listNames(job))
  const newest = files.find(({ TestResultName }) => !isInspectionOnly(TestResultName))
  const wanted = files.filter(path => path === newest || isInspectionOnly(path.TestResultName))
  const found = await Promise.all(wanted.map(open))
  return found.filter(file => file !== undefined)
}

/** What cannot be read just now stays where it is, and holds up no result. */
async function findStandalone(job: JobPath, label: string): Promise<FoundFile[]> {
  const names = await listStandaloneNames(job).catch(() => [])
  const files = filesOf(label, job, names)
  const found = await Promise.all(files.map(path => open(path).catch(() => undefined)))
  return found.filter(file => file !== undefined)
}

const timeOf = (record: InspectionRecord): number => normalizeEpochSeconds(record.timestamp) ?? 0

/** Of an end face that was looked at again the last picture counts, wherever it lies. */
function joinRecords(files: readonly FoundFile[]): InspectionSet {
  const [first = {}, ...others] = files.flatMap(({ document }) => inspectionSetOf(document) ?? [])
  const joined: InspectionSet = { ...first }
  for (const records of others) {
    for (const slot of inspectionSlots) {
      const [known, other] = [joined[slot], records[slot]]
      if (other && (!known || timeOf(other) > timeOf(known))) joined[slot] = other
    }
  }
  return joined
}

/** What needs a look counts more than what passed. */
function verdictOf(records: InspectionSet): Status {
  const verdicts = inspectionSlots.map(slot => records[slot]?.verdict?.overall)
  if (verdicts.includes('FAIL')) return Status.FAIL
  return verdicts.includes('PASS') && !verdicts.includes('INFO') ? Status.PASS : Status.INFO
}

async function remove(path: ResultPath, storage: StorageManager): Promise<void> {
  await storage.deleteFileOrFolder(ActionFileType.TESTRESULT, path)
  const flags = [QueueLogFlags.HARD_DELETE]
  const change = fileChange(UserAction.UPLOAD_TEST_RESULT, path, QueueActionType.DELETED, flags)
  await queueChange(change, storage)
}

/**
 * What is asked of a module of the phone that keeps inspections itself. There is none: all of them lie in
 * the app's own files.
 */
const withoutModule = {
  isAvailable: () => false,
  startTest: async () => false,
  hasInspection: async () => false,
  readFiberResult: async () => null,
  readInspectionSummary: async () => null,
  readInspectionImage: async () => null,
  openResult: async () => 'STORAGE_UNAVAILABLE',
  showDetails: async () => 'STORAGE_UNAVAILABLE',
} as const

/** None of these rejects: their answers tell what became of the records. */
export const FiberInspectionRecords = {
  ...withoutModule,

  /** Answers the name of the file that now holds the record, or null when it was not saved. */
  async saveInspectionRecord(
    project: string,
    job: string,
    label: string,
    record: InspectionRecord | null | undefined,
    { fiberNo = 1, fiberEnd = 1, timestampMs = Date.now(), testedJob }: SaveOptions = {},
  ): Promise<string | null> {
    if (isBlank(project, job, label) || !record) return null
    const store = async (storage: StorageManager): Promise<string> => {
      if (testedJob) await bringTestedJob(storage, testedJob)
      const jobPath = jobNow(project, job, testedJob)
      const files = await findCurrent(jobPath, label)
      const result = files.find(file => !isAlone(file))
      const records: InspectionSet = {
        ...joinRecords(files),
        job: { project: jobPath.ProjectName, job: jobPath.ProfileName, label },
        [slotOf([fiberNo, fiberEnd])]: { ...record, FiberNo: fiberNo, FiberEnd: fiberEnd },
      }
      const name = result
        ? withInspectionPrefix(result.path.TestResultName)
        : generateInspectionName(label, verdictOf(records), timestampMs)
      const path = { ...jobPath, TestResultName: name }
      await storage.changer.writeFile(placeOf(path), {
        ...(result ?? files[0])?.document,
        ...(!result && { Version: 3, Type: INSPECTION_RESULT_TYPE }),
        InspectionData: records,
        inspectionChecksum: checksumOf(records),
      })
      await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path), storage)
      for (const { path: old } of files) {
        if (old.TestResultName !== name) await remove(old, storage)
      }
      return name + Extension.JSON
    }
    // In turn: a result that is being stored may take the same records along.
    return changeJobInTurn(() => saveInOneStep(store)).catch(() => null)
  },

  /** The ends that a further save would replace. */
  async occupiedRecordSlots(
    project: string,
    job: string,
    label: string,
    { testedJob }: LabelOptions = {},
  ): Promise<End[]> {
    if (isBlank(project, job, label)) return []
    const path = jobNow(project, job, testedJob)
    const records = joinRecords(await findCurrent(path, label).catch(() => []))
    return inspectedEnds.filter(end => slotOf(end) in records)
  },

  /** The inspection that was made before the label was tested. */
  async readStandaloneInspection(
    project: string,
    job: string,
    label: string,
  ): Promise<StandaloneInspection | null> {
    if (isBlank(project, job, label)) return null
    const files = await findStandalone({ ProjectName: project, ProfileName: job }, label)
    const records = joinRecords(files)
    const hasRecord = inspectionSlots.some(slot => slot in records)
    return hasRecord ? { paths: files.map(({ path }) => path), records } : null
  },

  /** In the step in which its records move into a result. */
  async discardStandaloneInspection(
    { paths }: Pick<StandaloneInspection, 'paths'>,
    storage: StorageManager,
  ): Promise<void> {
    for (const path of paths) await remove(path, storage)
  },
}
