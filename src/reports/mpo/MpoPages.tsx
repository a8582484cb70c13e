// The pages of one MPO result: its job, its figures, and charts of what was measured on each fiber.
import { Fragment, type ReactNode } from 'react'
import type { MPOTestResult } from '../../core/records'
import { formatDecimalNumber } from '../../i18n/decimals'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { reservationOf } from '../../results/fiberValues'
import { formatMpoNumber } from '../../results/mpo/fiberFigures'
import { listNetworks } from '../../results/mpo/mpoValues'
import { type Pair, PairTable, ResultPage, StatusBadge, toDocument } from '../page'
import { lookOf } from '../pages/common'
import type { JobReport } from '../report'
import { formatMpoDb } from '../values'
import { CHART_WIDTH, type ChartSvgOptions, frameHeight, generateChartSvg } from './chart'
import { type JudgedLoss, type MpoReportStatistics, readMpoStatistics } from './figures'
import { cleaned, readInfoRows } from './infoRows'
import { type Block, placeBlocks } from './placing'
import { delaySkewChart, lengthDelayChart, lossChart } from './resultCharts'
import { columnWidth, GAP, INFORMATION, MPO_PAGE, mpoStyles, SECTION_TITLE } from './styles'

/**
 * The figures have to be those read from this very result, as the parts of the page take some
 * values from one and some from the other.
 */
interface Props {
  result: MPOTestResult
  figures: MpoReportStatistics
}

/** A value with the sign of its verdict; with none where nobody has judged it. */
const Judged = ({ status, children }: { status: string | undefined; children: ReactNode }) => (
  <span className="judged">
    {children}
    {lookOf(status) && <StatusBadge status={status} />}
  </span>
)

/**
 * "POLARITY_B" becomes "B", and "CUSTOM" is removed only when it is the whole text. Cleaning comes
 * first because `replace` needs a string whatever is stored, and again afterwards because nothing
 * may be left.
 */
const polarityOf = ({ ProjectProfileDetail: job }: MPOTestResult): string =>
  cleaned(cleaned(job?.polarityType).replace(/^POLARITY_|^CUSTOM$/, ''))

/**
 * A damaged record can hold a plain text instead of a list, which is then shown as it is after
 * cleaning. An empty list takes the same way. The blank between two names stands outside their
 * spans, so it belongs to neither.
 */
function networksOf(result: MPOTestResult): ReactNode {
  const names = listNetworks(result)
  if (!Array.isArray(names) || names.length === 0) return cleaned(names)
  return names.map((name, index) => (
    <span key={index}>
      {index > 0 && ' '}
      <span className="network">{`● ${cleaned(name)}`}</span>
    </span>
  ))
}

/** Of the lines for which the rows beside them have no room. */
const networksHeight = (result: MPOTestResult): number =>
  Math.max(0, Math.ceil(String(listNetworks(result) ?? '').length / 50) - 4) * 12

/**
 * Both tables of figures use these widths, which add up to 100%, so that their columns line up
 * below each other.
 */
const Columns = () => (
  <colgroup>
    {[26, 24, 25, 25].map((percent, index) => (
      <col key={index} style={{ width: `${percent}%` }} />
    ))}
  </colgroup>
)

/**
 * The sign beside the polarity is the verdict on the port map, not something derived from the
 * polarity itself. The cell of the networks spans the three rows from the tested fibers to the
 * worst skew, so the latter two rows have only two cells of their own. A row added among them
 * needs a larger `rowSpan`.
 */
function TestSummary({ result, figures }: Props) {
  const texts = strings.PDFHEADERS
  const { value, fiber, status } = figures.worstDelaySkew
  return (
    <>
      <div className="section centered">{texts.TestSummary}</div>
      <table className="figures">
        <Columns />
        <tbody>
          <tr>
            <th>{texts.MPO_PolarityType}</th>
            <td>
              <Judged status={result.PortMapTestStatus}>{polarityOf(result)}</Judged>
            </td>
            <th colSpan={2} className="head">
              {texts.LBLCompliantNetwork}
            </th>
          </tr>
          <tr>
            <th>{texts.MPO_FibersTested}</th>
            <td>{figures.testedCount}</td>
            <td colSpan={2} rowSpan={3}>
              {networksOf(result)}
            </td>
          </tr>
          <tr>
            <th>{texts.MPO_PassRate}</th>
            <td>{`${figures.passRate}%`}</td>
          </tr>
          <tr>
            <th>{texts.MPO_WorstDelaySkew}</th>
            <td>
              <Judged status={status}>
                {`${value === null ? '-' : formatDecimalNumber(value)} ns `}
                <b className={lookOf(status)}>{fiber}</b>
              </Judged>
            </td>
          </tr>
        </tbody>
      </table>
    </>
  )
}

/**
 * The sign is written by hand and the number without it, so a margin of zero reads "+0.00 dB" and
 * one of -0.01 reads "-0.01 dB". A null margin, where there is nothing to compare, gives a dash.
 */
function marginText(margin: number | null): string {
  if (margin === null) return '-'
  return `${margin < 0 ? '-' : '+'}${formatDecimalNumber(Math.abs(margin), 2)} dB`
}

/**
 * A worst loss has the limit of the wavelength at which it occurred, so the limits can differ from
 * row to row. With 2.5 dB everywhere the first row draws one cell over all four and the others
 * leave it out; with 0.75 and 0.6 each row draws its own.
 */
function LossSummary({ figures }: Pick<Props, 'figures'>) {
  const texts = strings.PDFHEADERS
  const rows: [string, JudgedLoss][] = [
    [formatString(texts.MPO_AverageLossShort, texts.WL1310), figures.averageShort],
    [formatString(texts.MPO_AverageLossLong, texts.WL1550), figures.averageLong],
    [texts.MPO_WorstLossMR, figures.worstMain],
    [texts.MPO_WorstLossRM, figures.worstRemote],
  ]
  // One cell says it for all rows, unless the wavelengths have different limits.
  const isShared = new Set(rows.map(([, { limit }]) => limit)).size === 1
  return (
    <table className="figures">
      <Columns />
      <thead>
        <tr>
          <th colSpan={2}>{texts.LBLLoss}</th>
          <th>{texts.LBLLimit}</th>
          <th>{texts.LBLMargin}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(([label, { value, limit, margin, fiber, status }], index) => (
          <tr key={index}>
            <th>{label}</th>
            <td>
              {`${formatMpoDb(value)} `}
              <b className={lookOf(status)}>{fiber}</b>
            </td>
            {(index === 0 || !isShared) && (
              <td rowSpan={isShared ? rows.length : undefined}>{formatMpoDb(limit)}</td>
            )}
            <td className={lookOf(status)}>
              <Judged status={status}>{marginText(margin)}</Judged>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/** A title, and beside it the worst value of what it is about. */
const Section = ({ title, worst }: { title: string; worst?: Pair }) => (
  <div className="section">
    <span>{title}</span>
    {worst && (
      <span>
        {`${worst[0]} : `}
        <span className="worst">{worst[1]}</span>
      </span>
    )}
  </div>
)

interface ChartsProps {
  charts: readonly ChartSvgOptions[]
  /**
   * In units of the chart, not in pixels; `blocksOf` converts it before it gets here.
   */
  rowHeight: number
  /** One over each chart, or one over all. */
  titles: readonly ReactNode[]
}

/**
 * Titles and charts are in separate rows, so that a single title can stand over two charts.
 */
const Charts = ({ charts, rowHeight, titles }: ChartsProps) => (
  <div className="block">
    <div className="charts">
      {titles.map((title, index) => (
        <div key={index}>{title}</div>
      ))}
    </div>
    <div className="charts">
      {charts.map((chart, index) => (
        <div key={index}>{generateChartSvg(chart, rowHeight)}</div>
      ))}
    </div>
  </div>
)

/** The larger of the worst losses in both directions. */
const worstOf = ({ worstMain, worstRemote }: MpoReportStatistics): JudgedLoss =>
  (worstMain.value ?? 0) >= (worstRemote.value ?? 0) ? worstMain : worstRemote

/**
 * Describes the blocks before anything is drawn: how high each is apart from its fibers, and how
 * many fiber rows it has. Drawing waits in `draw`, because the height of a row is known only once
 * the blocks have been placed on sheets.
 */
function blocksOf(props: Props & { report: JobReport }): Block[] {
  const texts = strings.PDFHEADERS
  const { result, figures, report } = props
  /** Pixels of a unit of the charts. */
  const unit = columnWidth(report.pageSize) / CHART_WIDTH
  // The title over both loss charts names a single value. With 0.61 dB one way and 0.75 dB back it
  // is the 0.75; when both are equal, the way from the main tester is named.
  const worst = worstOf(figures)
  const { value: skew, fiber: slowest } = figures.worstDelaySkew
  // The charts of a block stand side by side, so the taller frame decides its height. Frames are
  // measured in chart units and multiplied by `unit` to add up with the title and the gap in
  // pixels.
  const charts = (titles: readonly ReactNode[], ...options: ChartSvgOptions[]): Block => ({
    height: SECTION_TITLE + GAP + unit * Math.max(...options.map(frameHeight)),
    rows: figures.fibers.length,
    // The way back from pixels to chart units: at half a pixel per unit, a row of 10 pixels has to
    // be drawn 20 units high to come out right.
    draw: rowHeight => <Charts charts={options} rowHeight={rowHeight / unit} titles={titles} />,
  })
  // The blocks are listed in reading order. The first has no fiber rows and ignores the row
  // height, but it grows with the list of networks: 260 characters make six lines, two more than
  // fit, which adds 24 to its height.
  return [
    {
      height: INFORMATION + networksHeight(result),
      rows: 0,
      draw: () => (
        <>
          <PairTable rows={readInfoRows(result, report)} />
          <TestSummary result={result} figures={figures} />
          <LossSummary figures={figures} />
        </>
      ),
    },
    charts(
      [
        <Section
          key="loss"
          title={texts.MPO_LossDetail}
          worst={[
            texts.MPO_WorstLoss,
            formatString(texts.MPO_AtFiber, formatMpoDb(worst.value), worst.fiber ?? '-'),
          ]}
        />,
      ],
      lossChart(figures, 'shortData'),
      lossChart(figures, 'longData'),
    ),
    charts(
      [
        <Section key="length" title={texts.MPO_LengthDelayDetail} />,
        <Section
          key="skew"
          title={texts.MPO_DelaySkewDetail}
          worst={[
            texts.MPO_WorstDelaySkew,
            formatString(texts.MPO_AtFiber, `${formatMpoNumber(skew) || '-'} ns`, slowest ?? '-'),
          ]}
        />,
      ],
      lengthDelayChart(figures),
      delaySkewChart(figures),
    ),
  ]
}

/** One MPO result as a complete document of its own. */
export function generateMPOSummaryPDF(result: MPOTestResult, report: JobReport): string {
  // Read once and handed to tables and charts alike, so that both show the same verdicts and worst
  // values.
  const figures = readMpoStatistics(result)
  const { pageSize } = report
  // The blocks get one gap less than the content height of the sheet. Each page that comes back
  // brings its own row height, which has to be used for all blocks on it.
  const pages = placeBlocks(blocksOf({ result, figures, report }), MPO_PAGE[pageSize].content - GAP)
  // Every sheet repeats the cable, the status and the version, so each can be read alone. The
  // identifier falls back to those of the result only where the cable has none stored at all; an
  // empty one does not fall through `??`.
  return toDocument(
    pages.map(({ blocks, rowHeight }, index) => (
      <ResultPage
        key={index}
        report={report}
        idTitle={strings.PDFHEADERS.MPO_CableID}
        cableId={cleaned(result.ProjectProfileDetail?.Cable?.CableId ?? result.Id ?? result.ID)}
        status={cleaned(result.TestStatus)}
        reservation={reservationOf(result)}
        appVersion={cleaned(result.AppVersion, '')}
      >
        {blocks.map((block, position) => (
          <Fragment key={position}>{block.draw(rowHeight)}</Fragment>
        ))}
      </ResultPage>
    )),
    mpoStyles(pageSize),
  )
}
