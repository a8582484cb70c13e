/*
 * Shows the jobs of one project as a selection list and opens the one that is tapped.
 * createJobList supplies rows and actions; an action raises a question, the question picks a
 * dialog, and the dialog's answer either reloads the list or resumes the selection. Opening goes
 * through takeUpJob: a reason it returns leads to the problem popup, no reason to the details
 * screen. A job just made in a dialog, or just restored, takes the same path as a tap.
 */
import { type ComponentType, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { useFreshList } from '../../projects/useFreshList'
import type { JobPath } from '../../repositories/jobFiles'
import { Path } from '../../storage/paths'
import { SelectionList } from '../../ui/frames/SelectionList'
import { useNavigation, useRoute } from '../../ui/navigation'
import { mayAddJobs } from '../jobRights'
import { DeleteJobsDialog } from './DeleteJobsDialog'
import { AddJobDialog, CopyJobDialog, RenameJobDialog } from './JobNameDialogs'
import { JobIcon, JobSigns } from './JobSigns'
import { createJobList, type JobDialogProps, type JobQuestion } from './jobList'
import { LockJobsDialog } from './LockJobsDialog'
import { type OpenProblem, OpenProblemPopup } from './OpenProblemPopup'
import { takeUpJob } from './openJob'

/**
 * Adds this screen's parameters to the shared route types, which is what types the itemName read
 * by useRoute below.
 */
declare module '../../ui/navigation' {
  interface Routes {
    ProfileListScreen: { itemName: string }
  }
}

const ids = {
  list: 'jobList',
  row: 'JobRow',
  box: 'jobItem',
  all: 'selectAllJobs',
  button: 'jobListFab',
}

/** The jobs of one project. */
export default function ProfileListScreen() {
  const { itemName } = useRoute<'ProfileListScreen'>().params
  // The key remounts everything when the project changes. JobsOfProject creates its list once per
  // mount, so without the key it would go on showing the jobs of the former project.
  return <JobsOfProject key={itemName} name={itemName} />
}

/**
 * Keyed by each action of JobQuestion, so an action added there does not compile until it has a
 * dialog here.
 */
const dialogs: Record<JobQuestion['action'], ComponentType<JobDialogProps>> = {
  add: AddJobDialog,
  copy: CopyJobDialog,
  rename: RenameJobDialog,
  lock: LockJobsDialog,
  delete: DeleteJobsDialog,
}

function JobsOfProject({ name }: { name: string }) {
  const navigation = useNavigation()
  const [question, ask] = useState<JobQuestion>()
  // Created in the state initialiser so that one list, with its selection, lives through all
  // renders. isFocused is handed over as a function because the list asks it after each load, not
  // now.
  const [{ list, project }] = useState(() => createJobList(name, ask, navigation.isFocused))
  useFreshList(list, `${Path.ProjectBasePath}/${name}`)
  const Dialog = question && dialogs[question.action]
  const known = useLiveValue(project)
  const { isLocal, isLocked } = known ?? {}
  const addAction = {
    label: strings.ProfileListScreen.ADDPROFILE,
    onPress: () => ask({ action: 'add', jobs: [] }),
  }
  // Undefined while the current job belongs to another project; otherwise a job of the same name
  // there would mark a row here.
  const currentJob = useCurrent(() =>
    CurrentProfile.Project.Name === name ? CurrentProfile.ProfileName : undefined,
  )
  const [openedJob, setOpenedJob] = useState<JobPath>()
  const [problem, setProblem] = useState<OpenProblem>()

  const open = async (job: JobPath) => {
    // While one job is being taken up, further taps are turned away; the same state marks the row
    // as opening.
    if (openedJob) return
    setOpenedJob(job)
    const reason = await takeUpJob(job)
    // Cleared before the reason is looked at, so that the list takes taps again after a refusal
    // too.
    setOpenedJob(undefined)
    if (reason) return setProblem({ job, reason })
    // The user may have left while the tester was asked.
    if (!navigation.isFocused()) return
    logInfo('Navigate job details screen.')
    navigation.navigate('ProfileDetailsScreen')
  }
  return (
    <SelectionList
      list={list}
      header={{
        label: strings.HeaderComponent.PROJECTNAME,
        title: name,
        IsLocal: isLocal,
        lockStatus: isLocked || undefined,
      }}
      searchText={strings.ProfileListScreen.SEARCHPLACEHOLDER}
      look={{
        isCurrent: ({ ProfileName }) => ProfileName === currentJob,
        icon: job => <JobIcon job={job} />,
        signs: job => (
          <JobSigns job={job} isProjectLocked={isLocked} isOpening={job === openedJob} />
        ),
      }}
      ids={ids}
      none={{ action: known && mayAddJobs(known) ? addAction : undefined }}
      onOpen={job => void open(job)}
      onBack={() => {
        logInfo('Press back buttion and go to back screen')
        navigation.popTo('ProjectListScreen')
      }}
      onHome={() => {
        logInfo('Press Home buttion and go to Home screen')
        navigation.navigate('NewHomeScreen')
      }}
    >
      {Dialog && (
        <Dialog
          projectName={name}
          jobs={question.jobs}
          allJobs={list.state.read().rows ?? []}
          onClose={() => {
            // Done or given up: the selection is dropped and the jobs are read again, since the
            // dialog may have changed them. onResume below does neither, so the user goes on with
            // the same selection.
            ask(undefined)
            list.leave()
            void list.load()
          }}
          onCancel={question.isForced ? () => navigation.goBack() : undefined}
          onResume={() => {
            ask(undefined)
            list.resume()
          }}
          onDoneLate={() => void list.load()}
          onOpen={open}
        />
      )}
      {problem && (
        <OpenProblemPopup
          {...problem}
          onClose={() => setProblem(undefined)}
          onRestored={() => {
            // The popup goes first, because opening the restored job can end in a problem of its
            // own, such as simplexRuns, which then needs the place.
            setProblem(undefined)
            void open(problem.job)
          }}
        />
      )}
    </SelectionList>
  )
}
