import { type ComponentType, useState } from 'react'
import { CurrentProfile } from '../core/currentProfile'
import { logInfo } from '../core/log'
import { useCurrent } from '../core/readers'
import type { ProjectListEntry } from '../core/records'
import { strings } from '../i18n/strings'
import { Path } from '../storage/paths'
import { SelectionList } from '../ui/frames/SelectionList'
import { useNavigation } from '../ui/navigation'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { StatusIcons } from '../ui/StatusIcons'
import { ArchiveProjectsDialog } from './archives/ArchiveProjectsDialog'
import { ExportProjectsDialog } from './archives/ExportProjectsDialog'
import { chooseProject } from './chooseProject'
import { DeleteProjectsDialog } from './DeleteProjectsDialog'
import { LockProjectsDialog } from './LockProjectsDialog'
import { AddProjectDialog, CopyProjectDialog, RenameProjectDialog } from './ProjectNameDialogs'
import { createProjectList, type ProjectDialogProps, type ProjectQuestion } from './projectList'
import { useFreshList } from './useFreshList'

declare module '../ui/navigation' {
  interface Routes {
    ProjectListScreen: undefined
  }
}

const ids = {
  list: 'projList',
  row: 'NavigatetoSelectedProject',
  box: 'projectItem',
  all: 'selectAllProjects',
  button: 'projectListFab',
}

const signs = ({ IsLocal, IsLock }: ProjectListEntry) => (
  <StatusIcons isLocal={Boolean(IsLocal)} isLocked={IsLock || undefined} />
)

const dialogs: Record<ProjectQuestion['action'], ComponentType<ProjectDialogProps>> = {
  add: AddProjectDialog,
  copy: CopyProjectDialog,
  rename: RenameProjectDialog,
  lock: LockProjectsDialog,
  archive: ArchiveProjectsDialog,
  delete: DeleteProjectsDialog,
  export: ExportProjectsDialog,
}

/** All projects of the phone. */
export default function ProjectListScreen() {
  const navigation = useNavigation()
  const currentProject = useCurrent(() => CurrentProfile.Project?.Name)
  const [question, ask] = useState<ProjectQuestion>()
  const [list] = useState(() => createProjectList(ask))
  useFreshList(list, Path.ProjectBasePath)
  const [hasFailed, setFailed] = useState(false)
  const Dialog = question && dialogs[question.action]

  /** A single project that is selected becomes the current one. */
  const goHome = async (projects: readonly ProjectListEntry[]) => {
    const [project] = projects
    if (projects.length === 1 && project && !(await chooseProject(project.Name))) {
      return setFailed(true)
    }
    // A second press must not close what was opened meanwhile.
    if (!navigation.isFocused()) return
    // What lies beneath stays: a series of tests may be under way there.
    navigation.navigate('NewHomeScreen')
  }
  const open = (itemName: string) => {
    logInfo('Navigate Job list screen.')
    navigation.navigate('ProfileListScreen', { itemName })
  }
  return (
    <SelectionList
      list={list}
      header={{ title: strings.ProjectList_screen.PROJECTS }}
      searchText={strings.ProjectList_screen.SearchPlaceHolder}
      look={{ isCurrent: ({ Name }) => Name === currentProject, signs }}
      ids={ids}
      onOpen={({ Name }) => open(Name)}
      onBack={() => {
        logInfo('Press back button and goBack.')
        void goHome(list.selection())
      }}
      onHome={() => {
        logInfo('Press home button and go to home screen.')
        void goHome(list.selection())
      }}
    >
      {Dialog && (
        <Dialog
          projects={question.projects}
          onClose={() => {
            ask(undefined)
            list.leave()
            void list.load()
          }}
          onResume={() => {
            ask(undefined)
            list.resume()
          }}
          onDoneLate={() => void list.load()}
          onOpen={open}
        />
      )}
      {hasFailed && (
        <PopupModalComponent
          labelName={strings.ProjectList_screen.ALERTTITLE}
          descriptionName={strings.ProjectList_screen.ERRORMESSAGE}
          onpressOK={() => setFailed(false)}
        />
      )}
    </SelectionList>
  )
}
