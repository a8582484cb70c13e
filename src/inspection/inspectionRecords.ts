import { FileFolderType, QueueActionType, QueueLogFlags, UserAction } from '../core/constants'
import { sanitizeFileName } from '../core/fileNames'
import { checksumOf, type Envelope } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { FileType, Path, parseResultPrefix } from '../storage/paths'
import { pathSegment } from '../storage/segments'
import { QueueLogManager } from '../sync/queueLog'

/** The analysed end faces of one label, by fiber and end, such as "Data_1_2". */
export type InspectionSet = Record<string, unknown>

const slots = ['Data_1_1', 'Data_1_2', 'Data_2_1', 'Data_2_2']

interface Standalone {
  /** Relative to the app folder. */
  path: string
  records: InspectionSet
}

const resultFolder = (project: string, job: string): string =>
  [Path.ProjectBasePath, pathSegment(project), pathSegment(job), Path.TestResultsPath].join('/')

/** The inspection that was made before its label was tested. */
async function findStandalone(
  project: string,
  job: string,
  label: string,
): Promise<Standalone | undefined> {
  if (!label.trim()) return undefined
  const folder = resultFolder(project, job)
  const wanted = sanitizeFileName(label.trim())
  for (const { name } of await MarvexFileManager.getFileList(folder)) {
    const [prefix, fileLabel] = name.replace(/\.json$/, '').split(FileType.FileNameSeparator)
    const isInspection = parseResultPrefix(prefix)?.deviceType === FileType.DeviceTypeInspectionOnly
    if (!isInspection || fileLabel !== wanted) continue
    const path = `${folder}/${name}`
    const document: Envelope = JSON.parse(await MarvexFileManager.readFile(path))
    const records = document.InspectionData as InspectionSet | undefined
    const isValid =
      document.inspectionChecksum == null || document.inspectionChecksum === checksumOf(records)
    if (records && isValid && slots.some(slot => records[slot])) return { path, records }
  }
  return undefined
}

export const FiberInspectionRecords = {
  /** Undefined when the label has none, or none that can be read. */
  async readStandaloneInspection(
    project: string,
    job: string,
    label: string,
  ): Promise<InspectionSet | undefined> {
    const found = await findStandalone(project, job, label).catch(() => undefined)
    return found?.records
  },

  /** After its records have moved into a result. True when nothing is left of it. */
  async discardStandaloneInspection(project: string, job: string, label: string): Promise<boolean> {
    try {
      const found = await findStandalone(project, job, label)
      if (!found) return true
      await MarvexFileManager.deleteFileOrFolder(found.path)
      await new QueueLogManager().createLog(
        FileFolderType.FILE,
        QueueActionType.DELETED,
        UserAction.UPLOAD_TEST_RESULT,
        found.path,
        '',
        [QueueLogFlags.HARD_DELETE],
      )
      return true
    } catch {
      return false
    }
  },
}
