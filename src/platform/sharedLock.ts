/**
 * Lets reads go side by side and each change alone, in the order in which they come: a change waits
 * for the reads under way, and later reads wait for it.
 */
export function createSharedLock() {
  let lastChange: Promise<unknown> = Promise.resolve()
  const reads = new Set<Promise<unknown>>()
  return {
    async read<T>(work: () => Promise<T>): Promise<T> {
      const result = lastChange.then(work)
      reads.add(result)
      try {
        return await result
      } finally {
        reads.delete(result)
      }
    },
    change<T>(work: () => Promise<T>): Promise<T> {
      const result = Promise.allSettled([lastChange, ...reads]).then(work)
      lastChange = result.catch(() => {})
      return result
    },
  }
}
