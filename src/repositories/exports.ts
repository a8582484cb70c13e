// Files that are made to be handed over.
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { MarvexFileManager } from '../storage/fileManager'
import { pathSegment } from '../storage/segments'

/** Each kind has a folder of its own: emptying one leaves files that are being made in another. */
export const exportKinds = ['exports', 'reports', 'pictures', 'keys'] as const
type ExportKind = (typeof exportKinds)[number]

/** What lies there was made for one moment, and may be a key: it belongs into no copy of the app's files. */
export const FOLDER_OF_EXPORTS = 'temp'
const folderOfExports = (kind: ExportKind): string => `${FOLDER_OF_EXPORTS}/${kind}`

/** Where a file lies that is being made or handed over. The next start of the app deletes what is left. */
export const placeOfExport = (fileName: string, kind: ExportKind = 'exports'): string =>
  `${folderOfExports(kind)}/${pathSegment(fileName)}`

/** Deletes what was exported: by then it has been handed over, or never will be. */
export async function discardExports(kind: ExportKind = 'exports'): Promise<void> {
  const folder = folderOfExports(kind)
  try {
    if (!(await MarvexFileManager.folderExists(folder))) return
    await MarvexFileManager.deleteFileOrFolder(folder)
  } catch (error) {
    logError('What was exported is not deleted', LogCategory.ACTION, error)
  }
}
