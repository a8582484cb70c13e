import { createDemoTesters } from '../demo/createDemoTesters'
import { setSimulatedTesters } from '../drivers/deviceManager'
import { setMpoCalculation } from '../drivers/mpoWiremap'
import { setCertificateDocuments } from '../factory/certificate/cloudDocuments'
import { openMakersCloud } from '../factory/makersCloud'
import { hasMPOFiberMismatch, performCalculations } from '../measurement/mpoFibers'
import { setCloudResults } from '../repositories/combinedCounts'
import { setQueueProcessor } from '../repositories/queueLog'
import { TriggerManager } from '../repositories/syncState'
import { followSessions, requestSync, signedOut, stopSyncTicks } from '../sync/syncTicks'
import { continuousTestSource } from '../tester/testerContext'
import { takeTestedJob } from '../testRun/testedJob'
import { setContinuousTestSource } from '../ui/AutomatedAutotestInProgressIndication'

/** Fills the hooks through which a lower part of the app reaches a higher one. */
export function wire(): void {
  setSimulatedTesters(createDemoTesters())
  setMpoCalculation({
    performCalculations: reading => performCalculations(reading, takeTestedJob()),
    hasMPOFiberMismatch,
  })
  setContinuousTestSource(continuousTestSource)
  setCertificateDocuments(openMakersCloud())
  setQueueProcessor(() => void requestSync())
  followSessions()
  // A transfer of ownership is part of the sync, and ends with it.
  TriggerManager.setContextMethods(signedOut.set, stopSyncTicks, () => {})
  setCloudResults(async () => (await import('../sync/drives/cloudResults')).openCloudResults())
}
