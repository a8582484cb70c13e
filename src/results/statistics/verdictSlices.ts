import type { Slice } from '../../ui/charts/PieChart'

interface VerdictCounts {
  pass: number
  fail: number
}

interface VerdictNames {
  PASS: string
  FAIL: string
  UNTESTED: string
}

export const verdictSlices = ({ pass, fail }: VerdictCounts, names: VerdictNames): Slice[] => [
  { name: names.PASS, value: pass, color: '#47d45a' },
  { name: names.FAIL, value: fail, color: '#ff0000' },
]

/** Nobody knows how many are untested in a job that makes up its labels on the way. */
export const untestedSlice = (value: number | undefined, names: VerdictNames): Slice => ({
  name: names.UNTESTED,
  value,
  color: '#b7c3ca',
})
