import type { Navigation } from '../ui/navigation'

/**
 * Goes back to the job's details from whatever they have opened, over any number of steps. They show
 * the job as it is then. Nobody is called away from where they have gone meanwhile.
 */
export function returnToJob(navigation: Navigation): void {
  if (navigation.isFocused()) navigation.popTo('ProfileDetailsScreen')
}
