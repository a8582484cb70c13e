import type { PermissionKind, PermissionState } from '../../platform/permissions'
import { platform } from '../../platform/platform'

/** For the life of the process. */
const asked = new Set<PermissionKind>()

/**
 * Asks the user for a permission, but only once: later on `explain` is called, which has to lead him to the
 * phone's settings.
 */
export async function checkPermission(
  kind: PermissionKind,
  explain: () => void,
): Promise<PermissionState> {
  const state = await platform.permissions.check(kind)
  const isFirst = !asked.has(kind)
  asked.add(kind)
  if (state === 'granted') return state
  if (state === 'denied' && isFirst) {
    const answer = await platform.permissions.request(kind)
    return answer === 'granted' ? answer : 'denied'
  }
  explain()
  return state
}
