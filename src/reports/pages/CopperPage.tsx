// The page of a copper cable, or of a port with power over Ethernet.

import { computeWireMapModel } from '../../copper/wiremapModel'
import { TestOptionType } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import type { CopperTestResult, PoEData } from '../../core/records'
import { preparePairCombinations } from '../../drivers/copperPairs'
import { readDecimal } from '../../i18n/decimals'
import { type MeasuredValue, withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getPDFTestOptionHeader } from '../../i18n/texts'
import { isMpoFail } from '../../measurement/mpoGrading'
import { readCable, readCopperLimits, readPairs, readPort } from '../../results/copperValues'
import { type Pair, PairTable, ResultPage } from '../page'
import { readSerialNumber } from '../testers'
import { circumstancesOf, Figure, type PageReport, Verdict } from './common'
import { renderSvgPdf } from './wiremapSvg'

/**
 * Anything that is not an array counts as an empty list, also a text or an object left by a
 * damaged record.
 */
const listOf = <T,>(list: T[] | undefined): T[] => (Array.isArray(list) ? list : [])

/** Older and damaged records lack parts of what a page reads. */
function fillGaps(result: CopperTestResult) {
  // Spreading `undefined` gives an empty object, so `Cable` and `Limit` can be read below without
  // a check, even from an empty record. The copies also leave the stored record unchanged. Single
  // values are not filled in: the status, the tester or a name can still be undefined.
  const job = { ...result.ProjectProfileDetail }
  return {
    ...result,
    ProjectProfileDetail: { ...job, Cable: { ...job.Cable }, Limit: { ...job.Limit } },
    Main_Data: listOf(result.Main_Data),
    Remote_Data: listOf(result.Remote_Data),
    Short_Data: listOf(result.Short_Data),
    Length: listOf(result.Length),
    Length_TestStatus: listOf(result.Length_TestStatus),
    Resistance: listOf(result.Resistance),
    Resistance_TestStatus: listOf(result.Resistance_TestStatus),
  }
}
/**
 * Functions that take this type rely on the lists and on `Cable` and `Limit` being there, so a
 * record has to go through `fillGaps` first.
 */
type WholeResult = ReturnType<typeof fillGaps>

/** What was measured, as it stands beside the job and the tester. */
interface Findings {
  /**
   * `JobAndTester` puts these after its five pairs about the job. The left column decides how many
   * rows are printed.
   */
  left: readonly Pair[]
  /**
   * Stands between four pairs about the tester and two for the position. It needs one pair fewer
   * than `left`: 4 + 2 + 2 on this side equals 5 + 3 on the other.
   */
  right: readonly Pair[]
}

/**
 * The wattage carries its unit in the cell, as its title has none.
 */
function portFindings(port: PoEData): Findings {
  const texts = strings.SummaryAutoTestScreen
  const values = readPort(port)
  return {
    left: [
      [texts.POEType, values.type.text],
      [texts.POEPair, values.pair.text],
      [texts.POEWattage, withUnit(values.wattage)],
    ],
    right: [
      [texts.POECLASS, values.class.text],
      [texts.POEVoltage, values.voltage.text],
    ],
  }
}

/**
 * A record that does not say gets the cross, the same as a plain no.
 */
const mark = (isSo: boolean | undefined): string => (isSo ? '✔' : '✖')

/**
 * The figures are one length and one resistance for the whole cable, while `Cable` prints those of
 * each pair. The unit stands in the title of the length, so it has to come from the same reading
 * as the figure.
 */
function cableFindings(result: WholeResult): Findings {
  const texts = strings.PDFHEADERS
  const { ProjectProfileDetail: job, DeviceInfoDetail: tester } = result
  const { length, resistance } = readCable(result)
  return {
    left: [
      [`${texts.Length} (${length.unit})`, <Figure key="length" {...length} />],
      [texts.Patched, mark(result.isPatched)],
      [texts.HighVoltage, mark(result.isHighVoltage)],
    ],
    right: [
      [getPDFTestOptionHeader(job, tester), job.TestOption],
      [`${texts.Resistance} ${texts.Omaga}`, <Figure key="resistance" {...resistance} />],
    ],
  }
}

interface Props {
  report: PageReport
  result: CopperTestResult
}

/**
 * Expects a record from `fillGaps`, since it reads the cable's name without a check. The tester is
 * not filled in and may be missing, hence the optional reads.
 */
function JobAndTester({ report, result, findings }: Props & { findings: Findings }) {
  const texts = strings.PDFHEADERS
  const about = circumstancesOf(result, report)
  const tester = result.DeviceInfoDetail
  const left: Pair[] = [
    about.testTime,
    about.project,
    about.job,
    about.operator,
    [texts.CableName, result.ProjectProfileDetail.Cable.Name],
    ...findings.left,
  ]
  const right: Pair[] = [
    [texts.DeviceModel, tester?.Model],
    [texts.SerialNumber, readSerialNumber(result)],
    [texts.Firmware_Version, tester?.STMVersion],
    about.connector,
    ...findings.right,
    about.latitude,
    about.longitude,
  ]
  // Rows are made from the left column, and the right one is looked up by index. A right column
  // that is longer would lose its last pairs, longitude first, without any error; a shorter one
  // leaves empty halves. Both have eight pairs now, so a pair added to one side usually needs one
  // on the other.
  return <PairTable rows={left.map((pair, row) => ({ left: pair, right: right[row] }))} />
}

/**
 * Looked up by the index of the value, so the order has to match that of `readPairs`: 0 is pair
 * 1-2, 1 is 3-6, 2 is 4-5 and 3 is 7-8.
 */
const pairTitles = ['LBLPair_1_2', 'LBLPair_3_6', 'LBLPair_5_4', 'LBLPair_7_8'] as const

/** A limit that is no number limits nothing. */
const limitText = ({ value, text }: MeasuredValue): string =>
  value === '-' || readDecimal(value) !== undefined ? text : ''

interface PairValuesProps {
  title: string
  limit: MeasuredValue
  /** By pair. */
  values: readonly MeasuredValue[]
}

/**
 * One table of the page, used for lengths and for resistances. The limit is the same in each row,
 * and its unit heads both columns, so the values must already be in that unit. A pair without a
 * status is treated as "-". A failing status colours the figure as well as the verdict.
 */
function PairValues({ title, limit, values }: PairValuesProps) {
  const texts = strings.PDFHEADERS
  return (
    <div className="table-wrapper">
      <table className="table-center tableData">
        <thead>
          <tr>
            <th>{title}</th>
            {[texts.LBLResult, texts.LBLLimit].map(column => (
              <th key={column}>
                {column} <span className="unit">({limit.unit})</span>
              </th>
            ))}
            <th>{texts.LBLPass_Fail}</th>
          </tr>
        </thead>
        <tbody>
          {values.map(({ text, status = '-' }, pair) => (
            <tr key={pair}>
              <th>{texts[pairTitles[pair]!]}</th>
              <td className={isMpoFail(status) ? 'fail' : undefined}>{text}</td>
              <td>{limitText(limit)}</td>
              <td>
                <Verdict status={status} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/** Pixels. It leaves room for a cable of four pairs on either paper, whatever phone made the report. */
const DRAWING_WIDTH = 500

/**
 * Turns the record into a model of the drawing and that into SVG text. The text is set into the
 * page as raw HTML, so `renderSvgPdf` has to escape whatever it takes from the record, such as the
 * remote ID.
 */
function drawWiremap(result: WholeResult): string {
  const { TestOption, Cable: cable } = result.ProjectProfileDetail
  // The spread hands over the flags for the kind of fault. The entries after it give the lists the
  // names the model reads and win over the record's own. Every test option but T568B is drawn as
  // A, and a record that does not say whether it was patched is drawn as patched. The pair
  // combinations become a text first, as a record may lack them.
  const model = computeWireMapModel({
    ...result,
    main: result.Main_Data,
    remote: result.Remote_Data,
    short: result.Short_Data,
    length: result.Length,
    resistance: result.Resistance,
    lengthUnit: CurrentSettingsInfo.unitValue,
    type: TestOption === TestOptionType.CU_T568B ? 'B' : 'A',
    sheildStatus: result.Shielded,
    isPatched: result.isPatched ?? true,
    remoteId: result.remoteId ?? '-',
    expectedMain: preparePairCombinations(String(cable.PairCombinations ?? '')),
    showConfiguredPairsOnly: true,
    targetWidth: DRAWING_WIDTH,
  })
  return renderSvgPdf(model)
}

/**
 * The pairs are read once and feed both tables, so row by row they speak of the same pair.
 */
function Cable({ result }: { result: WholeResult }) {
  const { LBLLength, LBLResistance } = strings.PDFHEADERS
  const pairs = readPairs(result)
  const limits = readCopperLimits(result.ProjectProfileDetail.Limit)
  return (
    <>
      <PairValues
        title={LBLLength}
        limit={limits.length}
        values={pairs.map(({ length }) => length)}
      />
      <PairValues
        title={LBLResistance}
        limit={limits.resistance}
        values={pairs.map(({ resistance }) => resistance)}
      />
      <header className="subject">{strings.AdapterPolarityScreen.WIREMAP}</header>
      <div
        className="ethernet-map"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: every text in the drawing is escaped
        dangerouslySetInnerHTML={{ __html: drawWiremap(result) }}
      />
    </>
  )
}

/** One sheet with all that was found on a cable or a port. */
export function CopperPage({ report, result: stored }: Props) {
  // Everything below reads the filled copy; the stored record may lack the objects and lists that
  // the other functions read without a check.
  const result = fillGaps(stored)
  // Only a plain `true` makes this a port. A record with port data but without that flag gets the
  // page of a cable.
  const port = result.PoEData?.isPoE === true ? result.PoEData : undefined
  // The same choice decides three things that belong together: the findings, whether "Info" is
  // judged, and whether pair tables and a wiremap follow.
  const findings = port ? portFindings(port) : cableFindings(result)
  return (
    <ResultPage
      report={report}
      cableId={result.ProjectProfileDetail.Cable.CableId ?? ''}
      status={result.TestStatus}
      isJudged={!port}
      appVersion={result.AppVersion}
    >
      <JobAndTester report={report} result={result} findings={findings} />
      {!port && <Cable result={result} />}
    </ResultPage>
  )
}
