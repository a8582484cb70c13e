/** Works through a long list a group at a time, so that neither memory nor the phone's files choke. */
export async function inGroups<T, R>(
  items: readonly T[],
  size: number,
  work: (item: T) => Promise<R>,
): Promise<R[]> {
  const results: R[] = []
  for (let start = 0; start < items.length; start += size) {
    results.push(...(await Promise.all(items.slice(start, start + size).map(work))))
  }
  return results
}

/** Hears how many of the names are done. */
export type Progress = (done: number) => void

export interface ChangeWatch {
  onProgress?: Progress
  /** Leaves the rest as it is. */
  signal?: AbortSignal
}

/**
 * Changes a group of files in each step: one by one, thousands would take minutes. What cannot be
 * changed stays whole as it is, and keeps none of the others back: what fails in a group is tried one by
 * one. It is told at the end.
 */
export async function changeInGroups(
  names: readonly string[],
  size: number,
  change: (group: readonly string[]) => Promise<void>,
  { onProgress, signal }: ChangeWatch = {},
): Promise<void> {
  const failures: unknown[] = []
  for (let start = 0; start < names.length; start += size) {
    if (signal?.aborted) break
    const group = names.slice(start, start + size)
    await change(group)
      .catch(error => {
        if (group.length === 1) throw error
        return changeInGroups(group, 1, change)
      })
      .catch(error => failures.push(error))
    onProgress?.(start + group.length)
  }
  if (failures.length > 0) throw failures[0]
}
