// Intermediate values of a continuous test, collected run by run and shared as a table at its end.
import { LogCategory } from '../core/constants'
import { AutomatedAutoTestInfo } from '../core/current'
import { logError, logInfo, toJson } from '../core/log'
import { toCsvField } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { platform } from '../platform/platform'

/** What is told of each end, in the order of the tables. */
export const endColumns = [
  'set_ref_temperature',
  'set_ref_long_with_temp',
  'set_ref_short_with_temp',
  'set_ref_long_without_temp',
  'set_ref_short_without_temp',
  'temperature_during_test',
  'power_before_calibration_offset_LongWL',
  'power_before_calibration_offset_ShortWL',
  'corrected_power_before_temp_LongWL',
  'corrected_power_before_temp_ShortWL',
  'corrected_power_after_temp_LongWL',
  'corrected_power_after_temp_ShortWL',
  'calculated_loss_after_temp_LongWL',
  'calculated_loss_after_temp_ShortWL',
] as const

/** What one end measured, in dBm, dB and degrees. */
export type ReportedEnd = Readonly<Record<(typeof endColumns)[number], number>>

interface ReportRow {
  /** The phone's date and time. */
  time: string
  near: ReportedEnd
  /** Dual-ended tests only. */
  far?: ReportedEnd
}

const header = ['time', ...endColumns, ...endColumns.map(column => `${column}_Far`)].join(',')

const files = { loopback: 'loopbackTest.csv', dualEnded: 'dualEndTest.csv' } as const

let rows: ReportRow[] = []

const isMeasured = (end: ReportedEnd): boolean =>
  Number.isFinite(end.corrected_power_after_temp_LongWL) &&
  Number.isFinite(end.corrected_power_after_temp_ShortWL)

const toCell = (value: string | number | undefined): string =>
  value === undefined || (typeof value === 'number' && !Number.isFinite(value))
    ? '-'
    : toCsvField(value)

const toLine = ({ time, near, far }: ReportRow): string =>
  [time, ...endColumns.map(column => near[column]), ...endColumns.map(column => far?.[column])]
    .map(toCell)
    .join(',')

/** Begins a new report. */
export async function resetContinuousAutoTestCsvReport(): Promise<void> {
  rows = []
  try {
    await Promise.all(
      Object.values(files).map(async file => {
        if (await platform.files.exists(file)) await platform.files.remove(file)
      }),
    )
  } catch (error) {
    logError(`Continuous auto test CSV cleanup failed | ${toJson(error)}`, LogCategory.DATABASE)
  }
}

/** Takes a row while a continuous test runs. */
export function appendContinuousAutoTestCsvRow(row: ReportRow): void {
  if (!AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress) return
  if (isMeasured(row.near) && (!row.far || isMeasured(row.far))) {
    rows.push(row)
    return
  }
  const text = 'Continuous auto test CSV row skipped because corrected loss is invalid'
  logInfo(text, LogCategory.DATABASE)
}

/** Hands the collected rows over, once. */
export async function shareContinuousAutoTestCsvReport(): Promise<void> {
  const shared = rows
  rows = []
  if (shared.length === 0) {
    const text = 'Continuous auto test CSV share skipped because no rows are available'
    logInfo(text, LogCategory.DATABASE)
    return
  }
  const file = shared.some(({ far }) => far) ? files.dualEnded : files.loopback
  try {
    await platform.files.write(file, `${[header, ...shared.map(toLine)].join('\n')}\n`)
    const title = formatString(strings.AutomatedAutoTest.SHAREDCSV, file)
    const outcome = await platform.share.shareFile(file, title)
    if (outcome === 'cancelled') {
      logInfo('Continuous auto test CSV sharing was cancelled', LogCategory.DATABASE)
    } else if (outcome === 'failed') {
      logError('Continuous auto test CSV share failed', LogCategory.DATABASE)
    }
  } catch (error) {
    logError(`Continuous auto test CSV share failed | ${toJson(error)}`, LogCategory.DATABASE)
  }
}
