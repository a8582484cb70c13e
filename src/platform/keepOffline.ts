/** Has a file of the build, which only some users need, there without a network from now on. */
export function keepOffline(address: string): void {
  const keep = new URL(address, location.href).href
  // Where nothing is kept, it never becomes ready.
  void navigator.serviceWorker?.ready.then(({ active }) => active?.postMessage({ keep }))
}
