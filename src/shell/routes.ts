import type { RouteTable } from '../ui/StackView'
import { screens } from './screens'

/** The tabs hold the same screens in stacks of their own. */
export const routes: RouteTable = {
  ...screens,
  BottomTab: { load: () => import('./unused/BottomTab') },
}
