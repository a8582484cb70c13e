import type { Foreign } from '../../platform/documentStore'
import { buildSettings } from '../buildSettings'

interface CertificateEquipment {
  no: string
  testEquipment: string
  model: string
  serialNumber: string
  manufacturer: string
}

/** What all certificates of calibration have in common. */
export interface CertificateReportConfig {
  countryOfManufacture: string
  ambientTemperature: string
  relativeHumidity: string
  traceabilityStatement: string
  calibrationInterval: string
  qualityManagementSignatureTitle: string
  qualityManagerName: string
  qualityCompanyName: string
  testEquipmentDetails: CertificateEquipment[]
}

const defaultEquipment: CertificateEquipment = {
  no: '1',
  testEquipment: 'Optical Power Meter',
  model: 'KI2600-InGaAs',
  serialNumber: '37356',
  manufacturer: 'Kingfisher International',
}

/** Only for phones that have not read the cloud's texts yet, and for what those lack. */
export const DEFAULT_CERTIFICATE_REPORT_CONFIG: Readonly<CertificateReportConfig> = {
  countryOfManufacture: 'INDIA',
  ambientTemperature: '( 23 +/- 3 ) °C',
  relativeHumidity: '30% ~ 70%',
  traceabilityStatement:
    'Qorvell Networks certifies that the above listed instrument has been calibrated using standards with accuracies that are traceable to the National Institute of Standards and Technology (NIST) or other national laboratories. Accuracies have been derived from accepted values of physical constants, or have been derived by ratio type of self-calibration technique.',
  calibrationInterval:
    'The instrument has a calibration cycle of 18 months; it should be re-calibrated every 18 months. Calibration does not deteriorate during storage prior to putting the instrument in active use. Calibration cycle of the instrument can be considered to start on the date the instrument was purchased by end user. First re-calibration will become due 18 months from that date.',
  qualityManagementSignatureTitle: 'Quality Management Signature',
  qualityManagerName: buildSettings.qualityManagerName,
  qualityCompanyName: 'Qorvell Networks Pte Ltd',
  testEquipmentDetails: [defaultEquipment],
}

const isRecord = (value: unknown): value is Foreign => typeof value === 'object' && value !== null

const textOr = (value: unknown, fallback: string): string =>
  (typeof value === 'string' && value.trim()) || fallback

/** Spreadsheets and cloud documents hold row and serial numbers as numbers, too. */
const numberTextOr = (value: unknown, fallback: string): string =>
  textOr(typeof value === 'number' ? String(value) : value, fallback)

function mergeEquipment(raw: unknown, base: CertificateEquipment[]): CertificateEquipment[] {
  if (!Array.isArray(raw)) return base
  const rows = raw.flatMap((row: unknown, index) => {
    if (!isRecord(row)) return []
    const fallback = base[index] ?? defaultEquipment
    return {
      no: numberTextOr(row.no, fallback.no),
      testEquipment: textOr(row.testEquipment, fallback.testEquipment),
      model: textOr(row.model, fallback.model),
      serialNumber: numberTextOr(row.serialNumber, fallback.serialNumber),
      manufacturer: textOr(row.manufacturer, fallback.manufacturer),
    }
  })
  return rows.length > 0 ? rows : base
}

/** Lays a fetched configuration over what stands; a blank or malformed field changes nothing. */
export function normalizeCertificateReportConfig(
  fetched: object = {},
  base: Partial<CertificateReportConfig> = DEFAULT_CERTIFICATE_REPORT_CONFIG,
): CertificateReportConfig {
  const raw: Foreign = { ...fetched }
  const start = { ...DEFAULT_CERTIFICATE_REPORT_CONFIG, ...base }
  const equipment = base.testEquipmentDetails?.length
    ? base.testEquipmentDetails
    : DEFAULT_CERTIFICATE_REPORT_CONFIG.testEquipmentDetails
  return {
    countryOfManufacture: textOr(raw.countryOfManufacture, start.countryOfManufacture),
    ambientTemperature: textOr(raw.ambientTemperature, start.ambientTemperature),
    relativeHumidity: textOr(raw.relativeHumidity, start.relativeHumidity),
    traceabilityStatement: textOr(raw.traceabilityStatement, start.traceabilityStatement),
    calibrationInterval: textOr(raw.calibrationInterval, start.calibrationInterval),
    qualityManagementSignatureTitle: textOr(
      raw.qualityManagementSignatureTitle,
      start.qualityManagementSignatureTitle,
    ),
    qualityManagerName: textOr(raw.qualityManagerName, start.qualityManagerName),
    qualityCompanyName: textOr(raw.qualityCompanyName, start.qualityCompanyName),
    testEquipmentDetails: mergeEquipment(raw.testEquipmentDetails, equipment),
  }
}
