// The page of a multimode, single-mode or automotive fiber result.
import { Fragment } from 'react'
import { DeviceConfigurationType, ProfileLimit_Type, Status } from '../../core/constants'
import {
  type DecimalValue,
  type NoxelDeviceDetail,
  ProjectProfileModel,
  type TestResultModel,
} from '../../core/records'
import { formatEpochDateTime, formatTestTime } from '../../core/times'
import { formatDecimalNumber } from '../../i18n/decimals'
import { INDEX_DECIMALS, lengthOf, type MeasuredValue, plain } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import type { Side } from '../../measurement/formulas'
import { type Direction, directionSlots, judgeLength } from '../../measurement/grading'
import { createLossCell, linkLength, reservationOf, wavelengthsOf } from '../../results/fiberValues'
import { classNames } from '../../ui/classNames'
import { type Pair, type PairRow, PairTable, ResultPage } from '../page'
import { mainTesterOf, testerText } from '../testers'
import { referencePower } from '../values'
import { circumstancesOf, Figure, jumperText, type PageReport, setupText, Verdict } from './common'

/** What was not measured stays empty; a dash stands where a limit leaves it open. */
const textOf = ({ value, text }: MeasuredValue): string =>
  text === '-' && value !== '-' ? '' : text

/**
 * Both set-ups put a second tester on the sheet, and DEBD alone also fills all four rows of the
 * loss tables.
 */
const { DEUD, DEBD } = DeviceConfigurationType

/**
 * A dash passes through untouched because it is no number to be rounded; everything else,
 * undefined too, goes to the formatter with the decimals of an index.
 */
const indexText = (index: DecimalValue | undefined): string =>
  index === '-' ? index : formatDecimalNumber(index, INDEX_DECIMALS)

/**
 * Gives the same five labels in the same order for any tester, even for null or undefined, where
 * only the values fall back. JobAndTesters relies on this: it pairs the main and the remote tester
 * by row index, so a row added for just one of them would shift the others.
 */
const testerPairs = (tester: NoxelDeviceDetail | null | undefined): Pair[] => {
  const texts = strings.CSVHeaders
  return [
    [strings.PDFHEADERS.SerialNumber, testerText(tester?.Serial_Number)],
    [texts.Tester_STM_Version, testerText(tester?.STM_Version)],
    [texts.Tester_NRF_Version, testerText(tester?.NRF_Version)],
    [texts.Tester_Hardware_Version, testerText(tester?.HardWare_Version)],
    [texts.Tester_Cal_Date, formatEpochDateTime(tester?.Calibration_Date, '-')],
  ]
}

interface Props {
  report: PageReport
  result: TestResultModel
}

/**
 * The job is handed in separately because FiberPage puts an empty profile in place of a missing
 * one. The limit and the cable are read from that job, whereas circumstancesOf looks at the
 * profile in the result itself and copes with its absence.
 */
function JobAndTesters({ report, result, job }: Props & { job: ProjectProfileModel }) {
  const texts = strings.PDFHEADERS
  const about = circumstancesOf(result, report)
  const { Cable: cable, Configuration: setup } = job
  const isDualEnded = setup === DEUD || setup === DEBD
  // With an empty list, remote[row] is undefined for every row below, so the right half of the
  // tester rows gets no pair, matching the empty heading above it.
  const remote = isDualEnded ? testerPairs(result.RemoteDeviceData) : []
  return (
    <PairTable
      rows={[
        { left: about.testTime, right: [texts.Limit, job.Limit?.Name] },
        { left: about.project, right: [texts.CableType, cable?.CableType] },
        { left: about.job, right: [texts.PerformanceGrade, cable?.PerformanceGrade] },
        { left: about.operator, right: about.connector },
        { left: [texts.DeviceModel, result.DeviceInfoDetail?.Model] },
        { headings: [texts.Main_DeviceInfo, isDualEnded ? texts.Remote_DeviceInfo : ''] },
        ...testerPairs(mainTesterOf(result)).map(
          (left, row): PairRow => ({ look: 'indented', left, right: remote[row] }),
        ),
      ]}
    />
  )
}

/**
 * Joins the set-up, the limits for each kind of loss and the length. Counts and losses go through
 * ofStandard, so a loss budget shows a dash for all six of them, whatever numbers the profile
 * holds.
 */
function SetUp({ report, result, job }: Props & { job: ProjectProfileModel }) {
  const texts = strings.PDFHEADERS
  const about = circumstancesOf(result, report)
  const { Cable: cable, Limit: limit, ProfileLimit: parts } = job
  // A loss budget asks for no number of connectors.
  const ofStandard = (value: DecimalValue | undefined): string =>
    parts?.Type === ProfileLimit_Type.LossBudget ? '-' : textOf(plain(value))
  // Both indexes are formatted before they are joined, so the slash is printed even when the cable
  // lacks one or both. Two dashes read "- / -".
  const indexes = [cable?.RefractiveIndex1, cable?.RefractiveIndex2].map(indexText)
  // The unit goes into the label and the number into the cell. Both must come from this one call,
  // or the label could name another unit than the number has.
  const length = lengthOf(result.Length, 'preserve')
  // The length functions take a whole result, so they get a copy that surely has a profile. The
  // spread leaves the caller's record unchanged.
  const whole = { ...result, ProjectProfileDetail: job }
  const { status } = linkLength(whole)
  // May be undefined, in which case the limit cell gets no value and Verdict falls back to an
  // empty text. The colour of the length itself comes from linkLength above, not from here.
  const judged = judgeLength(whole)
  return (
    <PairTable
      rows={[
        {
          left: [texts.Configuration, setupText(job.Configuration)],
          right: [texts.RefractiveIndex, indexes.join(' / ')],
        },
        {
          left: [texts.JumperMethod, jumperText(job.JumperMethod)],
          right: [
            texts.SetRefDate,
            formatTestTime(result.SetRefDetail?.NearMeasurement?.DateTimeSetRef),
          ],
        },
        {
          left: [texts.EndConnectorsCount, ofStandard(parts?.NoOfEndConnector)],
          right: [texts.EndConnectorLoss, ofStandard(limit?.EndAdapterLoss)],
        },
        {
          left: [texts.ConnectorsCount, ofStandard(parts?.NoOfAdaptor)],
          right: [texts.ConnectorLoss, ofStandard(limit?.AdapterLoss)],
        },
        {
          left: [texts.SpliceCount, ofStandard(parts?.NoOfSplice)],
          right: [texts.SpliceLoss, ofStandard(limit?.SpliceLoss)],
        },
        { left: about.latitude, right: about.longitude },
        {
          look: 'large',
          left: [
            `${texts.Length}(${length.unit})`,
            <Figure key="length" status={status} text={textOf(length)} />,
          ],
          right: [texts.Delay + texts.DelayUnit, textOf(plain(result.Delay))],
        },
        {
          left: [texts.Length_Limit, judged?.maximum],
          right: [texts.Result, <Verdict key="result" status={judged?.status} />],
        },
      ]}
    />
  )
}

/**
 * The words are keys into the texts of SummaryAutoTestScreen, first the end where a direction
 * starts and then the one where it arrives. Without "as const" they would widen to string and no
 * longer index those texts.
 */
const outwards = ['NEAR', 'FAR'] as const
const back = ['FAR', 'NEAR'] as const

/** The fibers in the order of their measuring. The last two are lit after the cables were swapped. */
const directions = [
  ['F1', 'LBLF1', outwards],
  ['F2', 'LBLF2', back],
  ['F11', 'LBLF1Star', back],
  ['F22', 'LBLF2Star', outwards],
] as const satisfies readonly (readonly [Direction, keyof typeof strings.PDFHEADERS, unknown])[]

function LossTable({
  result,
  job,
  side,
}: {
  result: TestResultModel
  job: ProjectProfileModel
  side: Side
}) {
  const texts = strings.PDFHEADERS
  const ends = strings.SummaryAutoTestScreen
  // Cutting from the end works only while F11 and F22 stay last in directions. DEBD gets all four
  // rows; any other set-up gets F1 and F2.
  const rows = directions.slice(0, job.Configuration === DEBD ? 4 : 2)
  // These titles must keep the order loss, limit, margin in which the cells of a row are written
  // below. They also serve as React keys, so no two may be alike.
  const values = [texts.LBLLoss, texts.LBLLimit, texts.LBLMargin]
  return (
    <table className="tableData customFirstColumn">
      <thead>
        <tr>
          <th>{texts.LBLPair}</th>
          <th>{texts.LBLResult}</th>
          {values.map(title => (
            <th key={title} className="number">
              {title} <span className="unit">(dB)</span>
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(([direction, fiber, [from, to]]) => {
          // The direction and the side together name one field of the result. For F1 on the short
          // side that is directionSlots.F1.short, and the verdict and all three numbers of the row
          // come from that single field.
          const cell = createLossCell(result[directionSlots[direction][side]])
          return (
            <tr key={direction}>
              <th>
                <span>{`${texts[fiber]} ${ends[from]} ${texts.LBLTo} ${ends[to]}`}</span>
              </th>
              <td>
                <Verdict status={cell.result} />
              </td>
              {[cell.loss, cell.limit, cell.margin].map((value, column) => (
                <td
                  key={column}
                  className={classNames('number', value.status === Status.FAIL && 'fail')}
                >
                  {textOf(value)}
                </td>
              ))}
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}

/**
 * In these field names F1 goes with the short wavelength and F2 with the long one. That differs
 * from the loss table, where F1 and F2 are directions and both appear under either wavelength.
 */
const powerFields = {
  short: { MAIN: 'F1MainRefPower', REMOTE: 'F1RemoteRefPower' },
  long: { MAIN: 'F2MainRefPower', REMOTE: 'F2RemoteRefPower' },
} as const

/**
 * Prints a row for the main and one for the remote end whatever the set-up is. A power that was
 * not measured leaves its cell empty through textOf, but the row stays.
 */
function ReferenceTable({ result, side }: { result: TestResultModel; side: Side }) {
  const texts = strings.PDFHEADERS
  return (
    <table className="tableData">
      <thead>
        <tr>
          <th>{texts.LBLUnit}</th>
          <th className="number">
            {texts.LBLRefPower} <span className="unit">(dBm)</span>
          </th>
        </tr>
      </thead>
      <tbody>
        {(['MAIN', 'REMOTE'] as const).map(end => (
          <tr key={end}>
            <th>{strings.SummaryAutoTestScreen[end]}</th>
            <td className="number">
              {textOf(plain(referencePower(result[powerFields[side][end]])))}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/**
 * Both rows of the page map over this list, so the loss tables and the reference tables come in
 * the same order of wavelengths.
 */
const sides = ['short', 'long'] as const

/**
 * A name goes to the cell given by its index modulo this number. Seven names put 0, 3 and 6 in the
 * first cell, 1 and 4 in the second, 2 and 5 in the third.
 */
const CELLS = 3

/** The names go from cell to cell, so that each row reads on. */
function Networks({ names }: { names: readonly string[] | undefined }) {
  // A damaged record may hold something other than a list, which counts as no names and leaves
  // three empty cells. Repeats go because each name is a React key, and empty names go before the
  // cells are dealt out, so they leave no gaps.
  const distinct = [...new Set(Array.isArray(names) ? names : [])].filter(Boolean)
  return (
    <table className="networks">
      <tbody>
        <tr>
          {Array.from({ length: CELLS }, (_, cell) => (
            <td key={cell}>
              {distinct
                .filter((_, index) => index % CELLS === cell)
                .map(name => (
                  <Fragment key={name}>
                    {name}
                    <br />
                  </Fragment>
                ))}
            </td>
          ))}
        </tr>
      </tbody>
    </table>
  )
}

/** One sheet with all that a customer asks about a fiber. */
export function FiberPage({ report, result }: Props) {
  // A result may lack its profile. From here on the page uses this job, so the parts below need no
  // check for a missing one, only for missing fields in it.
  const job = result.ProjectProfileDetail ?? new ProjectProfileModel()
  const wavelengths = wavelengthsOf({ ...result, ProjectProfileDetail: job })
  const { WLUnit, LBLCompliantNetwork } = strings.PDFHEADERS
  const about = { report, result, job }
  return (
    <ResultPage
      report={report}
      cableId={job.Cable?.CableId ?? ''}
      status={result.TestStatus}
      reservation={reservationOf(result)}
      appVersion={result.AppVersion}
    >
      <JobAndTesters {...about} />
      <SetUp {...about} />
      <div className="row">
        {sides.map(side => (
          <div key={side} className="column">
            <h2>{`${wavelengths[side] ?? '-'} ${WLUnit}`}</h2>
            <LossTable result={result} job={job} side={side} />
          </div>
        ))}
      </div>
      <div className="row">
        {sides.map(side => (
          <div key={side} className={side === 'short' ? 'columns' : 'columns1'}>
            <ReferenceTable result={result} side={side} />
          </div>
        ))}
      </div>
      <header className="subject">{LBLCompliantNetwork}</header>
      <Networks names={result.Networks} />
    </ResultPage>
  )
}
