import { LogCategory, Polarities, ProfileType } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { logError, toJson } from '../core/log'
import { pause } from '../core/pause'
import { followRecords, tellReaders } from '../core/readers'
import type { ProjectProfileModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { getStreamCommand, getStreamLength } from '../drivers/mpoStream'
import { getPolarityMapping } from '../mpo/polarity'
import { clearMPOWiremapStatus } from './wiremapWatch'

const RETRY_MS = 1000

/** Answers with the command, by which the tester goes until it gets another one. */
async function readFibersOf(job: ProjectProfileModel): Promise<string> {
  const command = getStreamCommand(job)
  await DeviceManagerProxy().writeWireMapCommand(command)
  clearMPOWiremapStatus('The fibers of a job are read from the first one on')
  return toJson(command)
}

/** What is read for the time being in place of the current job's fibers: the last of them. */
const otherJobs = new Set<ProjectProfileModel>()
const streamedJob = (): ProjectProfileModel => [...otherJobs].at(-1) ?? CurrentProfile

/**
 * Has a connected main tester read the fibers of a job, whichever one is or becomes current, until the
 * answer is called.
 */
export function holdStream(job: ProjectProfileModel): () => void {
  const held = { ...job }
  otherJobs.add(held)
  tellReaders()
  return () => {
    if (otherJobs.delete(held)) tellReaders()
  }
}

/** Has a connected main tester read all positions of another adapter, until the answer is called. */
export function readAdapter(adapterType: number): () => void {
  if (getStreamLength(CurrentProfile) === adapterType) return () => {}
  const wiremapConfiguration = [...getPolarityMapping(Polarities.POLARITY_A, adapterType)]
  return holdStream({ ...CurrentProfile, adapterType, wiremapConfiguration })
}

const logRefusal = (error: unknown): void =>
  logError(`MPO Wiremap command failed. ${toJson(error)}`, LogCategory.BLECOMMUNICATION)

/** Has a main tester go on that was told to stop. */
export const resumeStream = (): Promise<unknown> => readFibersOf(streamedJob()).catch(logRefusal)

/**
 * Has a main tester read the fibers of the current job, and of each job that takes its place while the
 * tester is connected: a good trunk of 24 fibers would fail while only 12 are read.
 */
export async function readFibersOfJob(): Promise<void> {
  let job = streamedJob()
  let told = await readFibersOf(job)
  let isConnected = true
  let isBehind = false

  const catchUp = async (): Promise<void> => {
    while (isConnected && job !== streamedJob()) {
      const next = streamedJob()
      const isOther =
        next.ProfileType === ProfileType.MPOF && toJson(getStreamCommand(next)) !== told
      try {
        if (isOther) told = await readFibersOf(next)
        job = next
      } catch (error) {
        logRefusal(error)
        await pause(RETRY_MS)
      }
    }
  }
  const stop = followRecords(() => {
    isConnected &&= CurrentDeviceInfo.IsConnected
    if (!isConnected) stop()
    else if (!isBehind && job !== streamedJob()) {
      isBehind = true
      void catchUp().finally(() => {
        isBehind = false
      })
    }
  })
}
