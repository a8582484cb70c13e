/** Usually it takes one second. */
const SWITCH_MS = 3000

/** A new version that the browser has fetched takes over here, before any of the old one is loaded. */
async function switchToNewVersion(waiting: ServiceWorker): Promise<never> {
  waiting.addEventListener('statechange', () => {
    // Redundant: a still newer one has come in between.
    if (waiting.state === 'activated' || waiting.state === 'redundant') location.reload()
  })
  waiting.postMessage('takeOver')
  // Chromium at times lets the old version go only when this page ends.
  setTimeout(() => location.reload(), SWITCH_MS)
  return new Promise(() => {})
}

/** Lets the page load without a network from its second visit on. */
export async function startOffline(): Promise<void> {
  const { serviceWorker } = navigator
  const waiting = (await serviceWorker.getRegistration())?.waiting
  if (waiting) return switchToNewVersion(waiting)
  await serviceWorker.register('serviceWorker.js')
  void serviceWorker.ready.then(({ active }) => active?.postMessage('fetchLate'))
}
