// What the pages of a report have in common. A page is written as a React component, so that every
// text in it is escaped, and becomes HTML that the PDF is made from. It runs no effects.
import type { ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { Status } from '../core/constants'
import { formatTestTime } from '../core/times'
import { strings } from '../i18n/strings'
import { isMpoPass } from '../measurement/mpoGrading'
import type { JobReport } from './report'

const CHECK = 'M9.2 16.6 4.9 12.3l-1.4 1.4 5.7 5.7L20.5 8.1l-1.4-1.4z'
const CROSS =
  'M7.4 6 6 7.4 10.6 12 6 16.6 7.4 18l4.6-4.6 4.6 4.6 1.4-1.4-4.6-4.6L18 7.4 16.6 6 12 10.6z'

const LETTER_I = 'M10.8 4.6h2.4v2.8h-2.4zM10.8 9.4h2.4v10h-2.4z'

const badges = {
  pass: { className: 'pass-icon', sign: CHECK },
  fail: { className: 'fail-icon', sign: CROSS },
  info: { className: 'info-icon', sign: LETTER_I },
}

interface StatusBadgeProps {
  status: string | undefined
  /** Off for what is described rather than tested, such as a live port. */
  isJudged?: boolean
}

/** A check mark for "Pass" and "Pass*", a cross for everything else that was judged. */
export function StatusBadge({ status, isJudged = true }: StatusBadgeProps) {
  const isInfo = !isJudged && status === Status.INFO
  const { className, sign } = badges[isInfo ? 'info' : isMpoPass(status) ? 'pass' : 'fail']
  return (
    <span className={className}>
      <svg className="status-icon-svg" viewBox="0 0 24 24" aria-hidden>
        <path fill="#FFFFFF" d={sign} />
      </svg>
    </span>
  )
}

interface FootProps {
  report: Pick<JobReport, 'printedAt'>
  /** Of the app that made what the page shows. */
  appVersion: string | undefined
}

/** At the foot of every sheet, also of those with end faces. */
export function Foot({ report, appVersion }: FootProps) {
  const { LBLVersion, LBLSemiColon, LBLPrintedON } = strings.PDFHEADERS
  return (
    <div className="footer">
      <div className="footer-left">{`${LBLVersion} ${LBLSemiColon} ${appVersion ?? ''}`}</div>
      <div>{`${LBLPrintedON} ${LBLSemiColon} ${formatTestTime(report.printedAt)}`}</div>
    </div>
  )
}

interface PageProps extends FootProps {
  report: Pick<JobReport, 'logo' | 'printedAt'>
  /** Left in the header band. */
  title: string
  /** Right in the header band. */
  right: ReactNode
  /** Beside that. */
  badge?: ReactNode
  children: ReactNode
}

/** One sheet of paper. What is too long for its place is drawn smaller. */
export function Page({ report, title, right, badge, appVersion, children }: PageProps) {
  return (
    <section className="page">
      <div className="container">
        <div className="side">
          <div className="title">
            <div data-fit>{title}</div>
          </div>
        </div>
        <img className="logo" src={report.logo} alt="" />
        <div className="side">
          <div className="title right">
            <div data-fit>{right}</div>
          </div>
          {badge}
        </div>
      </div>
      <div className="containerBody">
        <div data-fit>{children}</div>
      </div>
      <Foot report={report} appVersion={appVersion} />
    </section>
  )
}

interface ResultPageProps
  extends Pick<PageProps, 'report' | 'appVersion' | 'children'>,
    StatusBadgeProps {
  cableId: string
  /** It stays English on the pages of all but MPO cables. */
  idTitle?: string
  /** What the reader of the verdict has to know. */
  reservation?: string
}

/** The page of one fiber or copper result. */
export const ResultPage = ({
  cableId,
  idTitle = 'Cable ID',
  status,
  isJudged,
  reservation,
  ...page
}: ResultPageProps) => (
  <Page
    {...page}
    title={`${idTitle}: ${cableId}`}
    right={
      <>
        {`${strings.PDFHEADERS.TestSummary}: ${status ?? ''}`}
        {reservation && <div className="reservation">{reservation}</div>}
      </>
    }
    badge={<StatusBadge status={status} isJudged={isJudged} />}
  />
)

/** A label and its value. */
export type Pair = readonly [label: string, value: ReactNode]

/** What stands left and right in a row of a `PairTable`; a missing half stays empty. */
export interface PairRow {
  left?: Pair
  right?: Pair
  /** The labels stand in from the edge, or the row is set in larger type. */
  look?: 'indented' | 'large'
}

/** Titles over the two halves of a `PairTable`. */
export interface PairHeading {
  headings: readonly [left: string, right?: string]
}

/** The lines of a long value begin beneath each other, not beneath the colon. */
const PairCells = ({ pair }: { pair: Pair | undefined }) => (
  <>
    <th>{pair?.[0]}</th>
    <td>
      {pair && (
        <>
          <span className="colon">: </span>
          {pair[1]}
        </>
      )}
    </td>
  </>
)

/** Labels with their values, two in a row. */
export const PairTable = ({ rows }: { rows: readonly (PairRow | PairHeading)[] }) => (
  <table className="pairs">
    <colgroup>
      {[20, 30, 21.6, 28.4].map((percent, index) => (
        <col key={index} style={{ width: `${percent}%` }} />
      ))}
    </colgroup>
    <tbody>
      {rows.map((row, index) =>
        'headings' in row ? (
          <tr key={index} className="heading">
            <th colSpan={2}>{row.headings[0]}</th>
            <th colSpan={2}>{row.headings[1]}</th>
          </tr>
        ) : (
          <tr key={index} className={row.look}>
            <PairCells pair={row.left} />
            <PairCells pair={row.right} />
          </tr>
        ),
      )}
    </tbody>
  </table>
)

/** What is printed, as HTML. */
export const toMarkup = (page: ReactNode): string => renderToStaticMarkup(page)

/**
 * A complete HTML document of what was printed, one sheet of paper for each child of the body: where a
 * `Page` ends, or where its style sheet says so with `break-before` or `break-after`. What is longer than
 * a sheet flows over several, each with what is `position: fixed`. The PDF has texts, backgrounds, borders,
 * pictures and inline SVG; it leaves out shadows, background pictures, gradients and what `::before` adds.
 */
export const bindPages = (printed: readonly string[], styles: string): string =>
  `<!DOCTYPE html><html><head><meta charset="utf-8"><style>${styles}</style></head>` +
  `<body>${printed.join('')}</body></html>`

export const toDocument = (pages: ReactNode, styles: string): string =>
  bindPages([toMarkup(pages)], styles)
