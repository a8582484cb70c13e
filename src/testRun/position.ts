import { executeWithTimeout } from '../ble/timeLimit'
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import type { LocationDetailInfo, ProjectProfileModel } from '../core/records'
import { platform } from '../platform/platform'

const LIMIT_MS = 15_000
const MAXIMUM_AGE_MS = 60 * 60 * 1000
/** Where no position was found a moment ago, the next result does not wait long for one. */
const SHORT_LIMIT_MS = 2000
const FAILURE_MEMORY_MS = 5 * 60 * 1000

const PERMISSION_DENIED = 1
const INTERNAL_ERROR = -1

/** Stands in a record until the position is known, and stays when it never is. */
export const NO_POSITION: Readonly<LocationDetailInfo> = { Longitude: 0, Latitude: 0 }

let lastFailure = 0

async function requestLocationPermission(): Promise<boolean> {
  const { permissions } = platform
  // A browser looks for the position each time that it is asked for the permission.
  const known = await permissions.check('location')
  const answer = known === 'denied' ? await permissions.request('location') : known
  logInfo(`Geolocation Permission${answer}`)
  return answer === 'granted'
}

async function locate(timeoutMs: number): Promise<LocationDetailInfo> {
  if (!(await requestLocationPermission())) {
    const message = 'Location permission was denied or could not be obtained'
    throw Object.assign(new Error(message), { code: PERMISSION_DENIED })
  }
  const { latitude, longitude } = await platform.position.current({
    timeoutMs,
    maximumAgeMs: MAXIMUM_AGE_MS,
  })
  return { Longitude: longitude, Latitude: latitude }
}

/** Where the phone is, for a stored result; 0 and 0 when that cannot be found out in time. */
async function getCurrentLocation(label: string): Promise<LocationDetailInfo> {
  const hasFailed = Date.now() - lastFailure < FAILURE_MEMORY_MS
  const limit = hasFailed ? SHORT_LIMIT_MS : LIMIT_MS
  try {
    // The limit holds for the question to the user as well: a result must not wait for an answer.
    return await executeWithTimeout(locate(limit), limit, 'No position within the time')
  } catch (error) {
    lastFailure = Date.now()
    const { code, message } = error as { code?: unknown; message?: string }
    const isDenied = code === PERMISSION_DENIED
    const details = `test label: ${label} | code: ${typeof code === 'number' ? code : INTERNAL_ERROR}`
    logError(
      `Location fetch failed | ${details} | ${message || 'Unknown location error'} | Test result will use 0 for latitude and longitude`,
      isDenied ? LogCategory.PERMISSION : LogCategory.ACTION,
    )
    return NO_POSITION
  }
}

type LabelledJob = Pick<ProjectProfileModel, 'LabelScheme'>

let request: { position: Promise<LocationDetailInfo>; isTaken: boolean } | undefined

/** Begins to look with the test, so that the position is there when the result is stored. */
export function startTestPosition({ LabelScheme: scheme }: LabelledJob): void {
  const label = scheme?.CurrentLabel ?? ''
  request = { position: getCurrentLocation(label), isTaken: false }
}

/** Makes sure that the results of a test have a position of their own on the way. */
export function claimTestPosition(job: LabelledJob): void {
  // A test that was started at the far end has not asked yet.
  if (!request || request.isTaken) startTestPosition(job)
  request!.isTaken = true
}

/** Of the test whose results were made last. */
export async function getTestPosition(): Promise<LocationDetailInfo> {
  if (!request) return NO_POSITION
  // The phone may close an app in the background: a result that is not on disk would go with it.
  let stopWatching = (): void => {}
  const isLeft = new Promise<LocationDetailInfo>(resolve => {
    stopWatching = platform.lifecycle.onBackground(() => resolve(NO_POSITION))
  })
  try {
    return await Promise.race([request.position, isLeft])
  } finally {
    stopWatching()
  }
}
