import type { JobPath } from '../../repositories/jobFiles'
import type { TestResultFileFormat } from '../../repositories/resultNames'

/** What is asked before results are changed. */
export interface ResultQuestion {
  action: 'rename' | 'changeOperator' | 'delete'
  /** Those that were selected. */
  results: readonly TestResultFileFormat[]
}

/** What a dialog hears of its question, and what the list hears of the answer. */
export interface ResultDialogProps extends Pick<ResultQuestion, 'results'> {
  /** Of the results. */
  job: JobPath
  /** Done or given up: nothing is selected any more. The list is read again if something changed. */
  onClose: (hasChanged: boolean) => void
  /** Taken back: the user goes on selecting. */
  onResume: () => void
}
