import {
  FileFolderType,
  QueueActionType,
  type QueueLogFlags,
  type UserAction,
} from '../core/constants'
import { Name } from '../core/names'
import { Extension, type ParentModal, Path } from '../storage/paths'
import type { QueuedChange } from './queueLog'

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
