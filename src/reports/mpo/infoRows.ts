// What the record of an MPO result says of its job, testers and reference.
import type { MPOTestResult, NoxelDeviceDetail, ProfileLimitModel } from '../../core/records'
import { formatTestTime } from '../../core/times'
import { formatDecimalNumber } from '../../i18n/decimals'
import { INDEX_DECIMALS } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { formatMpoNumber } from '../../results/mpo/fiberFigures'
import type { Pair, PairRow } from '../page'
import { circumstancesOf, jumperText, type PageReport, setupText } from '../pages/common'
import { mainTesterOf } from '../testers'
import { toFiniteMpoNumber } from '../values'

/** Testers fill the rest of a text up with zero bytes. */
export const cleaned = (value: unknown, fallback = '-'): string =>
  String(value ?? '')
    .replaceAll('\0', '')
    .trim() || fallback

/**
 * Missing versions are dropped before joining, so two known ones read "a / b" without a stray
 * slash. With none known the text is empty, and the callers' cleaned() turns it into a dash.
 */
const versionsOf = (tester: NoxelDeviceDetail | undefined): string =>
  [tester?.STM_Version, tester?.NRF_Version, tester?.HardWare_Version]
    .map(version => cleaned(version, ''))
    .filter(Boolean)
    .join(' / ')

/**
 * Checks for a finite number first, so that an absent or unreadable index becomes a dash instead
 * of going to the formatter.
 */
const indexText = (index: unknown): string =>
  toFiniteMpoNumber(index) === null ? '-' : formatDecimalNumber(index, INDEX_DECIMALS)

/** Two rows of labels with their values, side by side. */
export function readInfoRows(result: MPOTestResult, report: PageReport): PairRow[] {
  const texts = strings.PDFHEADERS
  const about = circumstancesOf(result, report)
  const { ProjectProfileDetail: job, RemoteDeviceData: remote } = result
  const main = mainTesterOf(result)
  // A result without a job still gets all its rows: cable and limit are then undefined, and the
  // optional reads below fall back.
  const { Cable: cable, Limit: limit } = job ?? {}
  // Older jobs have the numbers of parts in their limit.
  const parts: Partial<ProfileLimitModel> = { ...limit, ...job?.ProfileLimit }
  // Only the first reference is read. The cast adds a TimeStamp that the declared type lacks; it
  // serves as the date where the main measurement has none.
  const reference = result.SetRefDetail?.[0] as
    | (MPOTestResult['SetRefDetail'][number] & { TimeStamp?: unknown })
    | undefined
  // The position in this list decides what a pair stands beside. Both lists have 14 entries, so an
  // entry added to or taken from one needs the same in the other, or every later row shifts: the
  // numbers of connectors and splices would no longer face their losses, nor latitude longitude.
  const left: Pair[] = [
    [texts.Test_Time, formatTestTime(result.TestTime ?? result.TimeStamp)],
    about.project,
    about.job,
    [texts.Operator, cleaned(job?.Operator)],
    [texts.DeviceModel, cleaned(result.DeviceInfoDetail?.Model, '')],
    [texts.MPO_MainDeviceSN, cleaned(main.Serial_Number)],
    [texts.MPO_MainSWVer, cleaned(versionsOf(main))],
    [texts.MPO_MainCalDate, formatTestTime(main.Calibration_Date)],
    [texts.Configuration, cleaned(setupText(job?.Configuration))],
    [texts.JumperMethod, cleaned(jumperText(job?.JumperMethod))],
    [texts.EndConnectorsCount, cleaned(parts?.NoOfEndConnector)],
    [texts.ConnectorsCount, cleaned(parts?.NoOfAdaptor)],
    [texts.SpliceCount, cleaned(parts?.NoOfSplice)],
    about.latitude,
  ]
  // The undefined entry holds the place opposite the device model, which has no remote counterpart
  // here. Removing it would move the remote serial number up beside the model.
  const right: (Pair | undefined)[] = [
    [texts.Limit, cleaned(limit?.Name)],
    [texts.CableType, cleaned(cable?.Name ?? cable?.CableType)],
    [texts.PerformanceGrade, cleaned(cable?.PerformanceGrade)],
    [texts.Connector, cleaned(job?.Connector?.Name)],
    // The testers face each other.
    undefined,
    [texts.MPO_RemoteDeviceSN, cleaned(remote?.Serial_Number)],
    [texts.MPO_RemoteSWVer, cleaned(versionsOf(remote))],
    [texts.MPO_RemoteCalDate, formatTestTime(remote?.Calibration_Date)],
    [
      texts.RefractiveIndex,
      [cable?.RefractiveIndex1, cable?.RefractiveIndex2].map(indexText).join(' / '),
    ],
    [
      texts.SetRefDate,
      formatTestTime(reference?.mainMeasurement?.TimeStamp ?? reference?.TimeStamp),
    ],
    [texts.EndConnectorLoss, formatMpoNumber(limit?.EndAdapterLoss)],
    [texts.ConnectorLoss, formatMpoNumber(limit?.AdapterLoss)],
    [texts.SpliceLoss, formatMpoNumber(limit?.SpliceLoss)],
    about.longitude,
  ]
  // The left list sets the number of rows. A right entry past its end would be lost without an
  // error, while a gap on the right leaves that half of the row undefined.
  return left.map((pair, row) => ({ left: pair, right: right[row] }))
}
