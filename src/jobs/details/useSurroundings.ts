import { useCallback, useState } from 'react'
import { ActionFileType, LabelSchemeType, LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import type { CloudUserEntry, ProjectProfileModel } from '../../core/records'
import { changeJobInTurn, pathOfJob, readJob } from '../../repositories/jobFiles'
import { LabelsRepo } from '../../repositories/labelsRepo'
import { readProjectSettings } from '../../repositories/projectSettings'
import { StorageManager, type StoredProjectSettings } from '../../storage/storageManager'
import { useFocusEffect } from '../../ui/navigation'

/** What decides what can be done with a job. */
export interface Surroundings {
  /** Its file is sound. */
  isReadable: boolean
  project?: StoredProjectSettings
  users: readonly CloudUserEntry[]
}

const logFailure = (text: string) => (error: unknown) => logError(text, LogCategory.DATABASE, error)

async function lookAround(job: ProjectProfileModel): Promise<Surroundings> {
  // In turn, or a job that is just being renamed would pass for lost.
  const read = changeJobInTurn(() => readJob(pathOfJob(job)))
  const [found, project, users] = await Promise.all([
    read.catch(logFailure('The job cannot be read')),
    readProjectSettings(pathOfJob(job).ProjectName).catch(logFailure('Its project cannot be read')),
    new StorageManager()
      .readFile(ActionFileType.USERS, {})
      .catch(logFailure('The users cannot be read')),
  ])
  return { isReadable: Boolean(found), project: project ?? undefined, users: users ?? [] }
}

/** Saved label schemes are for other jobs, too, though no screen offers them. */
async function keepLabelScheme({ LabelScheme: scheme }: ProjectProfileModel): Promise<void> {
  if (scheme?.LabelSchmeType !== LabelSchemeType.SIMPLELABEL) return
  const known = await LabelsRepo.getAllLable()
  if (known.some(({ Name }) => Name === scheme.Name)) return
  await LabelsRepo.createLabels(scheme)
  logInfo('Created Missing label successfully.', LogCategory.DATABASE)
}

/** Looked up whenever the job has changed or is seen again. */
export function useSurroundings(job: ProjectProfileModel): Surroundings | undefined {
  const [surroundings, setSurroundings] = useState<Surroundings>()
  const look = useCallback(() => {
    let isWanted = true
    void keepLabelScheme(job).catch(logFailure('lable create error.'))
    void lookAround(job).then(found => isWanted && setSurroundings(found))
    return () => {
      isWanted = false
    }
  }, [job])
  useFocusEffect(look)
  return surroundings
}
