// The analysed end faces of a label lie in its fiber result, or in a file of their own as long as
// the label has not been tested.
import {
  ActionFileType,
  QueueActionType,
  QueueLogFlags,
  Status,
  UserAction,
} from '../core/constants'
import { platform } from '../platform/platform'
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
import { inOneStep, StorageManager } from '../storage/storageManager'
import { changeJobInTurn, isInspectionOnly, type JobPath, type ResultPath } from './jobFiles'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import {
  generateInspectionName,
  parseFileName,
  removeFileExtension,
  withInspectionPrefix,
} from './resultNames'

const INSPECTION_RESULT_TYPE = 'Inspection Test Result'

interface SaveOptions {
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
  path: ResultPath
  records: InspectionSet
}

const isBlank = (...names: string[]): boolean => names.some(name => !name.trim())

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

/** Those files of a label that can hold an inspection. */
function filesOf(label: string, job: JobPath, names: readonly string[]): ResultPath[] {
  return names.flatMap(name => {
    const [result] = name.endsWith(Extension.JSON) ? parseFileName([name]) : []
    const isWanted =
      result?.LabelName.trim() === label.trim() && withInspections.includes(result.DeviceType)
    return isWanted ? [{ ...job, TestResultName: removeFileExtension(name) }] : []
  })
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

/**
 * Where the label's next record goes. It rejects when the phone cannot tell: a second file would hide
 * the records that are there.
 */
async function findCurrent(job: JobPath, label: string): Promise<FoundFile | undefined> {
  const files = filesOf(label, job, await listNames(job))
  const path = files.find(({ TestResultName }) => !isInspectionOnly(TestResultName)) ?? files[0]
  return path && open(path)
}

/** What cannot be read just now stays where it is, and holds up no result. */
async function findStandalone(job: JobPath, label: string): Promise<FoundFile | undefined> {
  const names = await listStandaloneNames(job).catch(() => [])
  for (const path of filesOf(label, job, names)) {
    const found = await open(path).catch(() => undefined)
    if (found) return found
  }
  return undefined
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

/** None of these rejects: their answers tell what became of the records. */
export const FiberInspectionRecords = {
  /** Answers the name of the file that now holds the record, or null when it was not saved. */
  async saveInspectionRecord(
    project: string,
    job: string,
    label: string,
    record: InspectionRecord | null | undefined,
    { fiberNo = 1, fiberEnd = 1, timestampMs = Date.now() }: SaveOptions = {},
  ): Promise<string | null> {
    if (isBlank(project, job, label) || !record) return null
    const jobPath = { ProjectName: project, ProfileName: job }
    const store = async (storage: StorageManager): Promise<string> => {
      const current = await findCurrent(jobPath, label)
      const records: InspectionSet = {
        ...(current && inspectionSetOf(current.document)),
        job: { project, job, label },
        [slotOf([fiberNo, fiberEnd])]: { ...record, FiberNo: fiberNo, FiberEnd: fiberEnd },
      }
      const oldName = current?.path.TestResultName
      const isTested = oldName !== undefined && !isInspectionOnly(oldName)
      const name = isTested
        ? withInspectionPrefix(oldName)
        : generateInspectionName(label, verdictOf(records), timestampMs)
      const path = { ...jobPath, TestResultName: name }
      await storage.changer.writeFile(placeOf(path), {
        ...current?.document,
        ...(!isTested && { Version: 3, Type: INSPECTION_RESULT_TYPE }),
        InspectionData: records,
        inspectionChecksum: checksumOf(records),
      })
      await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path), storage)
      if (current && oldName !== name) await remove(current.path, storage)
      return name + Extension.JSON
    }
    // In turn: a result that is being stored may take the same records along.
    return changeJobInTurn(() => inOneStep(store)).catch(() => null)
  },

  /** The ends that a further save would replace. */
  async occupiedRecordSlots(project: string, job: string, label: string): Promise<End[]> {
    if (isBlank(project, job, label)) return []
    const path = { ProjectName: project, ProfileName: job }
    const current = await findCurrent(path, label).catch(() => undefined)
    const records = current && inspectionSetOf(current.document)
    return records ? inspectedEnds.filter(end => slotOf(end) in records) : []
  },

  /** The inspection that was made before the label was tested. */
  async readStandaloneInspection(
    project: string,
    job: string,
    label: string,
  ): Promise<StandaloneInspection | null> {
    if (isBlank(project, job, label)) return null
    const found = await findStandalone({ ProjectName: project, ProfileName: job }, label)
    const records = found && inspectionSetOf(found.document)
    const hasRecord = records && inspectionSlots.some(slot => slot in records)
    return hasRecord ? { path: found.path, records } : null
  },

  /** In the step in which its records move into a result. */
  discardStandaloneInspection: (
    { path }: StandaloneInspection,
    storage: StorageManager,
  ): Promise<void> => remove(path, storage),

  /** What the phone's own module tells of a result. */
  async readInspectionSummary(
    project: string,
    job: string,
    result: string,
  ): Promise<InspectionSet | null> {
    try {
      const text = await platform.inspection?.readInspectionSummary(project, job, result)
      return text ? JSON.parse(text) : null
    } catch {
      return null
    }
  },
}
