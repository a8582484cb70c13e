import { AppVersion } from '../../core/constants'
import { messageOf } from '../../core/log'
import { platform } from '../../platform/platform'

/** A value of the phone, or why it has none. */
export async function getDeviceInfoValue(
  name: string,
  read: () => unknown,
): Promise<[name: string, value: unknown]> {
  try {
    return [name, await read()]
  } catch (error) {
    return [name, `Unavailable: ${messageOf(error)}`]
  }
}

/** A line for the log about the phone and the app. What the phone cannot tell is left out. */
export async function getDeviceDetailsLogText(title = 'Device details'): Promise<string> {
  const details = Object.entries({ ...platform.device.details, version: () => AppVersion.VERSION })
  const values = await Promise.all(details.map(([name, read]) => getDeviceInfoValue(name, read)))
  return `${Date.now()} | ${title}: ${JSON.stringify(Object.fromEntries(values))}`
}
