/** Milliseconds. */
export const ToastTime = { SHORT: 500, LONG: 2000 } as const

export type ToastKind = 'success' | 'error' | 'warning'
export type ToastPosition = 'top' | 'bottom'

export type ShowToast = (
  message: string,
  kind?: ToastKind,
  /** Milliseconds. */
  duration?: number,
  position?: ToastPosition,
) => void

let registered: ShowToast | undefined

/** Shows a toast from anywhere in the app, through the provider that is on screen. */
export const ToastService = {
  show(
    message: string,
    kind: ToastKind = 'success',
    duration: number = ToastTime.SHORT,
    position: ToastPosition = 'top',
  ): void {
    if (registered) registered(message, kind, duration, position)
    else console.warn('ToastService not initialized')
  },

  setToastRef(show: ShowToast): void {
    registered = show
  },

  /** A provider that closes late names its own operation, so that it leaves its successor alone. */
  clearToastRef(show?: ShowToast): void {
    if (!show || show === registered) registered = undefined
  },
}
