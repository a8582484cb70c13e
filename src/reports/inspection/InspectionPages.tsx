/*
 * Builds the printable document about the inspected end faces of one result.
 * buildInspectionPdfPages turns the saved set into a list of slots, and the components draw from
 * that one list a summary, a picture with its verdict for each slot, and a table of the zones. The
 * order of the slots decides both the order of the pictures and that of the column pairs in the
 * table, so the two can be read side by side. Nothing is kept between calls.
 */
import { AppVersion } from '../../core/constants'
import { formatTestTime, normalizeEpochSeconds } from '../../core/times'
import { strings } from '../../i18n/strings'
import { translateCriteria, withWholeSizes } from '../../inspection/endFaces/records'
import type { InspectionSet } from '../../storage/inspectionSets'
import { type InspectionSlot, inspectionSlots } from '../inspections'
import { Foot, toDocument } from '../page'
import type { JobReport } from '../report'
import { inspectionStyles } from './inspectionStyles'
import { isInformation, limitOf, nameOfSlot, sharedRow, toZoneRuns } from './inspectionTables'

/**
 * Class names for the style sheet. A verdict not listed here, such as INFO or the dash of an empty
 * cell, gets the class info.
 */
const looks: Partial<Record<string, string>> = { PASS: 'pass', FAIL: 'fail' }

/**
 * The default applies only when the verdict is undefined, so a record without one is shown as
 * INFO.
 */
const Verdict = ({ verdict = 'INFO' }: { verdict?: string }) => (
  <b className={looks[verdict] ?? 'info'}>{verdict}</b>
)

const SummaryRow = ({ title, lines }: { title: string; lines: readonly string[] }) => (
  <tr>
    <th>{title}</th>
    <td>
      {lines.map((line, index) => (
        <div key={index}>{line}</div>
      ))}
    </td>
  </tr>
)

/**
 * Takes unknown because a saved record may hold anything; what gives no seconds is written as a
 * dash. formatTestTime wants milliseconds, so 1700000000 is passed on as 1700000000000.
 */
function writeTime(timestamp: unknown): string {
  const seconds = normalizeEpochSeconds(timestamp)
  return seconds === undefined ? '-' : formatTestTime(seconds * 1000)
}

function Capture({ slot }: { slot: InspectionSlot }) {
  const { verdict, timestamp, images } = slot.record
  // A record without images leaves data undefined, and the picture is then left out while verdict,
  // time and reasons remain.
  const { data, format } = images?.original ?? {}
  // Any format other than png, a missing one included, is declared as jpeg. The data goes into the
  // page itself, so the document needs no image file beside it.
  const type = format === 'png' ? 'png' : 'jpeg'
  // An informational record explains itself with its single infoReason; others have a list, which
  // may be missing.
  const reasons = isInformation(slot.record) ? [verdict?.infoReason] : (verdict?.reasons ?? [])
  return (
    <div className="capture">
      {data && <img src={`data:image/${type};base64,${data}`} alt={nameOfSlot(slot)} />}
      <p>
        <b>{nameOfSlot(slot)} &nbsp; </b>
        <Verdict verdict={verdict?.overall} />
      </p>
      <p>{`${strings.PDFHEADERS.Test_Time}: ${writeTime(timestamp)}`}</p>
      {reasons.map((reason, index) => (
        <p key={index}>{reason}</p>
      ))}
    </div>
  )
}

/** A number stays with its word where the name takes two lines. */
const SlotName = ({ slot }: { slot: InspectionSlot }) =>
  nameOfSlot(slot)
    .split(/(?<=\/ )/)
    .map(part => (
      <span key={part} className="part">
        {part}
      </span>
    ))

/**
 * Each slot has two columns, count and result, under one heading. The findings of a row must
 * therefore be in the order of the slots, with a gap where a slot lacks the criterion: a gap is
 * drawn as dashes, while a shorter list would move cells under the wrong slot. The zone is written
 * only in the first row of its run and spans the others.
 */
function ZoneTable({ slots }: { slots: readonly InspectionSlot[] }) {
  const runs = toZoneRuns(slots)
  // Without zones the heading is left out too, not just the table.
  if (runs.length === 0) return null
  const texts = strings.SummaryAutoTestScreen
  // Zone and criteria take 10 and 40 percent, and the slots share the other half, two columns
  // each. Two slots give 50 / 2 / 2 = 12.5 percent for a column. No slots would mean dividing by
  // zero, but then there are no runs and the function has returned already.
  const width = { width: `${50 / slots.length / 2}%` }
  return (
    <>
      <h2>{texts.INSPECTION_DETAILS_TITLE}</h2>
      <table className="zones">
        <colgroup>
          <col style={{ width: '10%' }} />
          <col style={{ width: '40%' }} />
          {slots.flatMap((_, index) => [
            <col key={`${index} count`} style={width} />,
            <col key={`${index} result`} style={width} />,
          ])}
        </colgroup>
        <thead>
          <tr>
            <th rowSpan={2}>{texts.INSPECTION_ZONE}</th>
            <th rowSpan={2}>{texts.INSPECTION_CRITERIA}</th>
            {slots.map(slot => (
              <th key={nameOfSlot(slot)} colSpan={2}>
                <SlotName slot={slot} />
              </th>
            ))}
          </tr>
          <tr>
            {slots.flatMap(slot => [
              <th key={`${nameOfSlot(slot)} count`}>{texts.INSPECTION_COUNTS}</th>,
              <th key={`${nameOfSlot(slot)} result`}>{texts.INSPECTION_RESULT}</th>,
            ])}
          </tr>
        </thead>
        {runs.map(({ zone, rows }, index) => (
          <tbody key={index}>
            {rows.map(({ criteria, findings }, row) => (
              <tr key={criteria}>
                {row === 0 && (
                  <td className="middle" rowSpan={rows.length}>
                    {zone}
                  </td>
                )}
                <td>{withWholeSizes(translateCriteria(criteria))}</td>
                {findings.flatMap((finding, slot) => [
                  <td key={`${slot} count`} className="middle">
                    {finding?.count ?? '-'}
                  </td>,
                  <td key={`${slot} result`} className="middle">
                    <Verdict verdict={finding?.result || '-'} />
                  </td>,
                ])}
              </tr>
            ))}
          </tbody>
        ))}
      </table>
    </>
  )
}

/**
 * Only what the pages print or are sized by, so a caller does not need a whole JobReport.
 */
type PageReport = Pick<JobReport, 'projectName' | 'profileName' | 'pageSize' | 'printedAt'>

interface InspectionPagesProps {
  label: string
  slots: readonly InspectionSlot[]
  report: PageReport
}

/**
 * The edges and the foot stand outside main, apart from the content that flows. Names that are
 * empty are written as a dash, and probe and limit go through sharedRow, which is given all slots
 * and returns the lines to print.
 */
const InspectionPages = ({ label, slots, report }: InspectionPagesProps) => {
  const texts = strings.SummaryAutoTestScreen
  const { Project, Job, Limit } = strings.PDFHEADERS
  return (
    <>
      <div className="edge left" />
      <div className="edge right" />
      <Foot report={report} appVersion={AppVersion.VERSION} />
      <main>
        <h1>{`${texts.INSPECTION}: ${label}`}</h1>
        <table className="summary">
          <tbody>
            <SummaryRow title={Project} lines={[report.projectName || '-']} />
            <SummaryRow title={Job} lines={[report.profileName || '-']} />
            <SummaryRow
              title={texts.INSPECTION_PROBE}
              lines={sharedRow(slots, ({ probeSsid }) => probeSsid)}
            />
            <SummaryRow title={Limit} lines={sharedRow(slots, limitOf)} />
          </tbody>
        </table>
        <div className="captures">
          {slots.map(slot => (
            <Capture key={nameOfSlot(slot)} slot={slot} />
          ))}
        </div>
        <ZoneTable slots={slots} />
      </main>
    </>
  )
}

/** One document with all that was seen on the end faces of a result; none when there is nothing. */
export function buildInspectionPdfPages(
  inspections: InspectionSet | undefined,
  label: string,
  report: PageReport,
): string[] {
  const slots = inspectionSlots(inspections)
  // An empty list lets the caller add the pages without a check, and keeps a document with only a
  // heading from being printed.
  if (slots.length === 0) return []
  const pages = <InspectionPages label={label} slots={slots} report={report} />
  // The styles depend on the number of slots as well as on the page size, so they are made for
  // each document.
  return [toDocument(pages, inspectionStyles(report.pageSize, slots.length))]
}
