// Where on earth a test was made.
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import type { LocationDetailInfo, ProjectProfileModel } from '../core/records'
import { platform } from '../platform/platform'

const LIMIT_MS = 15_000
const MAXIMUM_AGE_MS = 60 * 60 * 1000
/** So long the position of an earlier test serves while the phone still looks for that of the next. */
const RECENT_MS = 10 * 60 * 1000

const PERMISSION_DENIED = 1
const INTERNAL_ERROR = -1

/** In a record until it is stored, and then where no position is known. */
export const NO_POSITION: Readonly<LocationDetailInfo> = { Longitude: 0, Latitude: 0 }

async function requestLocationPermission(): Promise<boolean> {
  const { permissions } = platform
  // A browser looks for the position each time that it is asked for the permission.
  const known = await permissions.check('location')
  const answer = known === 'denied' ? await permissions.request('location') : known
  logInfo(`Geolocation Permission${answer}`)
  return answer === 'granted'
}

async function locate(): Promise<LocationDetailInfo> {
  if (!(await requestLocationPermission())) {
    const message = 'Location permission was denied or could not be obtained'
    throw Object.assign(new Error(message), { code: PERMISSION_DENIED })
  }
  const { latitude, longitude } = await platform.position.current({
    timeoutMs: LIMIT_MS,
    maximumAgeMs: MAXIMUM_AGE_MS,
  })
  return { Longitude: longitude, Latitude: latitude }
}

let latest: { position: LocationDetailInfo; at: number } | undefined

async function lookForPosition(label: string): Promise<void> {
  try {
    latest = { position: await locate(), at: Date.now() }
  } catch (error) {
    latest = undefined
    const { code, message } = error as { code?: unknown; message?: string }
    const isDenied = code === PERMISSION_DENIED
    const details = `test label: ${label} | code: ${typeof code === 'number' ? code : INTERNAL_ERROR}`
    logError(
      `Location fetch failed | ${details} | ${message || 'Unknown location error'} | Test result will use 0 for latitude and longitude`,
      isDenied ? LogCategory.PERMISSION : LogCategory.ACTION,
    )
  }
}

type LabelledJob = Pick<ProjectProfileModel, 'LabelScheme'>

/** The start of a test that has no result yet. */
let begunAt: number | undefined

/** Begins to look with the test, so that the position is known when the result is stored. */
export function startTestPosition({ LabelScheme: scheme }: LabelledJob): void {
  begunAt = Date.now()
  void lookForPosition(scheme?.CurrentLabel ?? '')
}

/** Looks at the end of a test that was started at the far end, and so has not asked yet. */
export function claimTestPosition(job: LabelledJob): void {
  // An earlier test may have ended without a result.
  const hasBegun = begunAt !== undefined && Math.abs(Date.now() - begunAt) < RECENT_MS
  if (!hasBegun) startTestPosition(job)
  begunAt = undefined
}

/** What is known by now of where a test was made, for no result waits for its position. */
export const getTestPosition = (TestTime: string): Readonly<LocationDetailInfo> =>
  latest && Math.abs(Date.parse(TestTime) - latest.at) < RECENT_MS ? latest.position : NO_POSITION
