const ROUND_FACTORS = [1, 2, 5, 10]

/** The smallest step of at least this size that is one of the factors times a power of ten. */
export function roundStep(least: number, factors: readonly number[] = ROUND_FACTORS): number {
  const power = 10 ** Math.floor(Math.log10(least))
  return power * (factors.find(factor => factor >= least / power) ?? 10)
}

/** Ticks of an axis of counts, from 0 to at least the largest, all whole numbers. */
export function countTicks(largest: number, segments: number): number[] {
  const step = roundStep(Math.ceil(Math.max(1, largest) / segments))
  return Array.from({ length: segments + 1 }, (_, tick) => tick * step)
}
