/*
 * Runs the sound queue against a fake player and a fake clock that starts at 0, and records which
 * tone started when. The queue belongs to the module and not to an instance, so each test has to
 * leave it empty for the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../core/current'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { SoundManager } from './soundManager'

/** A player that is done with a tone after the given time. */
function usePlayer(duration: number) {
  const played: string[] = []
  useMemoryPlatform({
    sound: {
      async play(asset: string) {
        // An entry is the time and the bare file name, as in "200 testerconnected". It is noted
        // before the player can fail, so a failed tone is listed too.
        played.push(`${Date.now()} ${/\w+(?=\.wav)/.exec(asset)}`)
        if (duration < 0) throw new Error('No such sound')
        await new Promise(resolve => setTimeout(resolve, duration))
      },
      stop() {},
    },
  })
  return played
}

const setSound = (isSound: boolean) => setCurrentSettingsInfo({ ...CurrentSettingsInfo, isSound })

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  setSound(true)
})
// Plays out what is still queued while the clock is fake; otherwise the next test would begin in
// the middle of a tone.
afterEach(async () => {
  await vi.runAllTimersAsync()
  vi.useRealTimers()
})

// The first tone starts after a delay of 200. One of 300 ends at 500, and a gap of 100 and a new
// delay of 200 lead to 800. A failure takes no time: 200 + 100 + 200 = 500. An endless one is
// given up after 1500, which leads to 2000.
test.each([
  ['ends by itself', 300, 800],
  ['cannot be played', -1, 500],
  ['never ends', 60_000, 2000],
])('the next tone follows one that %s', async (_, duration, next) => {
  const played = usePlayer(duration)
  new SoundManager().connectedSound()
  new SoundManager().resultPassSound()
  await vi.advanceTimersByTimeAsync(2500)
  expect(played).toEqual(['200 testerconnected', `${next} testpasstone`])
})

test('of too many waiting tones the oldest are left out', async () => {
  const played = usePlayer(0)
  const sounds = new SoundManager()
  sounds.connectedSound()
  sounds.resultPassSound()
  sounds.resultFailSound()
  // The first tone has already left the queue. Pass, fail and six of these fill its 8 places; the
  // last two push out pass and fail.
  for (let i = 0; i < 8; i++) sounds.cabelConnectedSound()
  await vi.runAllTimersAsync()
  expect(played.map(entry => entry.split(' ')[1])).toEqual([
    'testerconnected',
    ...Array(8).fill('cableconnected'),
  ])
})

test('with the sound off a tone is dropped, not kept for later', async () => {
  const played = usePlayer(0)
  const sounds = new SoundManager()
  setSound(false)
  sounds.connectedSound()
  // Back on before the clock moves, so a tone that had been kept would be heard.
  setSound(true)
  await vi.runAllTimersAsync()
  expect(played).toEqual([])
})
