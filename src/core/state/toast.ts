/*
 * Keeps the one toast that can be on screen: a new request replaces the old one completely, while
 * hiding clears the flag and keeps the text.
 */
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
    // A duration of 0 counts as none and becomes 5; a request without an icon drops the previous
    // icon.
    SHOW_TOAST: (_, { msg, type, duration, icon }: ToastRequest): ToastInfo => ({
      visible: true,
      msg,
      toastType: type,
      duration: duration || toastInfo.duration,
      icon: icon ?? null,
    }),
    HIDE_TOAST: (state): ToastInfo => ({ ...state, visible: false }),
  },
)
