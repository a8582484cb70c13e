/*
 * Collects meter readings as rows of text and appends them to CSV files in batches. Rows wait in
 * memory until a timer or a caller flushes them, and the writes of one table form a chain, so they
 * never overlap. Sharing and deleting flush first, so that both deal with files that hold the
 * latest rows.
 */
import Papa from 'papaparse'
import { LogCategory } from '../../core/constants'
import { logError, toJson } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { endColumns } from '../../measurement/continuousReport'
import { platform } from '../../platform/platform'

const FileNames = {
  LSPMNormalCSVFileName: 'LSPMNormalData.csv',
  LSPMAutoCSVFileName: 'LSPMAutoData.csv',
} as const

type Value = string | number | null | undefined

/** Readings come ten times a second, and each write takes the disk's time. */
const WRITE_MS = 1000

/**
 * Null, undefined, NaN and the infinities become "-", whereas 0 stays "0" and an empty string
 * stays empty.
 */
const textOf = (value: Value): string =>
  value == null || (typeof value === 'number' && !Number.isFinite(value)) ? '-' : String(value)

/**
 * The closing line break lets the next batch begin on a line of its own.
 */
const toLines = (rows: string[][]): string => `${Papa.unparse(rows, { newline: '\n' })}\n`

/** A table among the user's documents that grows by a row with each reading of a power meter. */
export class DebugCsv {
  private waiting: string[][] = []
  private timer: ReturnType<typeof setTimeout> | undefined
  private writing: Promise<void> = Promise.resolve()

  constructor(
    readonly name: string,
    private readonly columns: readonly string[],
  ) {}

  add(row: readonly Value[]): void {
    this.waiting.push(row.map(textOf))
    // A timer that already runs is kept, not restarted. Steady readings therefore cannot put off
    // the write: at ten a second, about ten rows go out together.
    this.timer ??= setTimeout(() => this.flush(), WRITE_MS)
  }

  /** Writes what waits. It never rejects: rows that cannot be written are dropped. */
  flush(): Promise<void> {
    // Taken before anything is awaited, so a row added during a write waits for the next batch and
    // none is written twice.
    const rows = this.forget()
    if (rows.length > 0) {
      // Each batch starts after the one before has ended. Otherwise two could both find no file,
      // and the second would overwrite the first. The catch inside keeps one failure from stopping
      // later batches.
      this.writing = this.writing.then(() =>
        this.write(rows).catch(error =>
          logError(`${this.name} cannot be written | ${toJson(error)}`, LogCategory.DATABASE),
        ),
      )
    }
    return this.writing
  }

  private forget(): string[][] {
    clearTimeout(this.timer)
    // Has to be reset, or the ??= in add would never start another timer.
    this.timer = undefined
    const rows = this.waiting
    this.waiting = []
    return rows
  }

  private async write(rows: string[][]): Promise<void> {
    const { files } = platform
    if (await files.exists(this.name)) {
      await files.append(this.name, new TextEncoder().encode(toLines(rows)))
    } else {
      // The header goes in only when the file is created, so a table that was deleted gets it
      // again with its next rows.
      await files.write(this.name, toLines([[...this.columns], ...rows]))
    }
  }
}

export const meterCsv = new DebugCsv(FileNames.LSPMNormalCSVFileName, [
  'Time',
  'Wavelength',
  'Power',
  'Loss',
  'Loss Limit(db)',
  'Margin',
  'ADC count',
])

/** Of the automatic mode: both wavelengths, and what becomes of them step by step. */
export const autoMeterCsv = new DebugCsv(FileNames.LSPMAutoCSVFileName, ['time', ...endColumns])

const tellError = (text: string): void => ToastService.show(text, 'error', ToastTime.LONG)

export async function shareCsv(csv: DebugCsv): Promise<void> {
  await csv.flush()
  if (!(await platform.files.exists(csv.name))) return tellError(strings.Toast.FILENOTEXIST)
  const outcome = await platform.share.shareFile(csv.name, csv.name)
  if (outcome === 'failed') tellError(strings.Toast.FILESHAREERROR)
}

/** Of both modes, whichever is in use. */
export async function deleteCsvs(): Promise<void> {
  const { files } = platform
  try {
    const names: string[] = []
    for (const csv of [meterCsv, autoMeterCsv]) {
      // Rows still waiting would otherwise bring the file back soon after its removal.
      await csv.flush()
      if (await files.exists(csv.name)) names.push(csv.name)
    }
    if (names.length === 0) return tellError(strings.Toast.FILENOTEXIST)
    await files.apply(names.map(remove => ({ remove })))
    ToastService.show(strings.Toast.LSPMCSVDELETED, 'success', ToastTime.LONG)
  } catch (error) {
    const text = `Error deleting Power Meter CSV files: ${(error as Error).message}`
    logError(text, LogCategory.DATABASE)
  }
}
