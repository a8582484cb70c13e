// Sums that go by what most values say, whatever the rest of them does.

export const clamp = (value: number, low: number, high: number): number =>
  Math.min(high, Math.max(low, value))

/** The value that this share of all values does not exceed. Quicker than to sort them all. */
export function quantile(values: Float32Array, share: number): number {
  const rest = values.slice()
  const wanted = Math.floor(share * (rest.length - 1))
  let [first, last] = [0, rest.length - 1]
  while (first < last) {
    const pivot = rest[(first + last) >> 1]!
    let [low, high] = [first, last]
    while (low <= high) {
      while (rest[low]! < pivot) low++
      while (rest[high]! > pivot) high--
      if (low > high) break
      const value = rest[low]!
      rest[low++] = rest[high]!
      rest[high--] = value
    }
    if (wanted <= high) last = high
    else if (wanted >= low) first = low
    else break
  }
  return rest[wanted] ?? Number.NaN
}

export const median = (values: Float32Array): number => quantile(values, 0.5)

/** The usual distance from 0, as a standard deviation. */
export const spreadOf = (values: Float32Array): number => 1.483 * median(values.map(Math.abs))

/** How far each value is to be trusted, from 0 to 1, by what a fit leaves of it. NaN is not. */
export function trust(rests: Float32Array, leastSpread: number): Float32Array {
  const spread = Math.max(leastSpread, spreadOf(rests.filter(rest => !Number.isNaN(rest))))
  return rests.map(rest => {
    const share = 1 - (rest / (3.5 * spread)) ** 2
    return share > 0 ? share * share : 0
  })
}

/** Least squares: how much of each curve makes up the values, as far as these have weight. */
export function fitCurves(
  curves: readonly ArrayLike<number>[],
  values: ArrayLike<number>,
  weights: ArrayLike<number>,
): number[] {
  const count = curves.length
  // One equation for each curve, with the result at its end.
  const rows = curves.map(() => new Float64Array(count + 1))
  for (let k = 0; k < values.length; k++) {
    if (!weights[k]) continue
    for (let i = 0; i < count; i++) {
      const weight = weights[k]! * curves[i]![k]!
      for (let j = i; j < count; j++) rows[i]![j]! += weight * curves[j]![k]!
      rows[i]![count]! += weight * values[k]!
    }
  }
  for (let i = 0; i < count; i++) for (let j = 0; j < i; j++) rows[i]![j] = rows[j]![i]!
  for (const [i, row] of rows.entries()) {
    // Curves that no value tells apart share what there is.
    row[i]! += 1e-9
    for (const other of rows) {
      if (other === row) continue
      const factor = other[i]! / row[i]!
      for (let k = 0; k <= count; k++) other[k]! -= factor * row[k]!
    }
  }
  return rows.map((row, i) => row[count]! / row[i]!)
}

/** Where a peak has half its height, to a fraction of a step. */
export function halfHeights(values: ArrayLike<number>, top: number): { from: number; to: number } {
  const half = values[top]! / 2
  const find = (way: 1 | -1) => {
    let k = top
    while ((values[k + way] ?? 0) > half) k += way
    const next = values[k + way] ?? 0
    return k + way * clamp((values[k]! - half) / (values[k]! - next || 1), 0, 1)
  }
  return { from: find(-1), to: find(1) }
}
