// From the options of a report to the file in the user's hands, without a screen.
import { LogCategory } from '../../core/constants'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo, logWarning } from '../../core/log'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { oneAtATime } from '../../platform/oneAtATime'
import { platform } from '../../platform/platform'
import type { ReportOutcome } from '../jobsReport'
import { type ColumnKey, columnsOf, toFlags } from './csvColumns'
import { choices, type ReportFormat } from './reportChoices'
import type { ReportSource, SubjectJobs } from './reportSource'

interface FinishedReport {
  path: string
  format: ReportFormat
  /** What is missing in it. */
  warning?: string
}

interface ReportState {
  /** The options are being carried out. */
  isBusy: boolean
  /** How much of the report is written, from 0 to 1. */
  progress?: number
  /** What a CSV report can say is asked after the other options. */
  columns?: { all: readonly ColumnKey[]; ticked: readonly ColumnKey[] }
  finished?: FinishedReport
  /** `isLast` when nothing else can be tried. */
  problem?: { text: string; isLast?: boolean }
}

/** How a finished report is handed over, and what the log says of it. */
const formats = {
  pdf: { way: 'openFile', log: logInfo, made: 'File viewer.', failed: 'Error in pdf creation' },
  csv: {
    way: 'shareFile',
    log: logWarning,
    made: 'Csv file generated.',
    failed: 'Csv file not generated.',
  },
} as const satisfies Record<ReportFormat, object>

/** A report that is cancelled takes a moment to end. */
const writeInTurn = oneAtATime()

function noteUnreadable(labels: readonly string[]): string {
  const { CORRUPTEDFILES, SOMETHINGWENTWRONGTESTRESULTFILEISCORRUPTED: text } = strings.Alert
  return [`${text} ${formatString(CORRUPTEDFILES, labels.length)}`, ...labels].join('\n')
}

/** Where the dialog is drawn. */
interface DialogScreen {
  /** Not while another screen lies over it. */
  isFocused: () => boolean
  close: () => void
}

export class ReportDialog {
  readonly state = new LiveValue<ReportState>({ isBusy: false })
  private found: SubjectJobs = { jobs: [], lost: [] }
  private running: AbortController | undefined
  private hasEnded = false

  constructor(
    readonly source: ReportSource,
    private readonly screen: DialogScreen,
  ) {}

  private end(): void {
    if (!this.hasEnded) this.screen.close()
    this.hasEnded = true
  }

  /** The options are chosen. */
  confirm(): Promise<void> {
    return this.work(async signal => {
      const { format } = choices.read()
      this.found = await this.source.readJobs()
      signal.throwIfAborted()
      const { jobs } = this.found
      if (format === 'csv' && jobs.length > 0) {
        const all = columnsOf(jobs)
        const ticked = this.source.startColumns(all, choices.read().columns)
        this.state.change({ columns: { all, ticked } })
        return undefined
      }
      return this.write(format, signal)
    })
  }

  toggle(key: ColumnKey): void {
    logInfo(this.source.log.column, LogCategory.ACTION, key)
    const { ticked } = this.state.read().columns!
    this.tick(ticked.includes(key) ? ticked.filter(other => other !== key) : [...ticked, key])
  }

  toggleAll(): void {
    logInfo(this.source.log.allColumns)
    const { all, ticked } = this.state.read().columns!
    this.tick(ticked.length < all.length ? all : [])
  }

  private tick(ticked: readonly ColumnKey[]): void {
    const { all } = this.state.read().columns!
    this.state.change({ columns: { all, ticked } })
  }

  /** The columns are chosen. */
  exportCsv(): Promise<void> {
    return this.work(signal => this.write('csv', signal))
  }

  /** A report under way is given up, and its options are there again; without one the dialog is. */
  cancel(): void {
    if (this.running) this.running.abort()
    else {
      if (!this.state.read().finished) choices.change({ columns: [] })
      this.end()
    }
  }

  /** The screen is gone. */
  readonly leave = (): void => {
    this.hasEnded = true
    this.running?.abort()
  }

  /** The problem was read. */
  goOn(): void {
    const { problem } = this.state.read()
    this.state.change({ problem: undefined })
    if (problem?.isLast) this.end()
  }

  /** Shows the finished report, or gives it to another app. Answers whether that has it. */
  async handOver(way: 'openFile' | 'shareFile', { path } = this.state.read().finished!) {
    const outcome = await platform.share[way](path)
    if (outcome === 'failed') {
      this.state.change({ problem: { text: strings.Toast.FILESHAREERROR } })
    }
    return outcome === 'shared' || outcome === 'closed'
  }

  /** A second press starts nothing. */
  private async work(
    task: (signal: AbortSignal) => Promise<FinishedReport | undefined>,
  ): Promise<void> {
    if (this.state.read().isBusy) return
    this.running = new AbortController()
    const { signal } = this.running
    const { format } = choices.read()
    this.state.change({ isBusy: true })
    try {
      const finished = await writeInTurn(() => task(signal))
      signal.throwIfAborted()
      // Some phones never tell what became of a file that was handed over: Cancel closes the dialog then.
      this.running = undefined
      if (finished) await this.finish(finished)
    } catch (error) {
      if (!signal.aborted) {
        logError(formats[format].failed, LogCategory.ACTION, error)
        this.state.change({ problem: { text: strings.Alert.FAILEDTOEXPORT } })
      }
    } finally {
      this.running = undefined
      this.state.change({ isBusy: false, progress: undefined })
    }
  }

  private async write(
    format: ReportFormat,
    signal: AbortSignal,
  ): Promise<FinishedReport | undefined> {
    const { jobs, lost } = this.found
    this.state.change({ progress: 0 })
    const { path, unreadable } = await this.writeFile(format, jobs, signal)
    const missing = [...lost, ...unreadable]
    const warning = missing.length > 0 ? noteUnreadable(missing) : undefined
    if (path) return { path, format, warning }
    const text = warning ?? strings.Alert.NOTESTRESULTSTOCREATEREPORT
    this.state.change({ problem: { text, isLast: true } })
    return undefined
  }

  private async writeFile(
    format: ReportFormat,
    jobs: SubjectJobs['jobs'],
    signal: AbortSignal,
  ): Promise<ReportOutcome> {
    if (jobs.length === 0) return { unreadable: [] }
    const onProgress = (progress: number) => this.state.change({ progress })
    const ticked = this.state.read().columns?.ticked ?? []
    if (format === 'csv') choices.change({ columns: ticked })
    const options = { ...choices.read(), flags: toFlags(ticked), onProgress, signal }
    return this.source.write(format, jobs, options)
  }

  /**
   * Without another tap where the phone allows it and there is nothing to say. A user who closes the
   * phone's sheet by mistake need not have the report made again.
   */
  private async finish(finished: FinishedReport): Promise<void> {
    const { way, log, made } = formats[finished.format]
    log(made, LogCategory.ACTION, finished.path)
    // A test that was started at the tester is not disturbed.
    const isCovered = !this.screen.isFocused()
    const isWaiting = finished.warning || isCovered || platform.share.needsTap()
    if (!isWaiting && (await this.handOver(way, finished))) this.end()
    else this.state.change({ finished })
  }
}
