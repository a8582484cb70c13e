// Storing the results of a test, and deciding whether that happens by itself.
import { AutoSaveOptions, LogCategory } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { deepCopy } from '../core/json'
import { logError, logInfo, toJson } from '../core/log'
import type { AnyTestResult } from '../core/records'
import { isPassed } from '../measurement/grading'
import type { TestedJob } from '../measurement/jobLimits'
import { changeJobInTurn } from '../repositories/jobFiles'
import { saveInOneStep } from '../repositories/projectSettings'
import { storeResults } from '../repositories/storeResult'
import type { StorageManager } from '../storage/storageManager'
import { advanceCurrentLabelAfterSave, getAssignedCableIds, withLabel } from './labelAdvance'
import { getTestPosition } from './position'
import { nameResults } from './resultRecords'

interface SaveDecision {
  shouldAutoSave: boolean
  shouldDisplaySaveButton: boolean
}

/** Whether a result is stored at once or waits for the user. */
export function handleAutoSaveOrDisplaySaveButton(
  status: string,
  { forceManualSave = false }: { forceManualSave?: boolean } = {},
): SaveDecision {
  // Only damaged settings have none; what counts at first is in `defaultSettings.ts`.
  const mode = CurrentSettingsInfo.autoSave ?? AutoSaveOptions.ALL
  const isWanted =
    mode === AutoSaveOptions.ALL || (mode === AutoSaveOptions.ONLYPASS && isPassed(status))
  const shouldAutoSave = !forceManualSave && isWanted
  const decision = { shouldAutoSave, shouldDisplaySaveButton: !shouldAutoSave }
  const inputs = `status:${status} | autoSaveMode:${mode} | forceManualSave:${forceManualSave}`
  logInfo(`Auto-save decision | ${inputs} | ${toJson(decision)}`)
  return decision
}

/** The same results under another label, in the way of their job. */
export async function updateCableIdAsPerConfiguration<R extends AnyTestResult>(
  results: readonly R[],
  label: string,
  tested: TestedJob,
): Promise<R[]> {
  const ids = await getAssignedCableIds(label, results.length, tested.job)
  const copies = results.map((result, index) => {
    const Id = ids[index] ?? label
    const ProjectProfileDetail = withLabel(result.ProjectProfileDetail, Id)
    return deepCopy({ ...result, Id, ProjectProfileDetail })
  })
  return nameResults(copies, tested)
}

interface SaveOptions {
  /** Moves the job on to its next label; on unless turned off. */
  updateCurrentLabel?: boolean
}

/**
 * Stores the results of one test and answers, once they are on disk, the job's next label; null when
 * the label stays. A save that fails has changed nothing, and can be tried again.
 */
export async function saveTestResult(
  results: readonly AnyTestResult[],
  tested: TestedJob,
  { updateCurrentLabel = true }: SaveOptions = {},
): Promise<string | null> {
  logInfo(`Save results started | count:${results.length}`)
  if (results.length === 0) return null
  const LocationDetail = getTestPosition(results[0]!.TestTime)
  try {
    const records = results.map(record => deepCopy({ ...record, LocationDetail }))
    const names = records.map(({ Id, ID, TestStatus }) => ({ Id, ID, TestStatus }))
    logInfo(`Results ready for persistence | ${toJson(names)}`)
    const store = (storage: StorageManager, job = tested.job) =>
      storeResults(records, storage, tested.cord ? undefined : job)
    const ids = records.map(({ Id }) => Id ?? '')
    let next: string | null = null
    if (updateCurrentLabel) next = await advanceCurrentLabelAfterSave(ids, tested.job, store)
    else await changeJobInTurn(() => saveInOneStep(storage => store(storage)))
    for (const { ID } of records) logInfo(`Result persisted | ID:${ID}`, LogCategory.DATABASE)
    const outcome = `updateCurrentLabel:${updateCurrentLabel} | nextLabel:${next}`
    logInfo(`Save completed | lastSavedResultLabel:${ids.at(-1)} | ${outcome}`)
    return next
  } catch (error) {
    logError(`Save results failed | ${toJson(error)}`, LogCategory.DATABASE)
    throw error
  }
}
