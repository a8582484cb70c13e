// Where a choice leads. Both screens are still to come; until then it ends where it began.
import type { CabelModel } from '../core/records'
import { CommonActions, hasRoute, type Navigation, StackActions } from '../ui/navigation'

/** Shows the job with what was chosen in so many steps, unless the user has gone elsewhere. */
export function showJob(navigation: Navigation, steps: number): void {
  if (!navigation.isFocused()) return
  const isThere = hasRoute('ProfileDetailsScreen')
  navigation.dispatch(isThere ? StackActions.push('ProfileDetailsScreen') : StackActions.pop(steps))
}

export const canChooseLimit = (): boolean => hasRoute('Certification')

/** The cable enters the job together with the limit that is chosen for it. */
export function chooseLimitFor(pendingCable: CabelModel, navigation: Navigation): void {
  if (!canChooseLimit()) return
  navigation.dispatch(CommonActions.navigate('Certification', { pendingCable }))
}
