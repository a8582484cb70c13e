// What a report is made from. It is read once, when the report starts, and handed to every page and
// row: another job may become the current one meanwhile.
import type { ProjectProfileModel } from '../core/records'
import type { TestResultFileFormat } from '../repositories/resultNames'

/** Groups of columns of a CSV report; one that is missing is left out. */
export interface ReportCsvFlags {
  /** Measured values with their limits, margins and verdicts. */
  checkedCableWiseReportCSV?: boolean
  /** The same after the fibers were swapped. */
  checkedCableSwapReportCSV?: boolean
  checkedSetRefCSV?: boolean
  checkedNetworkCSV?: boolean
  checkedProjectInfoCSV?: boolean
  /** Goes with "Select All"; there is no column for it. */
  checkedOperatorCSV?: boolean
  checkedJobInfoCSV?: boolean
  checkedTesterCSV?: boolean
  checkedLocationCSV?: boolean
  checkedJobDetailCSV?: boolean
  checkedBatteryCSV?: boolean
  /** Raw power and temperature. */
  checkedPowerTempCSV?: boolean
  /** Dark voltage, calibration and responsivity. */
  calibrationInfoCSV?: boolean
}

/** One job with those of its results that are reported. */
export interface ProjectReportProfile {
  projectName: string
  profileName: string
  fileList: readonly TestResultFileFormat[]
  /** The job as it is stored. */
  profileContent: ProjectProfileModel
}

export type PageSize = 'A4' | 'Letter'

/** What the pages of one job have in common. */
export interface JobReport {
  projectName: string
  profileName: string
  /** The job as it is stored; a result may have been measured when it was another one. */
  profileContent: ProjectProfileModel
  pageSize: PageSize
  /** A data address. */
  logo: string
  /** When the report was started, in milliseconds since the epoch. */
  printedAt: number
}
