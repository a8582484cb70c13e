// Stored results are corrected where they lie: their labels, and who made them.
import { ActionFileType, QueueActionType, UserAction } from '../core/constants'
import { Extension, FileType } from '../storage/paths'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { renameInTurn } from './copying'
import { type ChangeWatch, changeInGroups } from './inGroups'
import type { JobPath, ResultPath } from './jobFiles'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { listResultFiles } from './resultCounts'
import { isInspectionOnly, parseFileName } from './resultNames'

/** Has the cloud replace the result that it knows by its old name. */
const queueCorrection = (
  storage: StorageManager,
  result: ResultPath,
  oldName: string,
): Promise<void> => {
  const change = fileChange(UserAction.UPLOAD_TEST_RESULT, result, QueueActionType.MODIFIED)
  return queueChange({ ...change, NewFolderName: oldName + Extension.JSON }, storage)
}

/**
 * Gives a result a new name, and with it a new label. False when the job has a result of that label:
 * then nothing changes.
 */
export const updateStartCable = (
  job: JobPath,
  newName: string,
  oldName: string,
): Promise<boolean> =>
  renameInTurn(async () => {
    const label = newName.split(FileType.FileNameSeparator)[1] ?? ''
    const results = parseFileName(await listResultFiles(job.ProjectName, job.ProfileName))
    if (results.some(({ LabelName }) => LabelName === label)) return false
    const oldPath = { ...job, TestResultName: oldName }
    await inOneStep(async storage => {
      await storage.renameFileOrFolder(ActionFileType.TESTRESULT, oldPath, newName)
      if (!isInspectionOnly(newName)) {
        await storage.rewriteResult(oldPath, job, result => ({
          ...result,
          Id: label,
          ID: newName,
          ProjectProfileDetail: {
            ...result.ProjectProfileDetail,
            Cable: { ...result.ProjectProfileDetail.Cable, CableId: label },
          },
        }))
      }
      await queueCorrection(storage, { ...job, TestResultName: newName }, oldName)
    })
    return true
  })

/** How many results are rewritten in one step: as many as a phone's memory bears with all their pictures. */
const GROUP = 50

/** `names`: of measured results. One that cannot be read stays as it is, and is told once the others are done. */
export const changeOperator = (
  job: JobPath,
  names: readonly string[],
  Operator: string,
  watch?: ChangeWatch,
): Promise<void> =>
  changeInGroups(
    names,
    GROUP,
    group =>
      renameInTurn(() =>
        inOneStep(async storage => {
          const results = group.map(TestResultName => ({ ...job, TestResultName }))
          await Promise.all(
            results.map(path =>
              storage.rewriteResult(path, job, result => ({
                ...result,
                // One that has got an inspection since has another name than its record says.
                ID: path.TestResultName,
                ProjectProfileDetail: { ...result.ProjectProfileDetail, Operator },
              })),
            ),
          )
          for (const path of results) await queueCorrection(storage, path, path.TestResultName)
        }),
      ),
    watch,
  )
