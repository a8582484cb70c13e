// What the codes of a tester's tone generator stand for.

const tones = [
  '800 Hz',
  '1000 Hz',
  '1200 Hz',
  '1400 Hz',
  '1500 Hz',
  '800 Hz<->1000 Hz @ 500ms',
  '1000 Hz<->1500 Hz @ 500ms',
]
export const toneList = tones.map((label, index) => ({ label, value: index + 1 }))
export const FIRST_TONE = 1
/** Testers may know more of them. */
export const isTone = (code: number): boolean => toneList.some(({ value }) => value === code)

/** The code of a wire is its row, not its number. */
export const wires = [1, 2, 3, 6, 4, 5, 7, 8].map((pin, index) => ({
  pin,
  target: index + 1,
  pair: Math.floor(index / 2),
  /** The first wire of each pair has the white stripes. */
  isStriped: index % 2 === 0,
}))
export const FIRST_WIRE = 1

export const pairs = ['1-2', '3-6', '4-5', '7-8'].map((label, index) => ({
  label,
  target: index + 9,
}))
export const ALL_WIRES = 13

/** Whether a choice shows as chosen: with a pair, or with all, its wires do too. */
export function isReached(target: number, toneOnWire: number): boolean {
  const wire = wires.find(({ target: code }) => code === target)
  const around = wire ? [pairs[wire.pair]!.target, ALL_WIRES] : []
  return [target, ...around].includes(toneOnWire)
}
