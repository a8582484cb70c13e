/** Waits for work that cannot be stopped itself. Rejects with the signal's reason once that is aborted. */
export async function untilAborted<T>(
  signal: AbortSignal | null | undefined,
  work: Promise<T>,
): Promise<T> {
  if (!signal) return work
  let stop = () => {}
  const aborted = new Promise<never>((_, reject) => {
    stop = () => reject(signal.reason)
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop)
  })
  try {
    return await Promise.race([work, aborted])
  } finally {
    signal.removeEventListener('abort', stop)
  }
}

/** Of a request that ends with the work that it belongs to, and after a time in any case. */
export function withinLimit(signal: AbortSignal | null | undefined, limitMs: number): AbortSignal {
  const limit = AbortSignal.timeout(limitMs)
  return signal ? AbortSignal.any([signal, limit]) : limit
}
