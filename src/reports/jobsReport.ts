// What reports of every format have in common: they go through jobs, tell how far they are, and go on
// past what cannot be read.
import type { ProjectReportProfile } from './report'

export interface ReportOptions {
  /** With what was found on end faces, also of labels that were not tested; yes unless told. */
  includeInspections?: boolean
  /** Called with the share that is done, from 0 to 1. */
  onProgress?: (share: number) => void
  signal?: AbortSignal
}

export interface ReportOutcome {
  /** Missing when there was nothing to write. */
  path?: string
  /** Labels of the results that cannot be read. */
  unreadable: string[]
}

/** What the part of a report that is about one job is told, and tells. */
export interface JobWatch {
  includeInspections: boolean
  signal?: AbortSignal
  /** Called when some more results are written; with a part of their count when they are only read. */
  onDone: (count: number) => void
  onUnreadable: (label: string) => void
}

/** When all results are written, the file is still to be finished. */
const ALL_BUT_ITS_END = 0.98

/** `make` writes one job, and `write` puts all of them into a file. */
export async function reportJobs<Part>(
  jobs: readonly ProjectReportProfile[],
  { includeInspections = true, onProgress, signal }: ReportOptions,
  make: (job: ProjectReportProfile, watch: JobWatch) => AsyncIterable<Part>,
  write: (parts: AsyncIterable<Part>) => Promise<string | undefined>,
  /** What `make` tells `onDone` of each result, all in all. */
  effort = 1,
): Promise<ReportOutcome> {
  const unreadable: string[] = []
  const total = effort * jobs.reduce((count, { fileList }) => count + fileList.length, 0)
  let done = 0
  const onDone = (count: number) => {
    done += count
    onProgress?.(Math.min(ALL_BUT_ITS_END, done / total))
  }
  async function* toParts() {
    for (const job of jobs) {
      const onUnreadable = (label: string) =>
        unreadable.push(jobs.length > 1 ? `${job.profileName} / ${label}` : label)
      yield* make(job, { includeInspections, signal, onDone, onUnreadable })
    }
  }
  const path = await write(toParts())
  onProgress?.(1)
  return { path, unreadable }
}
