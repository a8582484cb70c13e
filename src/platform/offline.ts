/** Usually it takes one second. */
const SWITCH_MS = 3000

/** Remembers that the new version was slow: the page may have come from the old one once more. */
const SLOW_SWITCH = 'slowSwitch'

const reload = (): Promise<never> => {
  location.reload()
  return new Promise(() => {})
}

/** A new version that the browser has fetched takes over here, before any of the old one is loaded. */
async function switchToNewVersion(waiting: ServiceWorker): Promise<never> {
  waiting.addEventListener('statechange', () => {
    // Redundant: a still newer one has come in between.
    if (waiting.state === 'activated' || waiting.state === 'redundant') void reload()
  })
  waiting.postMessage('takeOver')
  // Chromium at times lets the old version go only when this page ends.
  setTimeout(() => {
    sessionStorage.setItem(SLOW_SWITCH, 'true')
    void reload()
  }, SWITCH_MS)
  return new Promise(() => {})
}

const untilActivated = (worker: ServiceWorker): Promise<unknown> =>
  worker.state === 'activated'
    ? Promise.resolve()
    : new Promise(resolve => worker.addEventListener('statechange', resolve, { once: true }))

/** Lets the page load without a network from its second visit on. */
export async function startOffline(): Promise<void> {
  // The page has tried once more by itself, and may do so again from here on.
  sessionStorage.removeItem('startFailed')
  const { serviceWorker } = navigator
  const { waiting, active } = (await serviceWorker.getRegistration()) ?? {}
  if (waiting) return switchToNewVersion(waiting)
  if (active && sessionStorage.getItem(SLOW_SWITCH)) {
    sessionStorage.removeItem(SLOW_SWITCH)
    await untilActivated(active)
    return reload()
  }
  await serviceWorker.register('serviceWorker.js')
  void serviceWorker.ready.then(({ active }) => active?.postMessage('fetchLate'))
}
