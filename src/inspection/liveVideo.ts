import { LiveValue } from '../core/liveValue'
import { logError, toJson } from '../core/log'
import type { Probe, ProbeVideo } from '../platform/probe'

const RATE_MS = 1000
/** The user may have changed connectors since. */
const OLDEST_MS = 3000

/** A simulated one looks at another end face each time that it is played. */
export interface PlayedVideo extends ProbeVideo {
  setPlaying?(isPlaying: boolean): void
}

export interface VideoState {
  /** Pictures come, also while they are not shown. */
  connected: boolean
  /** By the user. */
  isPaused: boolean
  /** The one on show: it stands still while the video is paused. */
  picture: ProbeVideo['picture']
  fps: number
  /** Kilobytes a second. */
  kbps: number
  /** It has been connected since the last stop. */
  hasCome: boolean
}

const nothing: VideoState = {
  connected: false,
  isPaused: false,
  picture: undefined,
  fps: 0,
  kbps: 0,
  hasCome: false,
}

export const isPlaying = ({
  connected,
  isPaused,
}: Pick<VideoState, 'connected' | 'isPaused'>): boolean => connected && !isPaused

/** What a probe sees, as the user follows it. */
export class LiveVideo {
  readonly state = new LiveValue(nothing)
  private watching: AbortController | undefined
  private video: PlayedVideo | undefined

  constructor(
    private readonly probe: Probe,
    private readonly address: string,
  ) {}

  /** Asks for it again unless it comes already. */
  start(): void {
    const { connected, hasCome } = this.state.read()
    if (connected) return
    this.stop()
    this.state.change({ hasCome })
    this.watching = new AbortController()
    this.watch(this.watching.signal).catch(error =>
      logError(`No video can be read | ${toJson(error)}`),
    )
  }

  stop(): void {
    this.watching?.abort()
    this.video = undefined
    this.state.set(nothing)
  }

  play(): void {
    this.state.change({ isPaused: false })
    this.video?.setPlaying?.(true)
    this.showPicture()
  }

  /** The picture on show stays. */
  pause(): void {
    this.state.change({ isPaused: true })
    this.video?.setPlaying?.(false)
  }

  /** The next picture is so long on its way that the probe may see something else by now. */
  get isBehind(): boolean {
    const { isPaused } = this.state.read()
    return !isPaused && this.video !== undefined && this.video.ageOfPicture() > OLDEST_MS
  }

  private async watch(signal: AbortSignal): Promise<void> {
    const video = await this.probe.watch(this.address, signal)
    if (signal.aborted) return
    this.video = video
    const unsubscribe = video.onPicture(() => this.showPicture())
    const timer = setInterval(() => this.showRate(), RATE_MS)
    signal.addEventListener('abort', () => {
      unsubscribe()
      clearInterval(timer)
    })
    this.showPicture()
  }

  private showPicture(): void {
    if (!this.video) return
    const { picture } = this.video
    const connected = picture !== undefined
    const { hasCome, isPaused } = this.state.read()
    this.state.change({ connected, hasCome: hasCome || connected, ...(!isPaused && { picture }) })
  }

  private showRate(): void {
    if (!this.video) return
    const { pictures: fps, kilobytes: kbps } = this.video.rate()
    this.state.change({ fps, kbps })
  }
}
