// Where choices and editors lead.
import type { CabelModel } from '../core/records'
import { CommonActions, hasRoute, type Navigation } from '../ui/navigation'

/**
 * Goes back to the job's details from whatever they have opened, over any number of steps. They show
 * the job as it is then. Nobody is called away from where they have gone meanwhile.
 */
export function returnToJob(navigation: Navigation): void {
  if (navigation.isFocused()) navigation.popTo('ProfileDetailsScreen')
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
