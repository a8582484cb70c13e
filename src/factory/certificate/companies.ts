// Who issues certificates of calibration.
import { type Foreign, toRecord } from '../../platform/documentStore'
import { fetchFiberCertificateReportCompanies } from './cloudDocuments'

/** As the cloud has it, with its key. */
export type QualityCompany = Foreign & { keyName?: string }

/** Rejects when the companies cannot be read. */
export async function findCompany(pin: string): Promise<QualityCompany | undefined> {
  // A company whose PIN was left empty is not open to everybody.
  if (pin === '') return undefined
  const companies = Object.entries(await fetchFiberCertificateReportCompanies())
  const found = companies.find(([, company]) => toRecord(company).pin === pin)
  return found && { ...toRecord(found[1]), keyName: found[0] }
}
