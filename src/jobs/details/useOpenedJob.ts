import { useCallback, useState } from 'react'
import { ActionFileType, LabelSchemeType, LogCategory } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import type { CloudUserEntry, ProjectProfileModel } from '../../core/records'
import { changeJobInTurn, isCurrentJob, pathOfJob, readJob } from '../../repositories/jobFiles'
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

/** Its labels can then be chosen for other jobs too. */
async function keepLabelScheme({ LabelScheme: scheme }: ProjectProfileModel): Promise<void> {
  if (scheme?.LabelSchmeType !== LabelSchemeType.SIMPLELABEL) return
  const known = await LabelsRepo.getAllLable()
  if (known.some(({ Name }) => Name === scheme.Name)) return
  await LabelsRepo.createLabels(scheme)
  logInfo('Created Missing label successfully.', LogCategory.DATABASE)
}

/**
 * The job that was the current one when the user came to the screen, with what has been changed since.
 * A tester that connects may make another one current: that one must not come under the user's thumb.
 */
export function useOpenedJob() {
  const current = useCurrent(() => CurrentProfile)
  const [job, setJob] = useState(current)
  const [surroundings, setSurroundings] = useState<Surroundings>()
  const [looks, setLooks] = useState(1)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each look is a new one
  const open = useCallback(() => {
    let isWanted = true
    setJob(CurrentProfile)
    void keepLabelScheme(CurrentProfile).catch(logFailure('lable create error.'))
    void lookAround(CurrentProfile).then(found => isWanted && setSurroundings(found))
    return () => {
      isWanted = false
    }
  }, [looks])
  useFocusEffect(open)

  const isCurrent = isCurrentJob(pathOfJob(job))
  if (isCurrent && job !== current) setJob(current)
  return { job, isCurrent, surroundings, lookAgain: () => setLooks(looks + 1) }
}
