const base = '-0000-1000-8000-00805f9b34fb'

/** "0000180A-0000-1000-8000-00805F9B34FB" → "180a"; an id off the Bluetooth base stays whole. */
export function shortId(id: string): string {
  const lower = id.toLowerCase()
  return lower.startsWith('0000') && lower.endsWith(base) ? lower.slice(4, 8) : lower
}

export function fullId(id: string): string {
  const lower = id.toLowerCase()
  return lower.length === 4 ? `0000${lower}${base}` : lower
}
