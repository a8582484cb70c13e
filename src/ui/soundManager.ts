import type { ValueOf } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { pause } from '../core/pause'
import { platform } from '../platform/platform'

/** Sound assets, by the moment at which they are played. `scripts/makeTones.mjs` makes them. */
export const TONE_CONSTANT = {
  ConnectTone: 'testerconnected',
  TestPassTone: 'testpasstone',
  TestFailTone: 'testfailtone',
  CableConnectTone: 'cableconnected',
  CableDisconnectedTone: 'cabledisconnected',
} as const
export type TONE_CONSTANT = ValueOf<typeof TONE_CONSTANT>

// Milliseconds.
const START_DELAY = 200
const LONGEST_PLAY = 1500
const GAP = 100

const MOST_WAITING = 8

const waiting: TONE_CONSTANT[] = []
let isPlaying = false

function enqueue(tone: TONE_CONSTANT): void {
  if (!CurrentSettingsInfo.isSound) return
  if (waiting.length >= MOST_WAITING) waiting.shift()
  waiting.push(tone)
  void playNext()
}

async function playNext(): Promise<void> {
  if (isPlaying) return
  const tone = waiting.shift()
  if (!tone || !CurrentSettingsInfo.isSound) return
  isPlaying = true
  await pause(START_DELAY)
  // A tone that cannot be played must not hold up the others.
  const played = platform.sound.play(`sounds/${tone}.wav`).catch(() => {})
  await Promise.race([played, pause(LONGEST_PLAY)])
  isPlaying = false
  await pause(GAP)
  void playNext()
}

/** Plays the app's tones one after the other, never on top of each other. All share one queue. */
export class SoundManager {
  connectedSound(): void {
    enqueue(TONE_CONSTANT.ConnectTone)
  }
  resultPassSound(): void {
    enqueue(TONE_CONSTANT.TestPassTone)
  }
  resultFailSound(): void {
    enqueue(TONE_CONSTANT.TestFailTone)
  }
  cabelConnectedSound(): void {
    enqueue(TONE_CONSTANT.CableConnectTone)
  }
  cabelDisonnectedSound(): void {
    enqueue(TONE_CONSTANT.CableDisconnectedTone)
  }
}
