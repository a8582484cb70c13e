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

/** Undefined when that can't be known just now. */
function mayDeleteForAll(path: FilePath): Promise<boolean | undefined> {
  const { ProjectName = '', ProfileName, TestResultName } = path
  const [action] = deletionOf(path)
  const ask = ProjectRoleRepo.validatePermission
  return ask(ProjectName, action, true, ProfileName, TestResultName)
}

async function isKept(path: FilePath): Promise<boolean> {
  if ((await mayDeleteForAll(path)) !== false) return false
  const [, record] = deletionOf(path)
  const known = await new StorageManager().readFile(record, path).catch(() => undefined)
  // A damaged one does not say whether it was ever there.
  return known?.IsLocal === false
}

const nameOf = ({ ProjectName, ProfileName = ProjectName, TestResultName }: FilePath) =>
  TestResultName ? parseFileName([TestResultName])[0]?.LabelName : ProfileName

/** So many names say enough, and thousands of results need not be read. */
const NAMED = 3

/** How many are looked at together. */
const GROUP = 25

/**
 * Tells a member who is about to delete something what he may not delete in the cloud: it goes from his phone
 * only. `paths`: projects, or things of one project. Stops when nobody listens any more.
 */
export async function findKept(
  paths: readonly FilePath[],
  tell: (remark: string) => void,
  left: AbortSignal,
): Promise<void> {
  if (!isCloudMember()) return
  const [first] = paths
  // The user who answers for the project answers for all that is in it.
  if (first?.ProfileName && (await mayDeleteForAll({ ProjectName: first.ProjectName }))) return
  const kept: FilePath[] = []
  for (let start = 0; start < paths.length; start += GROUP) {
    if (left.aborted || kept.length > NAMED) return
    const group = paths.slice(start, start + GROUP)
    const areKept = await Promise.all(group.map(isKept))
    const found = group.filter((_, index) => areKept[index])
    if (found.length === 0) continue
    kept.push(...found)
    const names = [...kept.slice(0, NAMED).map(nameOf), ...(kept.length > NAMED ? ['…'] : [])]
    tell(formatString(strings.ProjectList_screen.KEPTBYOTHERS, names.join(', ')))
  }
}
