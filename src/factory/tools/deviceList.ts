/*
 * Asks a cloud function for an address, loads the list behind it and wraps its bytes unchanged in
 * a named CSV file; a missing address or an empty list throws.
 */
import { askCloudFunction, demand } from '../cloudFunctions'

/** Fetches the list of all devices that were made. */
export async function fetchDeviceList(signal: AbortSignal): Promise<File> {
  const { url } = await (await askCloudFunction('/exportDevicesCsv', { signal })).json()
  if (typeof url !== 'string' || !url) throw new Error('The cloud tells no address')
  const list = await (await demand(url, { signal })).blob()
  if (list.size === 0) throw new Error('The list is empty')
  // Colons are not allowed in file names on some systems.
  const stamp = new Date().toISOString().replace(/[:.]/g, '-')
  return new File([list], `csvAllConfigureData_${stamp}.csv`, { type: 'text/csv' })
}
