import { isCloudMember } from '../../core/cloudUser'
import { CurrentUser } from '../../core/current'
import { Name } from '../../core/names'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { TriggerManager } from '../../repositories/syncState'
import { needsAnotherFolder } from '../drives/driveTrouble'
import type { SyncOutcome } from '../syncService'
import type { Waiting } from './waiting'

/** Why the phone and the cloud differ, in words that tell what to do. Undefined where all is well. */
export function explainTrouble(
  { isOnline, count }: Waiting,
  outcome: SyncOutcome | undefined,
): string | undefined {
  const texts = strings.SyncComponent
  if (!isOnline) return `${strings.Toast.INTERNETCONNECTIONFAILED}. ${texts.RESUMES}`
  if (!isCloudMember()) return strings.Toast.CANTFINDURL
  if (count > 0 && !TriggerManager.syncEnabled) {
    return formatString(texts.AUTOSYNCISOFF, strings.Home_screen.RESYNCNOW)
  }
  switch (outcome) {
    case undefined:
    case 'done':
    case 'off':
      return undefined
    case 'signedOut':
      return CurrentUser.isSuperUser ? texts.LOGINAGAIN : texts.SIGNINLOST
    case 'clock':
      return texts.WRONGCLOCK
    case 'full':
      return needsAnotherFolder(CurrentUser)
        ? formatString(texts.NOROOM, Name.ProjectFolderName)
        : texts.DRIVEFULL
    case 'waiting':
      return count > 0 ? texts.WAITSFOROTHERS : undefined
    default:
      return texts.KEEPSTRYING
  }
}
