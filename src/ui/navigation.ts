import {
  createNavigationContainerRef,
  type NavigationProp,
  type RouteProp,
  type StackActionHelpers,
  type StackNavigationState,
  useNavigation as useAnyNavigation,
  useRoute as useAnyRoute,
} from '@react-navigation/core'

export { CommonActions, StackActions, useFocusEffect, useIsFocused } from '@react-navigation/core'

/**
 * The parameters of each route. Every screen file adds its own:
 * `declare module './navigation' { interface Routes { TestResult: { jobId: string } } }`
 */
export interface Routes {
  NewHomeScreen: undefined
}

export type RouteName = keyof Routes
type RouteParams = { [Name in RouteName]: Routes[Name] }

/**
 * `navigate` returns to the route where it is already in the stack, `push` always opens a new one.
 */
export type Navigation<Name extends RouteName = RouteName> = NavigationProp<
  RouteParams,
  Name,
  undefined,
  StackNavigationState<RouteParams>
> &
  StackActionHelpers<RouteParams>

/** With the screen's own name, `setParams` knows its parameters. */
export const useNavigation = <Name extends RouteName = RouteName>(): Navigation<Name> =>
  useAnyNavigation<Navigation<Name>>()

export const useRoute = <Name extends RouteName>(): RouteProp<RouteParams, Name> =>
  useAnyRoute<RouteProp<RouteParams, Name>>()

/** For code outside screens; check `isReady()` first. */
export const navigationRef = createNavigationContainerRef<RouteParams>()

export const getActiveRouteName = (): RouteName | null =>
  navigationRef.isReady() ? ((navigationRef.getCurrentRoute()?.name as RouteName) ?? null) : null

/** False while the screen is still to come: then don't show the control that would open it. */
export const hasRoute = (name: string): boolean =>
  navigationRef.isReady() && Boolean(navigationRef.getRootState()?.routeNames.includes(name))
