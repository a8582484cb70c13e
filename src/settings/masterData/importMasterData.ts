import { LogCategory } from '../../core/constants'
import { logInfo } from '../../core/log'
import { decodeText } from '../../i18n/decodeText'
import { keepTable } from '../../repositories/importedTables'
import { type ImportCount, readUserTable } from '../../repositories/masterData'
import { shortenName } from '../../storage/fileNames'
import { type MasterDataKey, type MasterDataKind, masterDataKinds } from './masterDataKinds'

/** Why a file is not taken, by the key of the text that says it. */
export type Refusal = 'INVALIDFILETYPE' | 'FAILDDESCRIPTION' | 'NOUSABLEROWS'

interface Imported extends ImportCount {
  name: string
  /** Of limits: they may come before their cable, or name its grade in another way. */
  gradesWithoutCable?: string[]
}

export type ImportOutcome = { refusal: Refusal } | Imported

const mediaTypes = ['text/csv', 'text/comma-separated-values']

/** Phones with a spreadsheet app take such files for its own. */
const isCsv = ({ name, type }: File, text: string): boolean =>
  (mediaTypes.includes(type) || /\.csv$/i.test(name)) && !text.includes('\0')

/** A column counts once a row has a cell for it. */
function hasColumns(text: string, headers: readonly string[]): boolean {
  const [found = [], ...rows] = readUserTable(text)
  return (
    headers.every((header, i) => header === found[i]) &&
    rows.some(cells => cells.length >= headers.length)
  )
}

/** Phones take shorter names than computers. */
const storedNameOf = (name: string): string => {
  const [, text = name, ending] = /^(.*)(\.csv)$/is.exec(name) ?? []
  return shortenName(text, ending)
}

/**
 * A file takes the place of the one that had its name. Only one of another kind stays: tables of fiber
 * and of copper cables lie in one folder, and either may be called "cables.csv".
 */
async function chooseName(key: MasterDataKey, name: string): Promise<string> {
  const { list, fileKind } = masterDataKinds[key]
  const stored = storedNameOf(name)
  if (!(await list.listUserFiles()).includes(stored)) return stored
  const isOfKind = hasColumns(await list.readUserFile(stored), list.headers)
  return isOfKind ? stored : storedNameOf(`${fileKind} ${name}`)
}

/** Keeps a file of the user, from which jobs can choose at once. Nothing is kept of one that is refused. */
export async function importMasterData(key: MasterDataKey, file: File): Promise<ImportOutcome> {
  const { list, fileKind, reload, findGradesWithoutCable }: MasterDataKind = masterDataKinds[key]
  const text = decodeText(await file.arrayBuffer())
  if (!isCsv(file, text)) return { refusal: 'INVALIDFILETYPE' }
  if (!hasColumns(text, list.headers)) return { refusal: 'FAILDDESCRIPTION' }
  const count = await list.countImport(text)
  if (count.added === 0) return { refusal: 'NOUSABLEROWS' }

  logInfo('Check fileWrite folder in MasterDatabase screen', LogCategory.ACTION, fileKind)
  await keepTable(fileKind, await chooseName(key, file.name), text)
  await reload()
  return { ...count, name: file.name, gradesWithoutCable: findGradesWithoutCable?.(text) }
}
