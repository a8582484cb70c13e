// Where choices and editors lead. These screens are still to come; until then they end where they began.
import { CurrentProfile } from '../core/currentProfile'
import type { CabelModel } from '../core/records'
import { getEditedLimitDisplayName } from '../i18n/texts'
import { CommonActions, hasRoute, type Navigation, StackActions } from '../ui/navigation'

/** Shows the job with what was chosen in so many steps, unless the user has gone elsewhere. */
export function showJob(navigation: Navigation, steps: number): void {
  if (!navigation.isFocused()) return
  const isThere = hasRoute('ProfileDetailsScreen')
  navigation.dispatch(isThere ? StackActions.push('ProfileDetailsScreen') : StackActions.pop(steps))
}

/** Goes back to the job from an editor that it has opened. */
function returnToJob(navigation: Navigation, params?: object): void {
  const isThere = hasRoute('ProfileDetailsScreen')
  navigation.dispatch(
    isThere ? CommonActions.navigate('ProfileDetailsScreen', params) : StackActions.pop(),
  )
}

/** The job's details show at once what its limit is now. */
export function navigateToProfileDetails(navigation: Navigation): void {
  const { Limit, ProfileLimit } = CurrentProfile
  const limitDisplayName = getEditedLimitDisplayName(Limit, ProfileLimit)
  returnToJob(navigation, { limitDisplayName, limitUpdatedAt: Date.now() })
}

export const canChooseLimit = (): boolean => hasRoute('Certification')

/** The cable enters the job together with the limit that is chosen for it. */
export function chooseLimitFor(pendingCable: CabelModel, navigation: Navigation): void {
  if (!canChooseLimit()) return
  navigation.dispatch(CommonActions.navigate('Certification', { pendingCable }))
}

/** Opens the choice between the kinds of limits; nothing while there is none. */
export const findLimitKinds = (navigation: Navigation): (() => void) | undefined =>
  hasRoute('FiberLimit')
    ? () => navigation.dispatch(CommonActions.navigate('FiberLimit'))
    : undefined
