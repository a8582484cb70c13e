// What the list of projects holds, and who may do what with which project.
import { hasCreated, isCloudUser, isManager, mayLock } from '../core/cloudUser'
import { LogCategory, Role } from '../core/constants'
import { logInfo } from '../core/log'
import { Name } from '../core/names'
import type { ProjectListEntry } from '../core/records'
import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { ProjectRepo } from '../repositories/projectRepo'
import { RowList } from '../ui/frames/rowList'
import { IMAGE_CONSTANT } from '../ui/images'
import { CommonActions, hasRoute, navigationRef } from '../ui/navigation'

/** What is asked before an action is carried out. */
export interface ProjectQuestion {
  /**
   * The report and the assignment of users are not among these: they open a screen at once,
   * without a question.
   */
  action: 'add' | 'copy' | 'rename' | 'lock' | 'archive' | 'delete' | 'export'
  /** Those that were selected. */
  projects: readonly ProjectListEntry[]
}

/** What a dialog hears of its question, and what the list hears of the answer. */
export interface ProjectDialogProps extends Pick<ProjectQuestion, 'projects'> {
  /** Done or given up: nothing is selected any more. */
  onClose: () => void
  /** Taken back: the user goes on selecting. */
  onResume: () => void
  /** Done all the same, after it was closed. */
  onDoneLate: () => void
  /** Opens a project that has just been made. */
  onOpen: (name: string) => void
}

/**
 * The default project is kept out of copying, renaming, archiving, deleting and assigning users.
 * Locking, the report and the export do not ask for this.
 */
const isOwn = ({ Name: name }: ProjectListEntry): boolean => name !== Name.DefaultProjectName

/** Roles in a project that may change only what their owner has created. */
const limitedRoles: unknown[] = ['', undefined, Role.OPERATOR, Role.VIEWER]

/**
 * The checks build on each other: first the lock, then whether the project concerns the cloud at
 * all, then role or maker. An operator may thus rename an unlocked project of her own making, but
 * not one made by somebody else. Assigning users depends on the same answer.
 */
export function canRename(project: ProjectListEntry): boolean {
  // Comes before the check for the phone, so that a lock also holds for a user who is not signed
  // in. A manager gets past the lock only, and must still pass what follows.
  if (project.IsLock && !isManager()) return false
  // What stays on this phone belongs to its user.
  if (!isCloudUser() || project.doNotSync) return true
  // An empty or absent role counts as limited: where no role is known, only the maker may rename.
  return !limitedRoles.includes(project.roleInProject) || hasCreated(project)
}

const MEMBERS = 'ProjectManagementScreen'

/** Who works on a project is settled by managers. */
export const canAssignUsers = (): boolean => isManager() && hasRoute(MEMBERS)

/**
 * Does not check whether the user may do this or whether the screen exists; `canAssignUsers` has
 * to be asked before.
 */
export function assignUsers(projectname: string): void {
  navigationRef.dispatch(CommonActions.navigate(MEMBERS, { projectname }))
}

/**
 * Entries whose name is absent or blank are dropped, as the name is the key of a row. The rest
 * goes to the store, from which the next list takes its first rows. A failed read is passed on to
 * the caller, and the store stays as it was.
 */
async function loadProjects(): Promise<ProjectListEntry[]> {
  const projects = (await ProjectRepo.getAll()).filter(({ Name: name }) => name?.trim())
  logInfo('Get all project name.', LogCategory.DATABASE)
  store.dispatch({ type: 'SET_ALL_PROJECT_PROFILE_DATA', payload: projects })
  return projects
}

const REPORT = 'ReportOptions'

function openReport(projects: readonly ProjectListEntry[]): void {
  logInfo('Selected projects are to be reported.')
  navigationRef.dispatch(CommonActions.navigate(REPORT, { projectNames: projects.map(nameOf) }))
}

/**
 * Also the key of a row, so two projects of one name could not be told apart.
 */
const nameOf = (project: ProjectListEntry): string => project.Name

/**
 * Each call makes a list of its own. Its actions mostly just pass the selection to `ask`; the work
 * is done elsewhere, after the answer.
 */
export function createProjectList(
  ask: (question: ProjectQuestion) => void,
): RowList<ProjectListEntry> {
  // Makes the `run` of an action. It does not leave the selection, because the user may take the
  // question back and go on selecting.
  const askAbout =
    (action: ProjectQuestion['action'], log: string) => (projects: readonly ProjectListEntry[]) => {
      logInfo(log)
      ask({ action, projects })
    }
  // Read once, when the list is made. An empty store is handed over as undefined, so that it does
  // not pass for a list of no projects.
  const known = store.getState().projectInfo.allProjectProfileData
  // The type has to be written out, since `list` is used within its own initial value, by the
  // report's `run`.
  const list: RowList<ProjectListEntry> = new RowList(
    {
      keyOf: nameOf,
      nameOf,
      load: loadProjects,
      isOrderedFirst: true,
      actions: [
        {
          // Labels are functions, so the text is looked up when it is shown and not when the list
          // is made.
          label: () => strings.ProjectList_screen.ADDNEW,
          icon: IMAGE_CONSTANT.Plus,
          testID: 'AddProjectBtn',
          run: askAbout('add', 'Set true and open add new project model.'),
        },
        {
          label: () => strings.ProjectList_screen.COPY,
          icon: IMAGE_CONSTANT.Copy,
          testID: 'CopyBtn',
          takes: 'one',
          accepts: isOwn,
          run: askAbout('copy', 'Enable Copy mode.'),
        },
        {
          label: () => strings.TestResults.EXPORT,
          icon: IMAGE_CONSTANT.PDFIcon,
          testID: 'ReportBtn',
          isOffered: () => hasRoute(REPORT),
          takes: 'several',
          run: projects => {
            openReport(projects)
            // No dialog follows that could end the selection, so it is ended here.
            list.leave()
          },
        },
        {
          label: () => strings.ProjectList_screen.RENAME,
          icon: IMAGE_CONSTANT.RenameEnable,
          testID: 'RenameBtn',
          takes: 'one',
          accepts: isOwn,
          // `accepts` judges a project by itself, whereas this judges the whole selection by the
          // user's rights.
          isAllowed: projects => projects.every(canRename),
          run: askAbout('rename', 'Set true and open rename project model.'),
        },
        {
          label: () => strings.ProjectList_screen.LOCKUNLOCKBTN,
          icon: IMAGE_CONSTANT.Lock,
          testID: 'LockUnlockBtn',
          isOffered: isManager,
          takes: 'several',
          accepts: mayLock,
          run: askAbout('lock', 'Projects are locked or unlocked.'),
        },
        {
          // With `takesNone` this runs without a selection, too, so its question may come with no
          // projects.
          label: () => strings.ProjectArchive.ARCHIVEBTN,
          icon: IMAGE_CONSTANT.ArchivesIcon,
          testID: 'ArchiveBtn',
          takes: 'several',
          takesNone: true,
          accepts: isOwn,
          run: askAbout('archive', 'Selected Projects are to be archived.'),
        },
        {
          label: () => strings.ProjectList_screen.DELETE,
          icon: IMAGE_CONSTANT.Delete,
          testID: 'DeleteBtn',
          takes: 'several',
          accepts: isOwn,
          run: askAbout('delete', 'Selected Projects are to be deleted.'),
        },
        {
          label: () => strings.ProjectList_screen.ADDUSER,
          icon: IMAGE_CONSTANT.NewUser,
          isOffered: canAssignUsers,
          takes: 'one',
          // A project that stays on the phone has nobody else to work on it.
          accepts: project => isOwn(project) && !project.doNotSync,
          isAllowed: projects => projects.every(canRename),
          // The check covers an empty selection, for which there is no first project.
          run: ([project]) => project && assignUsers(project.Name),
        },
        {
          label: () => strings.ProjectList_screen.EXPORT,
          icon: IMAGE_CONSTANT.ExportEnableIcon,
          testID: 'ExportBtn',
          takes: 'several',
          run: askAbout('export', 'Selected Projects are to be exported.'),
        },
      ],
      log: {
        search: 'Filter Project name.',
        sort: 'Sorting project name..',
        select: 'Checkbox select/unselect project.',
        notLoaded: 'ERROR IN REFRESH PROJECT LIST',
      },
    },
    known.length > 0 ? known : undefined,
  )
  return list
}
