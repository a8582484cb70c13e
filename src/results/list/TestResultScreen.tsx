import { type ComponentType, useCallback, useState } from 'react'
import { ActionFileType, type TestResultState } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { isCurrentJob, pathOfJob } from '../../repositories/jobFiles'
import type { TestResultFileFormat } from '../../repositories/resultNames'
import { listedFiles } from '../../storage/filePlaces'
import { repeatOnChange } from '../../storage/repeatOnChange'
import { SelectionList } from '../../ui/frames/SelectionList'
import { HeaderComponentWithProjectAndProfile } from '../../ui/HeaderComponentWithProjectAndProfile'
import { useFocusEffect, useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { ResultLine } from '../ResultLine'
import { ChartModal } from '../statistics/ChartModal'
import { toChartInputs } from '../statistics/jobCounts'
import { ChangeOperatorDialog } from './ChangeOperatorDialog'
import { DeleteResultsDialog } from './DeleteResultsDialog'
import { takeUpResult } from './openResult'
import { RenameResultDialog } from './RenameResultDialog'
import { createResultList, titleOf } from './resultList'
import type { ResultDialogProps, ResultQuestion } from './resultQuestion'

declare module '../../ui/navigation' {
  interface Routes {
    /** Shows the results of one verdict first, or all of them. */
    TestResult: { TestResultStatus: TestResultState } | undefined
  }
}

const ids = {
  list: 'resultList',
  row: 'ResultRow',
  box: 'ResultBox',
  all: 'selectAllResults',
  button: 'resultListFab',
}

const dialogs: Record<ResultQuestion['action'], ComponentType<ResultDialogProps>> = {
  rename: RenameResultDialog,
  changeOperator: ChangeOperatorDialog,
  delete: DeleteResultsDialog,
}

const look = {
  text: (result: TestResultFileFormat) => <ResultLine result={result} title={titleOf(result)} />,
}

/** The results of the job that is the current one when the user comes here. */
export default function TestResultScreen() {
  const [opened, setOpened] = useState(() => CurrentProfile)
  useFocusEffect(useCallback(() => setOpened(CurrentProfile), []))
  // A colleague may rename it.
  const job = useCurrent(() => (isCurrentJob(pathOfJob(opened)) ? CurrentProfile : opened))
  return <ResultsOfJob key={JSON.stringify(pathOfJob(job))} job={job} />
}

/** A tester may bring another job meanwhile: these results are still looked for in their own. */
function ResultsOfJob({ job }: { job: ProjectProfileModel }) {
  const navigation = useNavigation()
  const { params } = useRoute<'TestResult'>()
  const [path] = useState(() => pathOfJob(job))
  const [question, ask] = useState<ResultQuestion>()
  const Dialog = question && dialogs[question.action]
  const [isCorrupt, setCorrupt] = useState(false)
  const [hasStatistics, setStatistics] = useState(false)
  const [list] = useState(() =>
    createResultList(
      path,
      {
        ask,
        report: results => {
          logInfo('press export button')
          const { ProjectName: projectName, ProfileName: profileName } = path
          navigation.navigate('ReportOptions', { results, projectName, profileName })
        },
        showStatistics: () => setStatistics(true),
      },
      params?.TestResultStatus,
    ),
  )
  // Otherwise the user opens what a colleague has deleted or relabelled, and is told that it is damaged.
  useFocusEffect(
    useCallback(() => {
      const folder = listedFiles[ActionFileType.TESTRESULT]!(path)
      return repeatOnChange(folder, Promise.resolve(), () => list.update())
    }, [list, path]),
  )

  const open = async (result: TestResultFileFormat) => {
    try {
      const opened = await takeUpResult(result, path)
      if (navigation.isFocused()) navigation.navigate('TestResultShow', { ...opened, job })
    } catch (error) {
      logError('error from reading one test result i', undefined, error)
      setCorrupt(true)
    }
  }
  return (
    <SelectionList
      list={list}
      header={end => (
        <HeaderComponentWithProjectAndProfile job={job}>{end}</HeaderComponentWithProjectAndProfile>
      )}
      look={look}
      ids={ids}
      onOpen={result => void open(result)}
      onBack={() => {
        logInfo('Moved from Test Result screen to profile details screen')
        navigation.goBack()
      }}
      onHome={() => {
        logInfo('Moved from Test Result screen to home screen')
        navigation.navigate('NewHomeScreen')
      }}
    >
      {Dialog && (
        <Dialog
          results={question.results}
          job={path}
          onClose={hasChanged => {
            ask(undefined)
            list.leave()
            if (!hasChanged) return
            // A user who has thrown away the failed ones sees what is left.
            if (question.action === 'delete') list.showAll()
            void list.load()
          }}
          onResume={() => {
            ask(undefined)
            list.resume()
          }}
        />
      )}
      {hasStatistics && (
        <ChartModal {...toChartInputs(list.shown())} job={job} ok={() => setStatistics(false)} />
      )}
      {isCorrupt && (
        <PopupModalComponent
          labelName={strings.Alert.SOMETHINGWENTWRONGTESTRESULTFILEISCORRUPTED}
          onpressOK={() => setCorrupt(false)}
        />
      )}
    </SelectionList>
  )
}
