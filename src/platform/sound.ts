import type { Assets } from './assets'

export interface Sound {
  /** Plays a shipped sound; resolves when it has ended or was stopped, rejects when it cannot play. */
  play(asset: string): Promise<void>
  stop(): void
}

/** One sound at a time. A page stays silent until its first tap or key. */
export function createWebSound(assets: Pick<Assets, 'readBytes'>): Sound {
  const decoded = new Map<string, AudioBuffer>()
  let context: AudioContext | undefined
  let playing: AudioBufferSourceNode | undefined

  const unlock = () => {
    context ??= new AudioContext()
    void context.resume()
  }
  addEventListener('click', unlock, { capture: true })
  addEventListener('keydown', unlock, { capture: true })

  const stop = () => playing?.stop()

  return {
    async play(asset) {
      if (!context) throw new Error('The page is silent until its first tap.')
      await context.resume()
      if (!decoded.has(asset)) {
        const bytes = await assets.readBytes(asset)
        decoded.set(asset, await context.decodeAudioData(bytes.buffer as ArrayBuffer))
      }
      stop()
      const source = new AudioBufferSourceNode(context, { buffer: decoded.get(asset) })
      source.connect(context.destination)
      playing = source
      await new Promise(resolve => {
        source.addEventListener('ended', resolve, { once: true })
        source.start()
      })
    },
    stop,
  }
}
