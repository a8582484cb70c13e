// Where choices and editors lead. These screens are still to come; until then they end where they began.
import type { CabelModel } from '../core/records'
import { CommonActions, hasRoute, type Navigation, StackActions } from '../ui/navigation'

/** Shows the job with what was chosen in so many steps, unless the user has gone elsewhere. */
export function showJob(navigation: Navigation, steps: number): void {
  if (!navigation.isFocused()) return
  const isThere = hasRoute('ProfileDetailsScreen')
  navigation.dispatch(isThere ? StackActions.push('ProfileDetailsScreen') : StackActions.pop(steps))
}

/** What the job's details say of a limit that has just been saved. */
interface SavedLimit {
  limitDisplayName: string
  limitUpdatedAt: number
}

/** Goes back to the job from an editor that it has opened. */
export function returnToJob(navigation: Navigation, saved?: SavedLimit): void {
  const isThere = hasRoute('ProfileDetailsScreen')
  navigation.dispatch(
    isThere ? CommonActions.navigate('ProfileDetailsScreen', saved) : StackActions.pop(),
  )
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
