/*
 * Plays the part of a probe without any hardware: it offers fixed networks, joins one after a
 * delay, and shows shipped pictures as if they were video. watch() returns an object whose picture
 * is replaced on a timer, and the listeners are called after each replacement. The index of the
 * picture drawn last belongs to the module, so all callers of captureDemoFrame() share it. The
 * signal handed to watch() stops the timer.
 */
import { drawWhole } from '../core/numbers'
import { pause } from '../core/pause'
import { Listeners } from '../platform/listeners'
import { platform } from '../platform/platform'
import type { Probe, ProbeWifi } from '../platform/probe'
import type { PlayedVideo } from './liveVideo'
import type { ProbeMemory } from './probeNetworks'

const networks = ['TCH_DEMO_01', 'PFI_DEMO_02']
const SCAN_MS = 450
const JOIN_MS = 900
const NEXT_MS = 5000

/** They are not among the probes that the user has. */
export const demoMemory: ProbeMemory = {
  lastProbeSsid: async () => null,
  knownProbes: async () => networks,
  rememberProbe: async () => true,
}

const pictures = ['', '-2', '-4', '-5', '-6'].map(which => `inspection/inspection-demo${which}.jpg`)
let shown = -1

/** At random, but never the same twice in a row. */
export async function captureDemoFrame(): Promise<Uint8Array<ArrayBuffer>> {
  const drawn = drawWhole(0, pictures.length - 1)
  // No picture has the index -1, so the first draw is taken as it is. A repeat moves on by one: 4
  // drawn while 4 is shown gives (4 + 1) % 5 = 0.
  shown = drawn === shown ? (drawn + 1) % pictures.length : drawn
  return (await platform.assets.readBytes(pictures[shown]!)) as Uint8Array<ArrayBuffer>
}

class DemoWifi implements ProbeWifi {
  private joined: string | undefined

  async isOn() {
    return true
  }
  async findNetworks() {
    await pause(SCAN_MS)
    return networks
  }
  async join(network: string) {
    await pause(JOIN_MS)
    this.joined = network
    return 'JOINED' as const
  }
  async leave() {
    this.joined = undefined
    return true
  }
  async currentWifi() {
    return this.joined
  }
}

/** Shows end faces that are shipped with the app, another one every few seconds. */
export class DemoProbe implements Probe {
  readonly wifi = new DemoWifi()

  async watch(_address: string, ended: AbortSignal): Promise<PlayedVideo> {
    const changes = new Listeners<[]>()
    let picture: PlayedVideo['picture']
    let timer: ReturnType<typeof setInterval>
    const showNext = async () => {
      // A failed read keeps the old picture, so that the calls from the timer do not reject.
      const next = await captureDemoFrame().catch(() => picture)
      // The signal may come during the read; then nobody is told of the picture.
      if (ended.aborted) return
      picture = next
      changes.call()
    }
    const stop = () => clearInterval(timer)
    const play = () => {
      // Without this, playing twice would leave two timers running, and only the later one could
      // be stopped.
      stop()
      timer = setInterval(showNext, NEXT_MS)
      return showNext()
    }
    ended.addEventListener('abort', stop)
    await play()
    return {
      get picture() {
        return picture
      },
      // It sees the same until the next one comes.
      ageOfPicture: () => 0,
      rate: () => ({ pictures: 1, kilobytes: 0 }),
      onPicture: listener => changes.add(listener),
      setPlaying: isPlaying => (isPlaying ? void play() : stop()),
    }
  }
}
