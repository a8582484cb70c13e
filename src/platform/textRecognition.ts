import type { TextParts } from './textWorker'
import { WorkerCalls } from './workerCalls'

export interface TextReader {
  /** The lines of print in a photo, the surest first. */
  read(photo: ImageData): Promise<string[]>
  close(): void
}

export interface TextRecognition {
  /** Takes a second or so until it can read, so it is best opened before there is a photo. */
  open(): TextReader
}

const startWorker = () =>
  new Worker(new URL('./textWorker.ts', import.meta.url), { type: 'module' })

/** Reads in the app itself, which works without a network. */
export const createTextRecognition = (): TextRecognition => ({
  open() {
    const calls = new WorkerCalls<TextParts>(startWorker)
    const worker = calls.start()
    const ask = calls.to('reader')
    return { read: photo => ask('read', photo), close: () => worker.terminate() }
  },
})
