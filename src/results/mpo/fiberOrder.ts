/** By rising or falling values; undefined for the order of the fibers. */
export type FiberOrder = 'asc' | 'desc' | undefined

/** What the next tap on a sort button brings. */
export const nextOrder = (order: FiberOrder): FiberOrder =>
  order === undefined ? 'asc' : order === 'asc' ? 'desc' : undefined

/** Fibers without a value come last, and equal ones stay in the order of the fibers. */
export function sortFibers<Fiber>(
  fibers: readonly Fiber[],
  read: (fiber: Fiber) => number | null,
  order: FiberOrder,
): readonly Fiber[] {
  if (!order) return fibers
  const direction = order === 'asc' ? 1 : -1
  return [...fibers].sort((one, other) => {
    const [left, right] = [read(one), read(other)]
    if (left === null || right === null) return Number(left === null) - Number(right === null)
    return direction * (left - right)
  })
}
