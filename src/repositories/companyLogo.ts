// The picture for the head of every report. A job can have one of its own under the same name.
import { Name } from '../core/names'
import { toBase64 } from '../platform/base64'
import type { FileEntry } from '../platform/files'
import type { Picture } from '../platform/pictures'
import { platform } from '../platform/platform'
import { inApp, MarvexFileManager } from '../storage/fileManager'
import { Path } from '../storage/paths'

export const isLogo = ({ name }: FileEntry): boolean => name.includes(Name.companyLogo)

/** Browsers tell by themselves what kind of picture it is. */
const toAddress = (content: Uint8Array): string => `data:image/png;base64,${toBase64(content)}`

/** The logo among the files of a folder, as an address to draw it from. */
export async function readLogo(files: readonly FileEntry[]): Promise<string | undefined> {
  const logo = files.find(isLogo)
  return logo && toAddress(await platform.files.readBytes(logo.path))
}

const listFiles = () => MarvexFileManager.getFileList(Path.ProjectBasePath)

export const readCompanyLogo = async () => readLogo(await listFiles())

/** Takes the place of the old one, which stays if this fails. */
export async function storeCompanyLogo({ content, extension }: Picture): Promise<void> {
  const path = inApp(`${Path.ProjectBasePath}/${Name.companyLogo}.${extension}`)
  const old = (await listFiles()).filter(file => isLogo(file) && file.path !== path)
  await platform.files.apply([
    { write: path, content },
    ...old.map(file => ({ remove: file.path })),
  ])
}
