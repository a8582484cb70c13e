// What the cloud knows about certificates of calibration.
import { LogCategory } from '../../core/constants'
import { logInfo, toJson } from '../../core/log'
import {
  type CertificateReportConfig,
  normalizeCertificateReportConfig,
} from '../../core/state/certificateConfig'
import { store } from '../../core/store'
import { type DocumentStore, type Foreign, toRecord } from '../../platform/documentStore'
import { platform } from '../../platform/platform'

/** What certificates need of the cloud. */
type Documents = Pick<DocumentStore, 'read' | 'find' | 'merge'>

const noDocuments = (): Promise<never> => Promise.reject(new Error('The app has no cloud'))

let documents: Documents = { read: noDocuments, find: noDocuments, merge: noDocuments }

/** Filled in when the app starts. Until then every call fails as it does without a network. */
export function setCertificateDocuments(next: Documents): void {
  documents = next
}

const COLLECTION = 'appConfig'
const TEXTS = 'noxelCalibrationCertificateReport'
const COMPANIES = 'fiberCalibrationCertificateReport'

export async function fetchCertificateReportConfig(
  base: CertificateReportConfig,
): Promise<CertificateReportConfig> {
  return normalizeCertificateReportConfig(await documents.read(COLLECTION, TEXTS), base)
}

/** The latest texts of certificates, which are kept; those kept before when there are none to be had. */
export async function refreshCertificateReportConfig(): Promise<CertificateReportConfig> {
  const kept = normalizeCertificateReportConfig(
    {},
    store.getState().certificateReportConfigInfo.config,
  )
  try {
    const latest = await fetchCertificateReportConfig(kept)
    if (toJson(latest) !== toJson(kept)) {
      store.dispatch({ type: 'SET_CERTIFICATE_REPORT_CONFIG', payload: latest })
    }
    return latest
  } catch (error) {
    logInfo(`The texts of the certificate are not renewed | ${error}`, LogCategory.DATABASE)
    return kept
  }
}

/** Renews them now and whenever the network returns. */
export function followCertificateReportConfig(): () => void {
  let wasOnline: boolean | undefined
  let isFetching = false
  const follow = async (isOnline: boolean) => {
    const hasReturned = isOnline && !wasOnline
    wasOnline = isOnline
    if (!hasReturned || isFetching) return
    isFetching = true
    await refreshCertificateReportConfig()
    isFetching = false
  }
  void platform.network.isOnline().then(isOnline => {
    // A change is later news than this answer.
    if (wasOnline === undefined) void follow(isOnline)
  })
  return platform.network.onChange(follow)
}

/** Those who issue certificates, by their keys. */
export const fetchFiberCertificateReportCompanies = async (): Promise<Foreign> =>
  (await documents.read(COLLECTION, COMPANIES)) ?? {}

export const updateFiberCertificateReportCompany = (key: string, company: Foreign): Promise<void> =>
  documents.merge(COLLECTION, COMPANIES, { [key]: company })

/** The ways in which the cloud may write a serial number. */
function getSerialNumberCandidates(serialNumber: unknown): string[] {
  const text = String(serialNumber ?? '')
    .replaceAll('\0', '')
    .trim()
  const capitals = text.toUpperCase()
  const mixed = capitals.startsWith('NOX') ? `NoX${capitals.slice(3)}` : text
  // A dash stands for the number of a tester that does not tell it.
  return [...new Set([text, capitals, mixed])].filter(candidate => !['', '-'].includes(candidate))
}

/** The set reference that a tester got in its factory; null when none is known. */
export async function fetchDeviceSetRefData(serialNumber: unknown): Promise<Foreign | null> {
  for (const candidate of getSerialNumberCandidates(serialNumber)) {
    const device = await documents.find('Devices', 'finalSerialNumber', candidate)
    if (device) return device.setRefData ? toRecord(device.setRefData) : null
  }
  return null
}
