/*
 * Holds the toast and the wiremap display settings as two slices and turns the display settings
 * into the form that a wire's detail view takes. Both reducers come from createReducer with an
 * empty table of field setters, so each action runs a change of its own. Settings travel through
 * setWiremapDisplaySettings into the store as one whole record, and
 * getWireDetailConfigFromDisplaySettings derives the loss columns from them without keeping
 * anything.
 */
import type { ValueOf } from '../constants'
import type { ToastKind } from '../toastService'
import { createReducer } from './createReducer'

interface ToastInfo {
  visible: boolean
  msg: string
  toastType: ToastKind
  /** Seconds. */
  duration: number
  /** Name of an image. */
  icon: string | null
}

const toastInfo: ToastInfo = {
  visible: false,
  msg: '',
  toastType: 'success',
  duration: 5,
  icon: null,
}

interface ToastRequest {
  msg: string
  type: ToastKind
  duration?: number
  icon?: string | null
}

export const toastReducer = createReducer(
  toastInfo,
  {},
  {
    // Ignores the previous state, so a new toast replaces the one on show completely. With || a
    // duration of 0 also becomes the default of 5, while a missing icon becomes null rather than
    // undefined.
    SHOW_TOAST: (_, { msg, type, duration, icon }: ToastRequest): ToastInfo => ({
      visible: true,
      msg,
      toastType: type,
      duration: duration || toastInfo.duration,
      icon: icon ?? null,
    }),
    // Only the flag changes; message, type and icon stay in the slice until the next toast.
    HIDE_TOAST: (state): ToastInfo => ({ ...state, visible: false }),
  },
)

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

export const wiremapDisplaySettingsReducer = createReducer(
  initialWiremapDisplaySettings,
  {},
  { [SET_DISPLAY]: (_, settings: WiremapDisplaySettings) => settings },
)

export const setWiremapDisplaySettings = (payload: WiremapDisplaySettings) =>
  ({ type: SET_DISPLAY, payload }) as const

/** Nothing calls this. */
export const resetWiremapDisplaySettings = () =>
  setWiremapDisplaySettings(initialWiremapDisplaySettings)

type ShownLoss = boolean | ('W1' | 'W2')[]

export interface WireDetailConfig {
  showDelay: boolean
  showLength: boolean
  showFields: boolean
  /** True for both wavelengths, else the one that is shown. */
  showMainLoss: ShownLoss
  showRemoteLoss: ShownLoss
}

/**
 * Crosses wavelength and direction. With showLoss on, wavelengths W1 and direction MAIN_TO_REMOTE,
 * showMainLoss is ['W1'] and showRemoteLoss is false; with both set to BOTH, each of the two is
 * true.
 */
export function getWireDetailConfigFromDisplaySettings({
  showDelay,
  showLength,
  showLoss,
  wavelengths,
  direction,
}: WiremapDisplaySettings): WireDetailConfig {
  // The comparison gives true for both wavelengths; otherwise its false makes || go on to a list
  // with the single wavelength.
  const loss = wavelengths === WiremapDisplayWavelength.BOTH || [wavelengths]
  // The && chain ends in false when losses are off or the other direction is chosen, and otherwise
  // hands on the value of loss, so the result may be a list and not just a boolean.
  const shows = (way: WiremapDisplayDirection): ShownLoss =>
    showLoss && (direction === way || direction === WiremapDisplayDirection.BOTH) && loss
  return {
    showDelay,
    showLength,
    showFields: true,
    showMainLoss: shows(WiremapDisplayDirection.MAIN_TO_REMOTE),
    showRemoteLoss: shows(WiremapDisplayDirection.REMOTE_TO_MAIN),
  }
}
