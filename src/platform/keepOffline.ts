/** Has a file of the build, which only some users need, there without a network from now on. */
export function keepOffline(address: string): void {
  const keep = new URL(address, location.href).href
  // Where nothing is kept, it never becomes ready. A new version that waits has a copy of its own.
  void navigator.serviceWorker?.ready.then(({ installing, waiting, active }) => {
    for (const worker of [installing, waiting, active]) worker?.postMessage({ keep })
  })
}
