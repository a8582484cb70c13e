// What a CSV report can say of each result, as groups of columns that the user ticks.
import { isCopperJob } from '../../core/kinds'
import { strings } from '../../i18n/strings'
import type { Strings } from '../../i18n/tables'
import type { ProjectReportProfile, ReportCsvFlags } from '../report'

type Flag = keyof ReportCsvFlags

interface ColumnGroup {
  /**
   * The key of a text, not the text, so that `textOfColumns` looks it up at the time it is needed.
   */
  text: keyof Strings['TestResults']
  /**
   * One tick can set several flags: `ProjectInfo` stands for four.
   */
  flags: readonly Flag[]
  /** Copper results have none of it. */
  isOfFiber?: boolean
}

/** In their order on screen. The keys stand in the log. */
export const columnGroups = {
  CableWiseReport: { text: 'CABLEWISEREPORT', flags: ['checkedCableWiseReportCSV'] },
  CableAfterSwap: {
    text: 'CABLEWISEREPORTSWAP',
    flags: ['checkedCableSwapReportCSV'],
    isOfFiber: true,
  },
  SetReference: { text: 'CSVSETREF', flags: ['checkedSetRefCSV'], isOfFiber: true },
  Network: { text: 'CSVNETWORK', flags: ['checkedNetworkCSV'], isOfFiber: true },
  ProjectInfo: {
    text: 'CSVPROJECTINFO',
    flags: [
      'checkedProjectInfoCSV',
      'checkedOperatorCSV',
      'checkedJobInfoCSV',
      'checkedJobDetailCSV',
    ],
  },
  Tester: { text: 'CSVTESTER', flags: ['checkedTesterCSV'] },
  Location: { text: 'CSVLOCATION', flags: ['checkedLocationCSV'] },
  Battery: { text: 'CSVTESTERBATTERY', flags: ['checkedBatteryCSV'] },
  PowerAndTemperature: { text: 'CSVPOWERTEM', flags: ['checkedPowerTempCSV'], isOfFiber: true },
  Calibration: { text: 'CSVCALIBRATIONINFO', flags: ['calibrationInfoCSV'], isOfFiber: true },
} as const satisfies Record<string, ColumnGroup>

export type ColumnKey = keyof typeof columnGroups

/**
 * `Object.keys` keeps the order in which the groups are written above, and `columnsOf` hands that
 * order on.
 */
const allKeys = Object.keys(columnGroups) as ColumnKey[]
/**
 * Widened to `ColumnGroup`, because the exact type of a group such as `Tester` has no `isOfFiber`
 * to read.
 */
const groupOf = (key: ColumnKey): ColumnGroup => columnGroups[key]

export const textOfColumns = (key: ColumnKey): string => strings.TestResults[groupOf(key).text]

/** What can be ticked for these jobs. */
export function columnsOf(jobs: readonly Pick<ProjectReportProfile, 'profileContent'>[]) {
  // A single job that is not copper keeps the fiber columns for the whole report. `every` is also
  // true for an empty list, which would count as copper; the dialog calls this only when it has
  // jobs.
  const isCopper = jobs.every(({ profileContent }) => isCopperJob(profileContent))
  return allKeys.filter(key => !(isCopper && groupOf(key).isOfFiber))
}

/**
 * Flags of groups that are not ticked are left out, not set to false. `CableWiseReport` and
 * `ProjectInfo` together give 1 + 4 = 5 flags.
 */
export const toFlags = (ticked: readonly ColumnKey[]): ReportCsvFlags =>
  Object.fromEntries(ticked.flatMap(key => groupOf(key).flags.map(flag => [flag, true])))
