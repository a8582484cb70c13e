import { store } from '../core/store'

/**
 * Keeps quiet about a tester that goes because of this work, which answers whether it has gone. Of one
 * that went although it should have stayed, the user hears afterwards.
 */
export async function expectDisconnect(work: () => Promise<boolean>): Promise<boolean> {
  store.dispatch({ type: 'SET_SUPPRESS_DISCONNECT_UI', payload: true })
  try {
    const hasGone = await work()
    if (hasGone) store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    return hasGone
  } finally {
    store.dispatch({ type: 'SET_SUPPRESS_DISCONNECT_UI', payload: false })
  }
}
