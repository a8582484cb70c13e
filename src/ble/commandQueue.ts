import { commandLimitMs } from '../platform/bleCentral'
import { executeWithTimeout } from './timeLimit'

/** A tester needs this long before it takes the next command. */
const pauseMs = 20

interface Entry {
  run: () => Promise<void>
  drop: (reason: Error) => void
}

/** Sends a tester one read or write at a time, in the order in which they were asked for. */
export class BLECommandQueue {
  private queue: Entry[] = []
  private processing = false

  enqueue<T>(task: () => Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      const run = async () => {
        try {
          resolve(await executeWithTimeout(task(), commandLimitMs, 'Timeout Error in Queue'))
        } catch (error) {
          reject(error)
        }
      }
      this.queue.push({ run, drop: reject })
      this.process()
    })
  }

  /** Fails what still waits; a running task settles as usual. */
  clear(): void {
    const dropped = this.queue
    this.queue = []
    for (const { drop } of dropped) drop(new Error('The tester was disconnected'))
  }

  private async process(): Promise<void> {
    if (this.processing) return
    const entry = this.queue.shift()
    if (!entry) return
    this.processing = true
    await entry.run()
    setTimeout(() => {
      this.processing = false
      this.process()
    }, pauseMs)
  }
}
