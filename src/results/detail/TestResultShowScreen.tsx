/*
 * Shows one saved result, or just the end faces of a label that was not tested, above buttons for
 * back and home. The route parameters choose the branch: SavedResult takes its record from the
 * store and the end faces from the repository by file name, while SavedInspection looks the end
 * faces up by label. Both hand a memoized read function to useInspection and let EndFaces render
 * what comes of it. The record has to be in the store before the screen is opened, as nothing here
 * loads it; an empty store leads to a notice instead.
 */
import { type ReactNode, useCallback, useEffect, useMemo } from 'react'
import type { Status } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { isPortResult, type ProjectProfileModel } from '../../core/records'
import { store, useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { FiberInspectionResult } from '../../inspection/endFaces/FiberInspectionResult'
import { FiberInspectionRecords } from '../../repositories/inspectionRecords'
import { pathOfJob } from '../../repositories/jobFiles'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { hasInspectionPrefix } from '../../storage/paths'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { useNavigation, useRoute } from '../../ui/navigation'
import { TabbedView } from '../../ui/TabStrip'
import { ResultVerdict } from '../ResultVerdict'
import { TopHeaderComponent } from '../TopHeaderComponent'
import { VerdictCard } from '../VerdictCard'
import { StoredResult } from './StoredResult'
import { readShownResult } from './shownResult'
import styles from './TestResultShowScreen.module.css'
import { type Inspection, useInspection } from './useInspection'

declare module '../../ui/navigation' {
  interface Routes {
    TestResultShow:
      | {
          /** Without its extension. The result's record is in the store. */
          testResultFileName?: string
          /** The end faces of a label that was not tested: the store has no record of them. */
          inspectionOnly?: boolean
          /**
           * Serves both as the key by which the end faces are read and as the cable ID in the
           * header.
           */
          inspectionLabel?: string
          /**
           * Without it no verdict card is drawn above the end faces.
           */
          inspectionStatus?: string
          /** Whose result it is. Another job may become the current one meanwhile. */
          job?: ProjectProfileModel
        }
      | undefined
  }
}

const Cards = ({ children }: { children: ReactNode }) => (
  <main className={styles.body} data-testid="StoredResult">
    {children}
  </main>
)

/**
 * Null and undefined must stay apart here: null means that the read ended without end faces or
 * failed, and shows the warning, while undefined means that it still runs and shows as loading.
 */
const EndFaces = ({ inspection }: { inspection: Inspection }) =>
  inspection === null ? (
    <Notice icon={IMAGE_CONSTANT.Warning} text={strings.Toast.FIBERINSPECTIONREADERROR} />
  ) : (
    <FiberInspectionResult inspectionData={inspection} loading={inspection === undefined} />
  )

/** The record that is in the store, with the end faces that lie in its file. */
function SavedResult({ name, job }: { name: string; job: ProjectProfileModel }) {
  const stored = useAppSelector(state => state.projectInfo.TestResults)
  // readShownResult builds new objects at each call, so the memo keeps the same result across
  // renders until the record or the job changes.
  const shown = useMemo(() => readShownResult(stored, job), [stored, job])
  const { ProjectName, ProfileName } = pathOfJob(job)
  // The identity of this function is what makes useInspection read again. Created anew at each
  // render, it would reset the state and start another read without end. It depends on the two
  // names and not on the job object, so an equal job in a new object causes no second read.
  const read = useCallback(
    () => TestResultRepo.readInspectionRecords(name, ProjectName, ProfileName),
    [name, ProjectName, ProfileName],
  )
  // The prefix in the file name announces end faces, but it counts for nothing when the result is
  // copper.
  const isInspected = shown?.kind !== 'copper' && hasInspectionPrefix(name)
  // Names of MPO results do not tell.
  const inspection = useInspection(isInspected || shown?.kind === 'mpo' ? read : undefined)
  // A name with the prefix gets its end faces section at once, which then shows loading, records
  // or the warning. An MPO result without the prefix gets one only after records were found, so a
  // fruitless search leaves no trace.
  const hasInspection = isInspected || inspection != null
  // This return has to stay below the hooks, because React needs them to run in the same order at
  // each render, also when the record arrives later.
  if (!shown) {
    return (
      <>
        <TopHeaderComponent cableId="" showLabelLimit={false} profileDetail={job} />
        <Cards>
          <Notice text={strings.SelectProjectAndProfile.NODATAAVAILABLE} />
        </Cards>
      </>
    )
  }
  // The job shown is the one kept in the record, so its limit and cable are those of the test;
  // readShownResult has put the current profile name and project into it.
  const { Id = '', ProjectProfileDetail: testedJob } = shown.result
  const isPort = isPortResult(shown.result)
  return (
    <>
      <TopHeaderComponent cableId={Id} profileDetail={testedJob} hasLimit={!isPort} hasCable />
      <Cards>
        <ResultVerdict result={shown.result} />
        <StoredResult
          key={testedJob.ProfileType}
          shown={shown}
          inspection={hasInspection ? <EndFaces inspection={inspection} /> : undefined}
        />
      </Cards>
    </>
  )
}

interface SavedInspectionProps {
  label: string
  status?: string
  job: ProjectProfileModel
}

/** The end faces of a label that was not tested. */
function SavedInspection({ label, status, job }: SavedInspectionProps) {
  const { ProjectName, ProfileName } = pathOfJob(job)
  const read = useCallback(async () => {
    const { readStandaloneInspection } = FiberInspectionRecords
    // A label without a record gives undefined, which useInspection turns into null, so that the
    // warning appears rather than endless loading.
    return (await readStandaloneInspection(ProjectName, ProfileName, label))?.records
  }, [ProjectName, ProfileName, label])
  const inspection = useInspection(read)
  // There is a single tab and it stays selected, which is why onSelect has nothing to do.
  const tab = { value: 'inspection', label: strings.SummaryAutoTestScreen.INSPECTION }
  return (
    <>
      <TopHeaderComponent cableId={label} hasLimit={false} profileDetail={job} />
      <Cards>
        {status && <VerdictCard status={status as Status} isJudged={false} />}
        <TabbedView tabs={[tab]} selected={tab.value} onSelect={() => {}}>
          <EndFaces inspection={inspection} />
        </TabbedView>
      </Cards>
    </>
  )
}

/** One saved result; of the current job unless told. */
export default function TestResultShowScreen() {
  const navigation = useNavigation()
  // The route may be opened without parameters. That shows the record in the store as a result of
  // the current job.
  const { params = {} } = useRoute<'TestResultShow'>()
  const { testResultFileName = '', inspectionLabel = '', inspectionStatus } = params
  const current = useCurrent(() => CurrentProfile)
  // The job that was passed wins, so the screen keeps to its result when another job becomes
  // current.
  const job = params.job ?? current
  useEffect(() => {
    const { localization } = store.getState().settingInfo
    logInfo(`in localization change in Test Result ${localization}`)
  }, [])
  return (
    <CustomScreen isSafe>
      {params.inspectionOnly === true ? (
        <SavedInspection label={inspectionLabel} status={inspectionStatus} job={job} />
      ) : (
        <SavedResult name={testResultFileName} job={job} />
      )}
      <BackBottomComponent
        onclickBack={() => {
          logInfo('Moved from Test Result Show screen to Test Result screen')
          navigation.goBack()
        }}
        onclickHome={() => {
          logInfo('Moved from Test Result Show screen to home screen')
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}
