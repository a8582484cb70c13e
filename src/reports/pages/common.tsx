// What the pages of all results have in common.
import { DeviceConfigurationType, JumperType } from '../../core/constants'
import type { AnyTestResult } from '../../core/records'
import { formatTestTime } from '../../core/times'
import type { MeasuredValue } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { isMpoFail, isMpoPass } from '../../measurement/mpoGrading'
import type { Pair } from '../page'
import type { JobReport } from '../report'
import { positionOf } from '../values'

/** What a page needs to know of its report. */
export type PageReport = Pick<JobReport, 'projectName' | 'profileName' | 'logo' | 'printedAt'>

/** When, where, by whom and for which job something was measured. Damaged records have gaps. */
export function circumstancesOf(result: AnyTestResult, { projectName, profileName }: PageReport) {
  const texts = strings.PDFHEADERS
  const { ProjectProfileDetail: job } = result
  const place = positionOf(result)
  return {
    testTime: [texts.Test_Time, formatTestTime(result.TestTime)],
    project: [texts.Project, projectName],
    job: [texts.Job, profileName],
    operator: [texts.Operator, job?.Operator],
    connector: [texts.Connector, job?.Connector?.Name],
    latitude: [texts.Latitude, place?.Latitude],
    longitude: [texts.Longitude, place?.Longitude],
  } satisfies Record<string, Pair>
}

/** Older versions wrote the loopback set-up out. */
const olderSetups: Partial<Record<string, DeviceConfigurationType>> = {
  'Loop Back': DeviceConfigurationType.LL,
  Loopback: DeviceConfigurationType.LL,
}

export function setupText(setup: string = ''): string {
  const texts: Partial<Record<string, string>> = strings.ConfigurationType
  return texts[olderSetups[setup] ?? setup] ?? setup
}

export function jumperText(method: string = ''): string {
  const { JUMPER1, JUMPER2, JUMPER3 } = strings.SetReference
  const texts: Partial<Record<string, string>> = {
    [JumperType.ONEJUMPER]: JUMPER1,
    [JumperType.TWOJUMPER]: JUMPER2,
    [JumperType.THREEJUMPER]: JUMPER3,
  }
  return texts[method] ?? method
}

/** The class of what was judged. */
export const lookOf = (status: string | undefined): string | undefined => {
  if (isMpoFail(status)) return 'fail'
  return isMpoPass(status) ? 'pass' : undefined
}

/** A value of the whole cable, which stands out when it is beyond its limit. */
export const Figure = ({ status, text }: Pick<MeasuredValue, 'status' | 'text'>) => (
  <span className={lookOf(status)}>{text}</span>
)

/** The verdict on one value, which a reader finds by its colour. */
export const Verdict = ({ status = '' }: { status: string | undefined }) => (
  <span className={lookOf(status)}>{status}</span>
)
