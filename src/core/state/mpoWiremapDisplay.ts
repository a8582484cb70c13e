// Which values the wiremap of a live MPO cable shows, and at first.
import type { ValueOf } from '../constants'
import { createReducer } from './createReducer'

/**
 * The constant and the type share a name, so one import serves for values and annotations. The
 * value behind BOTH is 'Both' here but 'BOTH' for the direction, so compare with the constants and
 * not with typed-out strings.
 */
export const WiremapDisplayWavelength = { W1: 'W1', W2: 'W2', BOTH: 'Both' } as const
export type WiremapDisplayWavelength = ValueOf<typeof WiremapDisplayWavelength>

export const WiremapDisplayDirection = {
  MAIN_TO_REMOTE: 'MAIN_TO_REMOTE',
  REMOTE_TO_MAIN: 'REMOTE_TO_MAIN',
  BOTH: 'BOTH',
} as const
export type WiremapDisplayDirection = ValueOf<typeof WiremapDisplayDirection>

/** What the wiremap views show. */
export interface WiremapDisplaySettings {
  showDelay: boolean
  showLength: boolean
  showLoss: boolean
  wavelengths: WiremapDisplayWavelength
  direction: WiremapDisplayDirection
}

export const initialWiremapDisplaySettings: WiremapDisplaySettings = {
  showDelay: true,
  showLength: true,
  showLoss: true,
  wavelengths: WiremapDisplayWavelength.BOTH,
  direction: WiremapDisplayDirection.BOTH,
}

const SET_DISPLAY = 'wiremapDisplaySettings/setWiremapDisplaySettings'

/**
 * The payload becomes the slice as it is, without a merge: a sender has to pass all five fields,
 * usually by spreading the current settings.
 */
export const wiremapDisplaySettingsReducer = createReducer(
  initialWiremapDisplaySettings,
  {},
  { [SET_DISPLAY]: (_, settings: WiremapDisplaySettings) => settings },
)

/**
 * Without as const the type would widen to string and the action would no longer fit AppAction.
 */
export const setWiremapDisplaySettings = (payload: WiremapDisplaySettings) =>
  ({ type: SET_DISPLAY, payload }) as const

/** Nothing calls this. */
export const resetWiremapDisplaySettings = () =>
  setWiremapDisplaySettings(initialWiremapDisplaySettings)
