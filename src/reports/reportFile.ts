// The files that reports are written to.
import { LogCategory } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logError } from '../core/log'
import { platform } from '../platform/platform'
import { placeOfExport } from '../repositories/archiving'
import { inApp } from '../storage/fileManager'
import { pathSegment } from '../storage/segments'

/** The time of now as part of a file name: "07_Mar_2025_14-05-09". */
export const getFormattedDate = (): string =>
  new Date()
    .toLocaleString('en-GB', {
      day: '2-digit',
      month: 'short',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      hourCycle: 'h23',
    })
    .replace(',', '')
    .replaceAll(' ', '_')
    .replaceAll(':', '-')

/** Phones take names of 255 bytes, and add to them when a file is shared twice. */
const MOST_BYTES = 180

/** What the report of several projects is called, without its extension. */
export function nameOfProjectReport(projectNames: readonly string[]): string {
  const names = projectNames.join('_')
  const { read } = new TextEncoder().encodeInto(names, new Uint8Array(MOST_BYTES))
  return `${names.slice(0, read)}_Report`
}

/**
 * Has a report written out of sight, and puts it among the documents when it is whole, in the place of an
 * earlier one. `write` answers whether there is anything to report; of what fails, nothing is left.
 */
export async function writeReport(
  fileName: string,
  write: (path: string) => Promise<boolean>,
): Promise<string | undefined> {
  const { files } = platform
  const report = pathSegment(fileName)
  const unfinished = inApp(placeOfExport(newIdentity()))
  await files.write(unfinished, '')
  try {
    if (!(await write(unfinished))) return undefined
    const isReplaced = await files.exists(report)
    await files.apply([
      ...(isReplaced ? [{ remove: report }] : []),
      { move: unfinished, to: report },
    ])
    return report
  } finally {
    if (await files.exists(unfinished)) {
      await files
        .remove(unfinished)
        .catch(error => logError('A part of a report is left', LogCategory.ACTION, error))
    }
  }
}
