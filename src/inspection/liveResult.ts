import { type Flow, FlowRunner, type Task } from '../core/flow'
import { LiveValue } from '../core/liveValue'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { FiberInspectionRecords } from '../repositories/inspectionRecords'
import type { End, InspectionRecord } from '../storage/inspectionSets'
import { analyzeFrame } from './analysis/analyzeFrame'
import { carriedOverLimit, noteInspected, rememberLimit, resolveInitialLimit } from './carriedLimit'
import { type Profile, profileFromTable } from './limitChoices'
import type { LiveResultProps } from './session'

type ResultState = 'open' | 'judging' | 'saving' | 'saved'
type ResultEvent = 'judge' | 'judged' | 'save' | 'saved'

/** A record is saved once, under the limit that is on show; one that cannot be saved stays. */
export const liveResultFlow: Flow<ResultState, ResultEvent, 'judge' | 'save'> = {
  open: {
    judge: { to: 'judging', effects: ['judge'] },
    save: { to: 'saving', effects: ['save'] },
  },
  judging: { judged: { to: 'open' }, failure: { to: 'open' } },
  saving: { saved: { to: 'saved' }, failure: { to: 'open' } },
  saved: {},
}

interface ShownResult {
  run: ResultState
  record: InspectionRecord
  advisory?: string
  /** While the user is asked where the record belongs: the ends that have one already. */
  occupied?: readonly End[]
}

export const limitOf = ({ standard }: InspectionRecord): Profile | null =>
  profileFromTable(standard?.table)

const isJudged = ({ verdict }: InspectionRecord): boolean => (verdict?.overall ?? 'INFO') !== 'INFO'

/** An end face that was looked at, until it is saved or the user goes back to the live picture. */
export class LiveResult {
  readonly state = new LiveValue<ShownResult>({
    run: 'open',
    record: this.inspected.record,
    advisory: this.inspected.advisory,
  })
  private wanted: Profile | undefined
  private end: End = [1, 1]
  private isAsking = false

  constructor(private readonly inspected: LiveResultProps) {}

  private readonly flow = new FlowRunner(liveResultFlow, {
    state: this.state,
    isBusy: run => run === 'judging' || run === 'saving',
    effects: {
      judge: task => this.analyse(task),
      save: task => this.store(task),
    },
  })

  /** Judges it by the limit that the user has chosen today, if that fits the job. */
  async carryOverLimit(): Promise<void> {
    const { record, jobType } = this.inspected
    if (!isJudged(record)) return
    noteInspected()
    const analysed = limitOf(record)
    if (analysed === null) return
    const limit = resolveInitialLimit(analysed, await carriedOverLimit(), jobType)
    if (limit !== analysed) this.judgeBy(limit)
  }

  chooseLimit(limit: Profile): void {
    const { run, record } = this.state.read()
    if (run !== 'open' || limit === limitOf(record)) return
    void rememberLimit(limit)
    this.judgeBy(limit)
  }

  /** Asks which end face it is. */
  async askForEnd(): Promise<void> {
    const { run, record } = this.state.read()
    if (run !== 'open' || this.isAsking) return
    if (!isJudged(record)) {
      ToastService.show(strings.Toast.FIBERINSPECTIONINFOSAVEERROR, 'error', ToastTime.LONG)
      return
    }
    const { project = '', job = '', label = '', testedJob } = this.inspected
    const { occupiedRecordSlots } = FiberInspectionRecords
    this.isAsking = true
    const occupied = await occupiedRecordSlots(project, job, label, { testedJob })
    this.isAsking = false
    // Another limit may have been chosen, or the record saved, while the phone looked.
    if (this.state.read().run === 'open') this.state.change({ occupied })
  }

  cancelSave(): void {
    this.state.change({ occupied: undefined })
  }

  save(end: End): void {
    this.cancelSave()
    this.end = end
    this.flow.send('save')
  }

  private judgeBy(limit: Profile): void {
    this.wanted = limit
    this.flow.send('judge')
  }

  private async analyse(task: Task<ResultEvent>): Promise<void> {
    const { frameBase64, smTable, fiberNo, fiberEnd, probeSsid, jobType } = this.inspected
    const { record, advisory } = await analyzeFrame(frameBase64, {
      forcedProfile: this.wanted,
      ...{ smTable, fiberNo, fiberEnd, probeSsid, jobType },
    })
    if (record) this.state.change({ record, advisory })
    task.send('judged')
  }

  private async store(task: Task<ResultEvent | 'failure'>): Promise<void> {
    const { project = '', job = '', label = '', testedJob, onSaveFailed } = this.inspected
    const [fiberNo, fiberEnd] = this.end
    const { record } = this.state.read()
    const options = { fiberNo, fiberEnd, testedJob }
    const { saveInspectionRecord } = FiberInspectionRecords
    const name = await saveInspectionRecord(project, job, label, record, options)
    task.send(name ? 'saved' : 'failure')
    if (!name) onSaveFailed()
  }
}
