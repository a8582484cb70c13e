import { PairTable, ResultPage, toDocument } from './page'
import type { JobReport } from './report'
import { reportStyles } from './styles'

const LOGO =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="64" height="64"%3E%3Crect width="64" height="64" rx="16" fill="%23174D6C"/%3E%3C/svg%3E'

/** Texts that stand in a sample page in place of the usual ones. */
interface SampleTexts {
  project?: string
  job?: string
  operator?: string
}

const lossRows = (index: number, shift: number) =>
  ['F1 Main to Remote', 'F2 Remote to Main', 'F1* Remote to Main', 'F2* Main to Remote'].map(
    (pair, row) => {
      const loss = ((index * 7 + row * 13 + shift) % 190) / 100
      return [pair, 'Pass', loss.toFixed(2), '2.05', (2.05 - loss).toFixed(2)]
    },
  )

const Loss = ({ title, rows }: { title: string; rows: string[][] }) => (
  <div className="column">
    <h2>{title}</h2>
    <table className="tableData customFirstColumn">
      <thead>
        <tr>
          {['Pair', 'Result', 'Loss', 'Limit', 'Margin'].map(head => (
            <th key={head}>{head}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(([pair, ...values]) => (
          <tr key={pair}>
            <th>
              <span>{pair}</span>
            </th>
            {values.map((value, column) => (
              <td key={column}>{value}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)

const Power = ({ side, near, far }: { side: string; near: string; far: string }) => (
  <div className={side}>
    <table className="tableData">
      <tbody>
        <tr>
          <th>Unit</th>
          <th>Reference Power</th>
        </tr>
        <tr>
          <th>Main</th>
          <td>{near}</td>
        </tr>
        <tr>
          <th>Remote</th>
          <td>{far}</td>
        </tr>
      </tbody>
    </table>
  </div>
)

/** A page with all that the page of a fiber result has; no two are the same. */
export const SamplePage = ({
  report,
  index,
  project = 'City Hospital',
  job = 'Riser 1',
  operator = 'A. Technician',
}: SampleTexts & { report: Pick<JobReport, 'logo' | 'printedAt'>; index: number }) => (
  <ResultPage
    report={report}
    cableId={`BLDG-A.01.${String(index).padStart(3, '0')}`}
    status={index % 9 === 8 ? 'Fail' : 'Pass'}
    appVersion="5.0.19"
  >
    <PairTable
      rows={[
        { left: ['Test Time', '07/03/2025, 14:05:09'], right: ['Limit', 'ISO 11801 OM4'] },
        { left: ['Project', project], right: ['CableType', 'MMF'] },
        { left: ['Job', job], right: ['Performance Grade', 'OM4'] },
        { left: ['Operator', operator], right: ['Connector', 'LC'] },
        { left: ['Device Model', 'Noxel MultiMode'] },
        { headings: ['Main Device info', 'Remote Device info'] },
        ...['Serial Number', 'STM Version', 'NRF Version', 'Hardware Version'].map(
          (label, row) =>
            ({
              look: 'indented',
              left: [label, `4.${row}.${index}`],
              right: [label, `5.${row}.${index}`],
            }) as const,
        ),
      ]}
    />
    <PairTable
      rows={[
        {
          left: ['Configuration', 'Dual Ended Bi-Direction'],
          right: ['Refractive Index (n1/n2)', '1.4820 / 1.4770'],
        },
        {
          left: ['Jumper Method', '1 Jumper'],
          right: ['Set Reference Date', '07/03/2025, 08:00:00'],
        },
        { left: ['No.End Connectors', 2], right: ['End Connector Loss', 0.75] },
        { left: ['No.Connectors', 1], right: ['Connector Loss', 0.75] },
        { left: ['No.Splices', 0], right: ['Splice Loss', 0.3] },
        { left: ['Latitude', '48.1371'], right: ['Longitude', '11.5754'] },
        { look: 'large', left: ['Length(m)', 100 + index], right: ['Delay(ns)', 490 + index] },
        { left: ['Length Limit (m)', ''], right: ['Result', ''] },
      ]}
    />
    <div className="row">
      <Loss title="850 nm" rows={lossRows(index, 3)} />
      <Loss title="1300 nm" rows={lossRows(index, 71)} />
    </div>
    <div className="row">
      <Power side="columns" near={`-20.${index}`} far={`-20.${index + 7}`} />
      <Power side="columns1" near={`-21.${index}`} far={`-21.${index + 3}`} />
    </div>
    <header style={{ fontWeight: 'bold', fontSize: 20, marginBottom: 8 }}>Compliant Network</header>
    <table>
      <tbody>
        <tr>
          <td>10GBASE-SR</td>
          <td>1000BASE-SX</td>
          <td>40GBASE-SR4</td>
        </tr>
      </tbody>
    </table>
  </ResultPage>
)

/** So many sample pages as one document. */
export function sampleDocument(count: number, texts: SampleTexts = {}, first = 0): string {
  const report = { logo: LOGO, printedAt: new Date(2025, 2, 7, 15).getTime() }
  return toDocument(
    Array.from({ length: count }, (_, index) => (
      <SamplePage key={index} report={report} index={first + index} {...texts} />
    )),
    reportStyles('A4', 'MMF'),
  )
}
