export interface KeepAwake {
  /** Keeps the screen on until `release`. */
  hold(): Promise<void>
  release(): Promise<void>
}

/** Browsers turn the lock off with the page, so it is taken again when the page is back. */
export function createBrowserKeepAwake(): KeepAwake {
  let isWanted = false
  let lock: WakeLockSentinel | undefined

  async function acquire(): Promise<void> {
    if (!isWanted || document.visibilityState !== 'visible' || (lock && !lock.released)) return
    try {
      lock = await navigator.wakeLock.request('screen')
      if (!isWanted) await lock.release()
    } catch {
      // Refused on a low battery, and unknown to old browsers: the screen then goes dark as usual.
    }
  }

  document.addEventListener('visibilitychange', () => void acquire())
  return {
    async hold() {
      isWanted = true
      await acquire()
    },
    async release() {
      isWanted = false
      await lock?.release()
    },
  }
}
