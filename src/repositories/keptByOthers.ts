// What a member deletes on his phone, and his colleagues keep.
import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, UserAction } from '../core/constants'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { StorageManager } from '../storage/storageManager'
import { ProjectRoleRepo } from './projectRoles'
import type { FilePath } from './queuedFiles'
import { parseFileName } from './resultNames'

const { JOBSETTING, PROJECTSETTING, TESTRESULT } = ActionFileType

/** What deletes a thing in the cloud, and the record that says whether it is there. */
function deletionOf({ ProfileName, TestResultName }: FilePath) {
  if (TestResultName) return [UserAction.UPLOAD_TEST_RESULT, TESTRESULT] as const
  if (ProfileName) return [UserAction.DELETE_CLOUD_JOB, JOBSETTING] as const
  return [UserAction.DELETE_CLOUD_PROJECT, PROJECTSETTING] as const
}

async function isKept(path: FilePath): Promise<boolean> {
  const { ProjectName = '', ProfileName, TestResultName } = path
  const [action, record] = deletionOf(path)
  const ask = ProjectRoleRepo.validatePermission
  if ((await ask(ProjectName, action, true, ProfileName, TestResultName)) !== false) return false
  const known = await new StorageManager().readFile(record, path).catch(() => undefined)
  // A damaged one does not say whether it was ever there.
  return known?.IsLocal === false
}

const nameOf = ({ ProjectName, ProfileName = ProjectName, TestResultName }: FilePath) =>
  TestResultName ? parseFileName([TestResultName])[0]?.LabelName : ProfileName

/** So many names say enough, and thousands of results need not be read. */
const NAMED = 3

/**
 * Tells a member who is about to delete something what he may not delete in the cloud: it goes from his phone
 * only. Stops when nobody listens any more.
 */
export async function findKept(
  paths: readonly FilePath[],
  tell: (remark: string) => void,
  left: AbortSignal,
): Promise<void> {
  if (!isCloudMember()) return
  const names: (string | undefined)[] = []
  for (const path of paths) {
    if (left.aborted || names.length > NAMED) return
    if (!(await isKept(path))) continue
    names.push(names.length < NAMED ? nameOf(path) : '…')
    tell(formatString(strings.ProjectList_screen.KEPTBYOTHERS, names.join(', ')))
  }
}
