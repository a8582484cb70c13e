// The maker's service knows the organisations, and gives each on Google Drive a service account.
import { buildSettings } from '../../core/buildSettings'
import { decryptWithPassphrase, encryptWithPassphrase } from '../../core/ciphers'
import { ActionFileType } from '../../core/constants'
import { DeviceTokenInfo } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { Name } from '../../core/names'
import { platform } from '../../platform/platform'
import { StorageManager } from '../../storage/storageManager'

const SILENCE_MS = 30_000

async function ask(path: string, question: object): Promise<Response> {
  const base = buildSettings.organizationService
  if (!base) throw new Error('There is no organisation service')
  return platform.http.request(base + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(question),
    signal: AbortSignal.timeout(SILENCE_MS),
  })
}

/** The service writes the line breaks of a key as they stand in a program. */
const withLineBreaks = (key: string): string => key.replaceAll('\\n', '\n')
const withoutLineBreaks = (key: string): string => key.replaceAll('\n', '\\n')

export interface Organization {
  organizationEmail: string
  name: string
  shareFolderId: string
}

/** In its name the phones of an organisation reach the folder on Google Drive. */
export interface ServiceAccount {
  email: string
  /** In PEM form. */
  privateKey: string
}

const device = () => ({
  deviceToken: DeviceTokenInfo.deviceToken,
  deviceOs: 'android',
  deviceType: platform.device.model,
})

/** Tells the service of an organisation, or of its new name. Undefined when it gives no account. */
export async function updateOrganization(
  organization: Organization,
): Promise<ServiceAccount | undefined> {
  const answer = await ask('/updateOrganization', { ...organization, ...device() })
  if (!answer.ok) throw new Error(`Update organization request failed: ${answer.statusText}`)
  // Not everybody who asks wants an account, and an answer may be empty.
  const { data } = (await answer.json().catch(() => undefined)) ?? {}
  const { privateKey, serviceAccountEmail: email } = data ?? {}
  return privateKey && email ? { email, privateKey: withLineBreaks(privateKey) } : undefined
}

// Organisations that the service could not be told of

/** What its file holds. */
interface ServiceAccountModel {
  Email: string
  DeviceToken?: string
  DeviceOs: string
  DeviceType: string
  OrganizationName: string
  ShareFolderId: string
  ServiceAccountEmail: string
  /** Enciphered. */
  PrivateKey: string
}

const { SERVICEACCOUNTFILE } = ActionFileType

/** Has the sync tell the service later which account the organisation works with. */
export async function keepRegistration(
  { organizationEmail, name, shareFolderId }: Organization,
  account: ServiceAccount,
): Promise<void> {
  const { deviceToken, deviceOs, deviceType } = device()
  const record: ServiceAccountModel = {
    Email: organizationEmail,
    DeviceToken: deviceToken,
    DeviceOs: deviceOs,
    DeviceType: deviceType,
    OrganizationName: name,
    ShareFolderId: shareFolderId,
    ServiceAccountEmail: account.email,
    PrivateKey: encryptWithPassphrase(
      withoutLineBreaks(account.privateKey),
      buildSettings.sharedFolderKey,
    ),
  }
  await new StorageManager().writeFile(record, SERVICEACCOUNTFILE, {})
}

function readPrivateKey(key: string): string {
  try {
    return decryptWithPassphrase(key, buildSettings.sharedFolderKey)
  } catch {
    // It was never enciphered.
    return key
  }
}

async function logFailure<T>(text: string, work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (error) {
    logError(text + error)
    throw error
  }
}

async function register(): Promise<void> {
  if (!buildSettings.organizationService) return
  const storage = new StorageManager()
  const files = await logFailure(
    'ERROR IN FETCHING FILE LIST:: ',
    storage.getFileList(SERVICEACCOUNTFILE, {}),
  )
  if (!files.some(({ name }) => name === Name.ServiceAccount)) return
  logInfo('ServiceAccount.json file found')
  const record = (await logFailure(
    'ERROR IN READING ServiceAccount.json FILE::',
    storage.readFile(SERVICEACCOUNTFILE, {}),
  )) as ServiceAccountModel
  const updated = await logFailure(
    'ERROR UPDATING ORGANIZATION DATA BY EMAILID',
    ask('/updateOrganization', {
      organizationEmail: record.Email,
      deviceToken: record.DeviceToken,
      deviceOs: record.DeviceOs,
      deviceType: record.DeviceType,
      name: record.OrganizationName,
      shareFolderId: record.ShareFolderId,
      serviceAccountEmail: record.ServiceAccountEmail,
      privateKey: readPrivateKey(record.PrivateKey),
    }),
  )
  if (!updated.ok) return
  const found = await logFailure(
    'ERROR RETRIVING ORGANIZATION DATA BY EMAILID',
    ask('/getOrganizationdataByEmailId', { organizationEmail: record.Email }),
  )
  if (!found.ok) {
    logInfo('ERROR WHILE GET ORGANIZATION DATABY EMAILID SERVICE ACCOUNT FILE')
    return
  }
  const [known] = await found.json()
  const isKnown =
    known?.organizationEmail === record.Email &&
    known.serviceAccountEmail === record.ServiceAccountEmail
  if (!isKnown) return
  await logFailure(
    'ServiceAccount.json delete failed:: ',
    storage.deleteFileOrFolder(SERVICEACCOUNTFILE, {}),
  )
  logInfo('ServiceAccount.json file deleted successfully')
}

/**
 * Tells the service of an organisation that it doesn't know yet. Never rejects: what fails is tried again
 * at the next call.
 */
export const completeRegistration = (): Promise<void> =>
  register().catch(() => {
    // In the log already.
  })
