import { writeDocument } from '../../repositories/documents'
import { askCloudFunction, demand } from '../cloudFunctions'

async function* readPieces(answer: Response): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const reader = answer.body?.getReader()
  for (;;) {
    const { value } = (await reader?.read()) ?? {}
    if (!value) return
    yield value
  }
}

/** Fetches the list of all devices that were made, and answers the file that it is kept in. */
export async function fetchDeviceList(cancelled: AbortSignal): Promise<string> {
  const options = { signal: cancelled }
  const { url } = await (await askCloudFunction('/exportDevicesCsv', options)).json()
  if (typeof url !== 'string' || !url) throw new Error('The cloud tells no address')
  const list = await demand(url, options)
  const stamp = new Date().toISOString().replace(/[:.]/g, '-')
  const path = await writeDocument(`csvAllConfigureData_${stamp}.csv`, readPieces(list), cancelled)
  if (!path) throw new Error('The list is empty')
  return path
}
