import {
  FileFolderType,
  QueueActionType,
  type QueueLogFlags,
  type UserAction,
} from '../core/constants'
import { Name } from '../core/names'
import { Extension, type ParentModal, Path } from '../storage/paths'
import { QueueLogManager } from './queueLog'

export type FilePath = Pick<ParentModal, 'ProjectName' | 'ProfileName' | 'TestResultName'>

/** A result's file, else a job's settings, else a project's, below the app folder. */
function cloudPathOf({ ProjectName, ProfileName, TestResultName }: FilePath): string {
  const file = TestResultName
    ? [ProfileName, Path.TestResultsPath, TestResultName + Extension.JSON]
    : ProfileName
      ? [ProfileName, Name.Jobsettings]
      : [Name.Projectsettings]
  return [Path.ProjectBasePath, ProjectName, ...file].join('/')
}

/**
 * Has the cloud copy of a file follow the phone's. It never rejects: the queue logs its own failures,
 * and what the phone stores is stored all the same.
 */
export async function queueFile(
  userAction: UserAction,
  file: FilePath,
  action: QueueActionType = QueueActionType.CREATED,
  flags: QueueLogFlags[] = [],
): Promise<void> {
  await new QueueLogManager()
    .createLog(FileFolderType.FILE, action, userAction, cloudPathOf(file), '', flags)
    .catch(() => {})
}
