import { LogCategory, Role } from '../../core/constants'
import { LiveValue } from '../../core/liveValue'
import { logError } from '../../core/log'
import type { UserInfo } from '../../core/records'
import { platform } from '../../platform/platform'

/**
 * - `clock`: the phone's date or time is wrong, and Google lets nobody in.
 * - `noRoom`: the service account cannot make files where the organisation's folder lies.
 */
type DriveTrouble = 'clock' | 'noRoom'

/** What the user has yet to hear, and only he can mend. */
export const driveTrouble = new LiveValue<DriveTrouble | undefined>(undefined)

const TOLD = '@toldOfNoRoom'
let hasToldClock = false

/** Once in each run of the app: every sync finds it anew. */
export function tellOfWrongClock(): void {
  if (!hasToldClock) driveTrouble.set('clock')
  hasToldClock = true
}

/** The owner alone can help, and hears it once for each folder. */
export function tellOfNoRoom({ role, sharedfodlerurl }: UserInfo): void {
  if (role !== Role.SUPER_USER || !sharedfodlerurl) return
  platform.keyValue.get(TOLD).then(
    told => {
      if (told !== sharedfodlerurl) driveTrouble.set('noRoom')
    },
    error => logError('Nobody knows whether the owner has been told', LogCategory.ACTION, error),
  )
}

export async function endDriveTrouble({ sharedfodlerurl }: UserInfo): Promise<void> {
  const trouble = driveTrouble.read()
  driveTrouble.set(undefined)
  if (trouble === 'noRoom') await platform.keyValue.set(TOLD, sharedfodlerurl ?? '')
}
