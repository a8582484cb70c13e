import {
  FileFolderType,
  QueueActionType,
  type QueueLogFlags,
  type UserAction,
} from '../core/constants'
import { Name } from '../core/names'
import { Extension, type ParentModal, Path } from '../storage/paths'
import { type QueuedChange, QueueLogManager } from './queueLog'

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

/** For the queue, in the step that changes the file. */
export const fileChange = (
  UserAction: UserAction,
  file: FilePath,
  Action: QueueActionType = QueueActionType.CREATED,
  FLAGS: QueueLogFlags[] = [],
): QueuedChange => ({
  Type: FileFolderType.FILE,
  Action,
  UserAction,
  Path: cloudPathOf(file),
  FLAGS,
})

/**
 * Has the cloud copy of a file follow the phone's, which has changed already. It never rejects: the
 * queue logs its own failures, and what the phone stores is stored all the same.
 */
export async function queueFile(
  userAction: UserAction,
  file: FilePath,
  action?: QueueActionType,
): Promise<void> {
  const { Type, Action, UserAction, Path } = fileChange(userAction, file, action)
  await new QueueLogManager().createLog(Type, Action, UserAction, Path).catch(() => {})
}
