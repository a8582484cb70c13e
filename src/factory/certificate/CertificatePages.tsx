import type { ReactNode } from 'react'
import { AppVersion } from '../../core/constants'
import type { DeviceInfoModel } from '../../core/records'
import type { CertificateReportConfig } from '../../core/state/certificateConfig'
import { toDocument } from '../../reports/page'
import { IMAGE_CONSTANT } from '../../ui/images'
import { lightSourceRows, type PowerRow, powerMeterRows, type TesterIdentity } from './certificate'
import type { LightSourceMeasurements } from './lightSource'

const styles = `
@page { size: A4; margin: 0 }
* { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact }
body { margin: 0; font: 10px/1.45 Arial, Helvetica, sans-serif; color: #111; background: #fff }
p { margin: 0; text-align: justify }
table { border-collapse: collapse }
.sheet { position: relative; width: 210mm; height: 296mm; overflow: hidden }
.sheet + .sheet { break-before: page }
/* What is longer than usual is drawn smaller, so that it stays clear of what stands below it. */
.statement { width: 150mm; height: 218mm; margin: 0 auto; padding-top: 22mm }
.values { width: 134mm; height: 276mm; margin: 0 auto; padding-top: 20mm }
.version { position: absolute; right: 22mm; bottom: 12mm; color: #666; font-size: 9px }

.logo { display: block; width: 42mm; margin: 0 auto 9mm }
h1 { margin: 0 0 12mm; font-size: 19px; line-height: 1.35; text-align: center }
.facts { width: 100%; margin-bottom: 9mm; font-size: 11px }
.facts td { padding: 1.3mm 0; vertical-align: top; overflow-wrap: anywhere }
.facts td:first-child { width: 52mm }
.facts td:nth-child(2) { width: 6mm }
.facts td:last-child { font-weight: bold }
.interval { margin: 7mm 0 2mm; font-weight: bold }
.signature {
  position: absolute; right: 30mm; bottom: 35mm; left: 30mm;
  display: flex; align-items: flex-end; justify-content: space-between; gap: 8mm
}
.signature td { padding: 0.8mm 0 }
.signature td:nth-child(2) { padding: 0 3mm }
.signer { text-align: right }
.signer > :first-child { margin-bottom: 9mm }

h2 { margin: 0 0 4mm; font-size: 11px; text-decoration: underline }
.grid th, .grid td { border: 1px solid #000; text-align: center; vertical-align: middle; overflow-wrap: anywhere }
.equipment { width: 100%; margin-bottom: 10mm; font-size: 7.5px }
.equipment th, .equipment td { padding: 1.2mm }
.chart { width: 72mm; margin: 0 auto 11mm; font: bold 12px/1.35 "Times New Roman", serif; text-align: center }
.chart > div { padding: 2.4mm; border: 1px solid #000; border-radius: 2mm }
.arrow { display: block; font-size: 15px; line-height: 1.5 }
.power { width: 108mm; margin: 0 auto; table-layout: fixed }
.power th, .power td { padding: 1.3mm }
.power th:first-child { width: 27% }
.caption { margin: 1.6mm 0 8mm; font-size: 7px; font-weight: bold; text-align: center }
`

interface SheetProps {
  className: string
  children: ReactNode
  /** At its place near the lower edge. */
  foot?: ReactNode
}

const Sheet = ({ className, children, foot }: SheetProps) => (
  <section className="sheet">
    <div className={className}>
      <div data-fit>{children}</div>
    </div>
    {foot}
    <div className="version">{`Ver ${AppVersion.VERSION}`}</div>
  </section>
)

type Fact = readonly [label: string, value: string]

const Facts = ({ className, rows }: { className?: string; rows: readonly Fact[] }) => (
  <table className={className}>
    <tbody>
      {rows.map(([label, value]) => (
        <tr key={label}>
          <td>{label}</td>
          <td>:</td>
          <td>{value}</td>
        </tr>
      ))}
    </tbody>
  </table>
)

interface PowerTableProps {
  identity: TesterIdentity
  rows: readonly PowerRow[]
  caption: string
}

const PowerTable = ({ identity: { model, serialNumber }, rows, caption }: PowerTableProps) => (
  <>
    <table className="grid power">
      <thead>
        <tr>
          <th>Wavelength</th>
          <th>
            {`${model} (dBm)`}
            <br />
            {`S/N : ${serialNumber === '-' ? 'MM-' : serialNumber}`}
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map(([wavelength, power]) => (
          <tr key={wavelength}>
            <td>{wavelength}</td>
            <td>{power}</td>
          </tr>
        ))}
      </tbody>
    </table>
    <div className="caption">{caption}</div>
  </>
)

export interface Certificate {
  tester: DeviceInfoModel
  identity: TesterIdentity
  config: CertificateReportConfig
  light: LightSourceMeasurements
}

const Signature = ({ identity, config }: Pick<Certificate, 'identity' | 'config'>) => (
  <div className="signature">
    <Facts
      rows={[
        ['Calibration Date', identity.calibrationDate],
        ['Calibration Facility', 'Factory'],
      ]}
    />
    <div className="signer">
      <div>{config.qualityManagementSignatureTitle}</div>
      <div>{config.qualityManagerName}</div>
      <div>{config.qualityCompanyName}</div>
    </div>
  </div>
)

const columns = [
  ['No.', 'no'],
  ['Test Equipment', 'testEquipment'],
  ['Model', 'model'],
  ['Serial Number', 'serialNumber'],
  ['Manufacturer', 'manufacturer'],
] as const

const Equipment = ({ rows }: { rows: CertificateReportConfig['testEquipmentDetails'] }) => (
  <table className="grid equipment">
    <thead>
      <tr>
        {columns.map(([title]) => (
          <th key={title}>{title}</th>
        ))}
      </tr>
    </thead>
    <tbody>
      {rows.map((row, index) => (
        <tr key={index}>
          {columns.map(([title, field]) => (
            <td key={title}>{row[field]}</td>
          ))}
        </tr>
      ))}
    </tbody>
  </table>
)

/** The two pages of the certificate. */
const CertificatePages = ({ tester, identity, config, light }: Certificate) => (
  <>
    <Sheet className="statement" foot={<Signature identity={identity} config={config} />}>
      <img className="logo" src={IMAGE_CONSTANT.QorvellNetworksLogo} alt="" />
      <h1>
        Certificate of Calibration
        <br />
        {'Compliance & Traceability'}
      </h1>
      <Facts
        className="facts"
        rows={[
          ['Manufacturer', 'Qorvell Networks Pte Ltd'],
          ['Model Number', identity.model],
          ['Serial Number', identity.serialNumber],
          ['Description', identity.description],
          ['Country of Manufacture', config.countryOfManufacture],
          ['Ambient Temperature', config.ambientTemperature],
          ['Relative Humidity', config.relativeHumidity],
        ]}
      />
      <p>{config.traceabilityStatement}</p>
      <div className="interval">Calibration Interval :</div>
      <p>{config.calibrationInterval}</p>
    </Sheet>
    <Sheet className="values">
      <h2>LABORATORY EQUIPMENT TRACEABILITY</h2>
      <Equipment rows={config.testEquipmentDetails} />
      <h2>TRACEABILITY CHART</h2>
      <div className="chart">
        <div>
          National Standards Body
          <br />
          (NIST)
        </div>
        <span className="arrow">↑</span>
        <div>
          Power Meter
          <br />
          {config.testEquipmentDetails[0]?.model || 'KI2600'}
        </div>
        <span className="arrow">↑</span>
        <div>{identity.model}</div>
      </div>
      <PowerTable
        identity={identity}
        rows={powerMeterRows(tester)}
        caption="Table 1. Power Meter Measurements"
      />
      <PowerTable
        identity={identity}
        rows={lightSourceRows(identity.kind, light)}
        caption="Table 2. Light Source Measurements"
      />
    </Sheet>
  </>
)

export const toCertificateDocument = (certificate: Certificate): string =>
  toDocument(<CertificatePages {...certificate} />, styles)
