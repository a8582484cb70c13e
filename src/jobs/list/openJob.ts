import { DeviceConfigurationType, LogCategory } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { store } from '../../core/store'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { changeCurrentlyActiveProjectAndProfile } from '../../projects/currentJob'
import { type JobPath, readJob } from '../../repositories/jobFiles'

/** Whether the tester sends light through a single fiber, or measures it. One that is silent does not. */
async function isSimplexRunning(): Promise<boolean> {
  if (!CurrentDeviceInfo.IsConnected) return false
  const tester = DeviceManagerProxy()
  const [source, meter] = await Promise.all([
    tester.getSimplexLightSource().catch(() => undefined),
    tester.getSimplexPowerMeter().catch(() => undefined),
  ])
  return Boolean(source?.simplex_LightSource_Mode || meter?.simplex_PowerMeter_Mode)
}

/** Counts what the user has tapped: a silent tester must not bring back a job after another one. */
let taps = 0

/** Makes a job the current one. Otherwise it tells why not, and changes nothing. */
export async function takeUpJob(path: JobPath): Promise<'unreadable' | 'simplexRuns' | undefined> {
  const tap = ++taps
  const job = await readJob(path).catch(error =>
    logError('Error from on press profile function.', LogCategory.ACTION, error),
  )
  if (!job) return 'unreadable'
  const isSimplex = job.Configuration === DeviceConfigurationType.SIMPLEX
  if (!isSimplex && (await isSimplexRunning())) return 'simplexRuns'
  if (tap !== taps) return undefined
  await changeCurrentlyActiveProjectAndProfile(store.dispatch, path.ProjectName, job)
  logInfo('Select current job.', LogCategory.DATABASE)
  return undefined
}
