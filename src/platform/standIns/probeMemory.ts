/*
 * Plays the probe for tests: what a test hands to `show` reaches the app through the videos that
 * `watch` gives out. The picture, its time and the listeners belong to the probe, so all its
 * videos show the same picture, while each ends with its own signal.
 */
import { Listeners } from '../listeners'
import type { JoinOutcome, Probe, ProbeVideo, ProbeWifi } from '../probe'

class MemoryProbeWifi implements ProbeWifi {
  isTurnedOn = true
  inRange: string[] = []
  joined: string | undefined
  /** What comes of the next wishes to join; an error rejects. */
  outcome: JoinOutcome | Error = 'JOINED'

  async isOn(): Promise<boolean> {
    return this.isTurnedOn
  }
  async findNetworks(): Promise<string[]> {
    return this.inRange
  }
  async join(network: string): Promise<JoinOutcome> {
    if (this.outcome instanceof Error) throw this.outcome
    // Any other outcome leaves the phone in the network it was in before.
    if (this.outcome === 'JOINED') this.joined = network
    return this.outcome
  }
  async leave(network: string): Promise<boolean> {
    // Leaving a network that is not the joined one changes nothing.
    if (this.joined !== network) return false
    this.joined = undefined
    return true
  }
  async currentWifi(): Promise<string | undefined> {
    return this.joined
  }
}

export class MemoryProbe implements Probe {
  /** A browser has none. */
  wifi: MemoryProbeWifi | undefined = new MemoryProbeWifi()
  /** Where the app asks for video just now. */
  watched: string | undefined
  speed = { pictures: 0, kilobytes: 0 }
  private picture: ProbeVideo['picture']
  private shownSince = 0
  private readonly changes = new Listeners<[]>()

  async watch(address: string, ended: AbortSignal): Promise<ProbeVideo> {
    // Inside the getter below, `this` would be the video and not the probe.
    const probe = this
    // A signal that was aborted earlier sends no event any more, so it has to be asked here.
    probe.watched = ended.aborted ? undefined : address
    ended.addEventListener('abort', () => {
      probe.watched = undefined
      probe.changes.call()
    })
    return {
      get picture() {
        return ended.aborted ? undefined : probe.picture
      },
      // Until the first `show` the time is 0, which makes the age enormous: no picture counts as a
      // very old one.
      ageOfPicture: () => Date.now() - probe.shownSince,
      rate: () => probe.speed,
      onPicture: listener => probe.changes.add(listener),
    }
  }

  /** The next picture of the video; none when it breaks off. */
  show(picture: ProbeVideo['picture']): void {
    this.picture = picture
    // Set before the listeners run, so that the age they read is that of the new picture.
    this.shownSince = Date.now()
    this.changes.call()
  }
}
