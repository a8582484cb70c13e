/*
 * Shows the current job as a list of rows and lets the user open an editor for each, pick an
 * operator, reset the job to its template or restore it when it cannot be read. The job comes from
 * CurrentProfile, and useSurroundings adds its project, the known users and whether the job is
 * readable. Readability and findObstacle together decide isEditable, which locks the rows and the
 * reset button alike. The popups share one state, question, and each ends by clearing it through
 * close.
 */
import { useState } from 'react'
import { isManager } from '../../core/cloudUser'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { saveCurrentJob } from '../../projects/currentJob'
import { templateOfType } from '../../projects/templateJobs'
import { pathOfJob } from '../../repositories/jobFiles'
import { ActionButton } from '../../ui/ActionButton'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponentWithProjectAndProfile } from '../../ui/HeaderComponentWithProjectAndProfile'
import { IMAGE_CONSTANT } from '../../ui/images'
import { CommonActions, hasRoute, useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Remark } from '../../ui/Remark'
import { Section } from '../../ui/Section'
import { findObstacle, type Obstacle } from '../jobRights'
import { OpenProblemPopup } from '../list/OpenProblemPopup'
import { JobRowView } from './JobRowView'
import { jobRows } from './jobRows'
import { OperatorPicker } from './OperatorPicker'
import { listOperators, type Operator } from './operators'
import styles from './ProfileDetailsScreen.module.css'
import { resetJob } from './resetJob'
import { useSurroundings } from './useSurroundings'

declare module '../../ui/navigation' {
  interface Routes {
    /**
     * Takes no parameters: the screen reads its job from CurrentProfile, so that has to be set
     * before anybody navigates here.
     */
    ProfileDetailsScreen: undefined
  }
}

/**
 * Named once because the same route is first checked with hasRoute and then opened.
 */
const MEMBERS = 'ProjectManagementScreen'

/** What a job tests, and against what. Each row opens the editor of what it shows. */
export default function ProfileDetailsScreen() {
  const navigation = useNavigation()
  const job = useCurrent(() => CurrentProfile)
  const surroundings = useSurroundings(job)
  // Until the surroundings are there, the job counts as readable, so that no restore remark shows
  // too early. The project is then undefined and the users are an empty list.
  const { isReadable = true, project, users = [] } = surroundings ?? {}
  // One state for three popups, so at most one is open at a time; undefined means none.
  const [question, ask] = useState<'operator' | 'reset' | 'restore'>()
  const close = () => ask(undefined)

  // With the project still undefined, a shared job can get an obstacle merely because no role is
  // known. That is why the remark below waits for the surroundings, while the rows are locked at
  // once.
  const obstacle = useCurrent(() => findObstacle(job, project))
  // Both are needed: findObstacle knows nothing of readability, so a manager, who has no obstacle,
  // is still kept from editing an unreadable job.
  const isEditable = isReadable && !obstacle
  // Undefined for a type without a template; the reset button is then hidden and its popup cannot
  // open.
  const template = templateOfType[job.ProfileType]

  // Takes any string, because the rows work out their route names from the job.
  const openRoute = (route: string, params?: object) =>
    navigation.dispatch(CommonActions.navigate(route, params))
  const saveOperator = ({ userName, email }: Operator) =>
    saveCurrentJob(
      {
        Operator: email ? `${userName} (${email})` : userName,
        OperatorDetails: { userName, email },
      },
      { isWrittenFirst: true },
    )
  const texts = strings.ProfileDetailsScreen
  // Being a Record over Obstacle, this fails to compile when a new obstacle is added without a
  // text.
  const reasons: Record<Obstacle, string> = {
    locked: texts.LOCKED,
    loggedOut: texts.LOGGEDOUT,
    noRight: texts.NORIGHT,
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile
        projectLockStatus={project?.IsLock}
        jobLockStatus={job.IsLock}
        LocalProjectStaus={project?.IsLocal}
        LocalJobStatus={project && job.IsLocal}
      />
      <main className={styles.cards} data-testid="JobDetails">
        {!isReadable && (
          <Remark
            action={{
              label: texts.RESTOREBTN,
              onPress: () => ask('restore'),
              testID: 'RestoreLostJob',
            }}
          >
            {texts.ERRORMESSAGE}
          </Remark>
        )}
        {surroundings && isReadable && obstacle && (
          <Remark icon={IMAGE_CONSTANT.Lock}>{reasons[obstacle]}</Remark>
        )}
        <Section>
          {jobRows
            .filter(({ isShown }) => isShown?.(job) ?? true)
            .map(row => (
              <JobRowView
                key={row.testID}
                row={row}
                job={job}
                isLocked={!isEditable}
                onOpen={openRoute}
                onAskOperator={() => {
                  logInfo('Clicked on operator on job details screen')
                  ask('operator')
                }}
              />
            ))}
        </Section>
      </main>
      {hasRoute('TestResult') && (
        <div className={styles.results}>
          <ActionButton
            icon={IMAGE_CONSTANT.Test}
            label={strings.Home_screen.TESTDATA}
            onPress={() => openRoute('TestResult', { TestResultStatus: 'Total' })}
            testID="JobTestData"
          />
        </div>
      )}
      <BackBottomComponent
        onclickBack={() => {
          logInfo(`in profile deatils screen go back Profile List Screen.${job.ProjectId}`)
          navigation.popTo('ProfileListScreen', { itemName: job.Project.Name })
        }}
        onclickHome={() => {
          logInfo('Press Home buttion and go to Home screen')
          navigation.navigate('NewHomeScreen')
        }}
        restoreBtnShow={template !== undefined}
        restoreBtnDisabled={!isEditable}
        restoreBtnAction={() => ask('reset')}
      />
      {question === 'operator' && (
        <OperatorPicker
          operator={job.OperatorDetails}
          operators={listOperators(job, project, users)}
          onChoose={saveOperator}
          onClose={close}
          onAddUser={
            isManager() && hasRoute(MEMBERS)
              ? () => {
                  // Closed before leaving, since question would otherwise stay 'operator' and the
                  // picker would still be open if the user came back to this mounted screen.
                  close()
                  openRoute(MEMBERS, { projectname: job.Project.Name })
                }
              : undefined
          }
        />
      )}
      {question === 'reset' && template && (
        <ResetQuestion job={job} template={template} onClose={close} />
      )}
      {question === 'restore' && (
        <OpenProblemPopup
          job={pathOfJob(job)}
          reason="unreadable"
          known={job}
          onClose={close}
          onRestored={restored => {
            // The restored job has to become the current one, because the screen takes its job
            // from CurrentProfile and not from this popup.
            setCurrentProfile(restored)
            close()
          }}
        />
      )}
    </CustomScreen>
  )
}

interface ResetQuestionProps {
  job: ProjectProfileModel
  /**
   * Always given: the screen mounts the question only when the job's type has a template.
   */
  template: ProjectProfileModel
  onClose: () => void
}

/** The job may lie in another project than the list from which the user came. */
function ResetQuestion({ job, template, onClose }: ResetQuestionProps) {
  // Set when resetJob rejects; the popup then stays open with the message, and OK can be pressed
  // again. Only success calls onClose. Each opening mounts the question anew, so it starts without
  // an error.
  const [hasFailed, setFailed] = useState(false)
  const texts = strings.ProfileDetailsScreen
  // The label range named in the question is the template's, not the one the job has now.
  const { Start, End } = template.LabelScheme
  return (
    <PopupModalComponent
      labelName={texts.ALERT}
      descriptionName={[
        `**${job.Project.Name}: ${job.ProfileName}**\n`,
        `${texts.RESTOREMESSAGE}\n`,
        formatString(texts.RESTORELABELS, Start, End),
      ]}
      errorMessage={hasFailed ? strings.MasterDataScreen.SOMETHINGWENTWRONG : undefined}
      okButtonText={texts.RESTOREBTN}
      onpressOK={() => resetJob(template).then(onClose, () => setFailed(true))}
      onpressCancel={onClose}
    />
  )
}
