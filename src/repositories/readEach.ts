import { LogCategory } from '../core/constants'
import { logError, toJson } from '../core/log'

/** Reads all items at once. One that cannot be read is logged and left out: it must not hide the others. */
export async function readEach<T, R>(
  items: readonly T[],
  read: (item: T) => Promise<R>,
): Promise<R[]> {
  const found = await Promise.all(
    items.map(async item => {
      try {
        return [await read(item)]
      } catch (error) {
        logError(`Cannot be read: ${toJson(item)} | ${toJson(error)}`, LogCategory.DATABASE)
        return []
      }
    }),
  )
  return found.flat()
}
