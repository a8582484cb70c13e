// The tables that the user has imported: a later one corrects those before it, whatever it is called.
import type { ActionFileType } from '../core/constants'
import type { FileEntry } from '../platform/files'
import { oneAtATime } from '../platform/oneAtATime'
import { MarvexFileManager } from '../storage/fileManager'
import { csvFilePlaces, readableCsvKinds } from '../storage/filePlaces'
import { Path } from '../storage/paths'
import { inOneStep, StorageManager } from '../storage/storageManager'

export const IMPORT_ORDER = 'importOrder.json'
/** Paths of tables, the newest first. It lies beside the folders in which every file is a table. */
const ORDER = `${Path.MasterBasePath}/${IMPORT_ORDER}`

const placeOf = (kind: ActionFileType, CSVFileName: string): string =>
  csvFilePlaces[kind]!({ CSVFileName })

async function readOrder(): Promise<string[]> {
  if (!(await MarvexFileManager.folderExists(ORDER))) return []
  const text = await MarvexFileManager.readFile(ORDER)
  try {
    const order: unknown = JSON.parse(text)
    return Array.isArray(order) ? order : []
  } catch {
    // The times of the tables have to do.
    return []
  }
}

/** The names of a kind's tables, the newest first. */
export async function listTables(kind: ActionFileType): Promise<string[]> {
  const files = await new StorageManager().getFileList(kind, {})
  const order = await readOrder()
  const rankOf = ({ name }: FileEntry) => {
    const rank = order.indexOf(placeOf(kind, name))
    return rank < 0 ? order.length : rank
  }
  return (
    files
      // Older versions have told their tables apart by time.
      .toSorted((a, b) => rankOf(a) - rankOf(b) || b.modifiedAt - a.modifiedAt)
      .map(({ name }) => name)
  )
}

async function writeOrder(storage: StorageManager, newest: readonly string[] = []): Promise<void> {
  const known: string[] = []
  for (const kind of readableCsvKinds) {
    known.push(...(await listTables(kind)).map(name => placeOf(kind, name)))
  }
  const order = [...new Set([...newest, ...known])]
  if (order.length > 0) await storage.changer.writeFile(ORDER, order)
}

const inTurn = oneAtATime()

/** Has the order outlast a restore, which gives all files new times. */
export const keepImportOrder = (): Promise<void> => inTurn(() => inOneStep(writeOrder))

/** Keeps a table as the newest one, in the place of an earlier one of its name. */
export const keepTable = (kind: ActionFileType, name: string, text: string): Promise<void> =>
  inTurn(() =>
    inOneStep(async storage => {
      await storage.writeFileCSV(text, kind, { CSVFileName: name })
      await writeOrder(storage, [placeOf(kind, name)])
    }),
  )
