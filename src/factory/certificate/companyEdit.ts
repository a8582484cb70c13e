/*
 * Turns a company's record from the cloud into a draft of five text fields and writes it back. The
 * draft starts with the values of the record, `check` decides whether they may be saved, and
 * `write` lays them over the original record. Whatever has no field on the form is carried along
 * from that record.
 */
import { logInfo } from '../../core/log'
import { ToastService } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { toRecord } from '../../platform/documentStore'
import { Draft, type Fault } from '../../ui/frames/draft'
import { updateFiberCertificateReportCompany } from './cloudDocuments'
import type { QualityCompany } from './companies'

/** Milliseconds. */
export const TOAST_TIME = 3000

/**
 * These belong to a row of equipment, whereas the manager's name belongs to the company itself.
 * `write` separates the two again.
 */
const equipmentFields = ['testEquipment', 'model', 'serialNumber', 'manufacturer'] as const

export const companyFields = [...equipmentFields, 'qualityManagerName'] as const

type CompanyValues = Record<(typeof companyFields)[number], string>

/**
 * Numbers become text, 37356 for example "37356". Null, objects and other kinds give an empty
 * field, which `check` then reports.
 */
const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

const firstEquipment = ({ testEquipmentDetails: rows }: QualityCompany) =>
  toRecord(Array.isArray(rows) ? rows[0] : undefined)

/** What a company that issues certificates tells about itself, to be changed in the cloud. */
export function openCompany({ keyName, ...company }: QualityCompany): Draft<CompanyValues> {
  const { CertificateDetails: texts } = strings
  const equipment = firstEquipment(company)

  const check = (values: Readonly<CompanyValues>): Fault<CompanyValues>[] => {
    // A field with nothing but blanks counts as empty, yet the values themselves are not trimmed.
    const empty = companyFields.filter(field => values[field].trim() === '')
    const faults = empty.map(field => ({ field, text: texts.ERROR }))
    // A company without a key cannot be written, even with all fields filled. It then gets a fault
    // that belongs to no field, and `write` can rely on the key.
    if (faults.length === 0 && keyName) return []
    // Clear of the first fields, which may be what is empty.
    ToastService.show(texts.ERROR_FILL_ALL_FIELDS, 'warning', TOAST_TIME, 'bottom')
    return faults.length > 0 ? faults : [{ text: texts.ERROR_FILL_ALL_FIELDS }]
  }
  const write = async ({ qualityManagerName, ...row }: Readonly<CompanyValues>) => {
    // The order matters: the typed values come last and replace the old ones, while other entries
    // of the row, such as `no`, remain.
    const changes = { testEquipmentDetails: [{ ...equipment, ...row }], qualityManagerName }
    await updateFiberCertificateReportCompany(keyName!, { ...company, ...changes })
    logInfo(`Certificate Details saved for ${keyName}`)
  }
  return new Draft<CompanyValues>(
    {
      testEquipment: textOf(equipment.testEquipment),
      model: textOf(equipment.model),
      serialNumber: textOf(equipment.serialNumber),
      manufacturer: textOf(equipment.manufacturer),
      qualityManagerName: textOf(company.qualityManagerName),
    },
    check,
    write,
  )
}
