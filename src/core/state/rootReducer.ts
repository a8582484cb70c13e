/*
 * Joins the slice reducers into one state and derives the types of state and actions from the same
 * tables. An action is offered to every slice, and each slice either answers with a new record or
 * returns its old one. Resetting and restoring are handled here because they concern slices as
 * wholes. Which table a reducer stands in decides whether its slice is saved.
 */
import type { UnknownAction } from 'redux'
import { wiremapDisplaySettingsReducer } from './mpoWiremapDisplay'
import { operatorsReducer, projectProfileReducer, projectReducer } from './projects'
import {
  appVersionReducer,
  certificateReportConfigReducer,
  DemoModeReducer,
  firstTimeReducer,
  permissionReducer,
  settingReducer,
  userReducer,
} from './settings'
import {
  batteryReducer,
  bleReducer,
  bleStatusReducer,
  deviceReducer,
  deviceWiremapNotificationReducer,
  toneGeneratorReducer,
} from './tester'
import {
  autoTestModuleReducer,
  cabelReducer,
  lspmCommandSequenceReducer,
  mpoNetworkReducer,
  networkMasterReducer,
  onGoingTestDataReducer,
} from './testing'
import { toastReducer } from './toast'

/** The slices that survive a restart. */
const persisted = {
  userInfo: userReducer,
  bleConnectInfo: bleReducer,
  projectInfo: projectReducer,
  cabeltInfo: cabelReducer,
  operatorsInfo: operatorsReducer,
  autoConnectInfo: autoTestModuleReducer,
  devicesInfo: deviceReducer,
  settingInfo: settingReducer,
  profileInfo: projectProfileReducer,
  DemoModeInfo: DemoModeReducer,
  firstTimeInfo: firstTimeReducer,
  permissionInfo: permissionReducer,
  toneGenerator: toneGeneratorReducer,
  onGoingTestData: onGoingTestDataReducer,
  wiremapDisplaySettings: wiremapDisplaySettingsReducer,
  certificateReportConfigInfo: certificateReportConfigReducer,
  appVersionInfo: appVersionReducer,
}

const reducers = {
  ...persisted,
  bleStatusInfo: bleStatusReducer,
  batteryInfo: batteryReducer,
  lspmCommandSequenceInfo: lspmCommandSequenceReducer,
  fiberDeviceWireMap: deviceWiremapNotificationReducer,
  networkMasterAndResultInfo: networkMasterReducer,
  mpoNetworkInfo: mpoNetworkReducer,
  toastInfo: toastReducer,
}

type Reducers = typeof reducers
type SliceKey = keyof Reducers
export type PersistedKey = keyof typeof persisted

export type RootState = { [K in SliceKey]: ReturnType<Reducers[K]> }
export type PersistedState = Pick<RootState, PersistedKey>

/**
 * A union of what the slice reducers accept, so an action added to a slice's tables can be
 * dispatched without a change here.
 */
export type AppAction =
  | { [K in SliceKey]: Parameters<Reducers[K]>[1] }[SliceKey]
  | { type: 'RESET_APP_STATE' }
  /** Replaces whole slices by their saved copies. */
  | { type: 'RESTORE_SAVED_STATE'; payload: Partial<PersistedState> }

export const persistedKeys = Object.keys(persisted) as PersistedKey[]

/**
 * Object.entries loses the link between a key and its reducer, hence the cast to reducers of
 * unknown state.
 */
const sliceReducers = Object.entries(reducers) as [
  SliceKey,
  (state: unknown, action: UnknownAction) => unknown,
][]

export function rootReducer(state: RootState | undefined, action: AppAction): RootState {
  // An undefined state makes each reducer fall back to its initial record, so a reset covers all
  // slices.
  const current = action.type === 'RESET_APP_STATE' ? undefined : state
  // Slices that the payload lacks keep their current value. Those it has are replaced whole, not
  // merged, so a field missing in an old copy is then absent from the state.
  if (current && action.type === 'RESTORE_SAVED_STATE') return { ...current, ...action.payload }
  const slices = sliceReducers.map(
    ([key, reduce]) => [key, reduce(current?.[key], action)] as const,
  )
  // Returns the old record if no slice changed. Saving also compares slices by identity, so a
  // reducer that copied its state needlessly would cause needless writes.
  const isSame = current && slices.every(([key, slice]) => slice === current[key])
  return isSame ? current : (Object.fromEntries(slices) as RootState)
}
