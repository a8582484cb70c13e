import { expect, test } from 'vitest'
import { LIMITS, Profile } from '../profiles'
import { cleanFace, type DrawnFace, type DrawnMark, drawFace, randomFace } from './drawnFaces'
import { inspect } from './sight'
import { clamp } from './statistics'
import { judge, verdictOf } from './verdict'

const look = (face: DrawnFace) => inspect(drawFace(face))

/** How near a drawn mark comes to the fiber's centre. */
function nearOf({ kind, x, y, size, length = 0, turn = 0 }: DrawnMark): number {
  if (kind !== 'scratch') return Math.hypot(x, y) - size / 2
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const along = clamp(-x * cos - y * sin, -length / 2, length / 2)
  return Math.hypot(x + along * cos, y + along * sin)
}

/** The verdict on what was drawn; none where a little more or less of size or place would change it. */
function expectVerdict(marks: readonly DrawnMark[], profile: Profile): string | undefined {
  const verdicts = [0.8, 1, 1.2].flatMap(share =>
    [-3, 0, 3].map(shift => {
      const seen = marks.map(mark => ({
        kind: mark.kind === 'scratch' ? ('scratch' as const) : ('defect' as const),
        size: mark.size * share,
        near: nearOf(mark) + shift,
      }))
      return verdictOf(judge(seen, profile))
    }),
  )
  return new Set(verdicts).size === 1 ? verdicts[0] : undefined
}

const seeds = Array.from({ length: 100 }, (_, i) => i + 1)

test.each(seeds)('end face %d is found, and judged by what is on it', seed => {
  const drawn = randomFace(seed)
  const { face, core, marks } = look(drawn)
  expect(Math.hypot(face!.x - drawn.x, face!.y - drawn.y)).toBeLessThan(0.3)
  expect(Math.abs(face!.umPerPx / drawn.umPerPx - 1)).toBeLessThan(0.035)
  const isMultimode = drawn.coreRadius > 20
  expect([isMultimode ? 'MULTIMODE' : 'SINGLE_MODE', 'UNSEEN']).toContain(core)
  const profile = isMultimode ? Profile.MULTIMODE : Profile.SM_PC_26
  const verdict = verdictOf(judge(marks, profile))
  // Close ones, about one in five, may go either way.
  expect(verdict).toBe(expectVerdict(drawn.marks, profile) ?? verdict)
})

test.each([
  ['5', 2, { [Profile.SM_PC_26]: 'PASS', [Profile.SM_PC_45]: 'FAIL' }],
  ['5', 4, { [Profile.SM_PC_26]: 'FAIL', [Profile.SM_PC_45]: 'FAIL' }],
  ['40', 4, { [Profile.SM_PC_26]: 'PASS', [Profile.SM_PC_45]: 'PASS' }],
  ['40', 8, { [Profile.SM_PC_26]: 'FAIL', [Profile.SM_PC_45]: 'FAIL' }],
])('%s µm from the centre, a pit of %d µm is judged by its size', (x, size, verdicts) => {
  const { marks } = look(cleanFace({ marks: [{ kind: 'pit', x: Number(x), y: 0, size }] }))
  for (const [profile, verdict] of Object.entries(verdicts)) {
    expect(verdictOf(judge(marks, Number(profile) as Profile))).toBe(verdict)
  }
})

test.each([
  [80, 0.3],
  [80, 0.7],
  [90, 0.7],
])('a round drop of %d µm in the very middle is dirt, not the look of the fiber', (size, depth) => {
  for (const core of [{}, { coreRadius: 25, core: 0.3 }]) {
    const { marks } = look(
      cleanFace({ ...core, marks: [{ kind: 'pit', x: 0, y: 0, size, depth }] }),
    )
    for (const profile of LIMITS) expect(verdictOf(judge(marks, profile))).toBe('FAIL')
  }
})

test.each<[string, Partial<DrawnFace>, string]>([
  ['cut off', { x: 30 }, 'CUT'],
  ['out of focus', { blur: 2.5 }, 'BLURRED'],
  ['far away', { umPerPx: 1.4 }, 'SMALL'],
  ['not there', { ferrule: 0.5, cladding: 0.5, core: 0, gap: 0 }, 'NO_FACE'],
  ['in the dark', { ferrule: 0.06, cladding: 0.03, core: 0 }, 'DARK'],
  ['in a glare', { ferrule: 1.6, cladding: 1.5, core: 0 }, 'BRIGHT'],
])('a fiber that is %s is not judged', (_, changes, trouble) => {
  expect(look(cleanFace(changes))).toMatchObject({ trouble, marks: [] })
})
