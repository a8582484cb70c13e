import type { SendRequest } from './http'

/** What a probe sees, as it comes in. */
export interface ProbeVideo {
  /**
   * The newest whole picture, a JPEG file. There is none while no video comes: the last one may show
   * another end face than the probe sees by now.
   */
  readonly picture: Uint8Array<ArrayBuffer> | undefined
  /** Milliseconds since its first byte came. On a slow link the probe sees something else by then. */
  ageOfPicture(): number
  /** What has come within the last second. */
  rate(): { pictures: number; kilobytes: number }
  /** Calls back when there is another picture, or none any more; the answer removes the subscription. */
  onPicture(listener: () => void): () => void
}

/** The phone's way into the network of a probe, beside the one that it is in. */
export interface ProbeWifi {
  isOn(): Promise<boolean>
  /** The names of all networks in range; none when the user refuses what the phone asks for that. */
  findNetworks(): Promise<string[]>
  /** Rejects when the network cannot be joined for another reason. */
  join(network: string): Promise<JoinOutcome>
  /** False when the phone stays in it. */
  leave(network: string): Promise<boolean>
  /** The network that was joined here, never another one that the phone is in. */
  currentWifi(): Promise<string | undefined>
}

/** 'DECLINED': by the user. 'NOT_PERMITTED': to this app. 'BACKGROUNDED': only the app in front may join. */
export type JoinOutcome = 'JOINED' | 'ALREADY' | 'DECLINED' | 'NOT_PERMITTED' | 'BACKGROUNDED'

/** A microscope for the end faces of fibers, which has a Wi-Fi network of its own. */
export interface Probe {
  /** Missing where only the user can join networks, in the phone's settings, as in a browser. */
  wifi?: ProbeWifi
  /** Asks the probe at the address for its video, again and again until that is ended. */
  watch(address: string, ended: AbortSignal): Promise<ProbeVideo>
}

export const createProbe = (request: SendRequest): Probe => ({
  async watch(address, ended) {
    const { readVideo } = await import('./probeVideo')
    return readVideo(address, ended, request)
  },
})
