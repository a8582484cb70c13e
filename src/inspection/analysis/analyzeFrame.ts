import { WorkerCalls } from '../../platform/workerCalls'
import type { AnalyzeFrame } from '../session'
import { writeRecord } from './record'
import type { Sight } from './sight'
import type { SightParts } from './sightWorker'

const calls = new WorkerCalls<SightParts>(
  () => new Worker(new URL('./sightWorker.ts', import.meta.url), { type: 'module' }),
)
const ask = calls.to('sights')

/** Lets it load before there is a picture. */
export const prepareAnalysis = (): void => void calls.start()

/** The last picture: to judge it by another limit costs nothing. */
let last: { frame: string; sight: Promise<Sight> } | undefined

function see(frame: string): Promise<Sight> {
  if (last?.frame !== frame) last = { frame, sight: ask('inspect', frame) }
  return last.sight
}

/** A picture without an end face gets a record too, with "INFO" and the reason. */
export const analyzeFrame: AnalyzeFrame = async (frame, options = {}) => {
  try {
    return writeRecord(frame, await see(frame), options)
  } catch (error) {
    last = undefined
    return { error: error instanceof Error ? error.message : String(error) }
  }
}
