/** The phone's own module for the end-face probe, as far as it keeps results. */
export interface FiberInspection {
  /** The whole text of a stored fiber result with its inspection records. */
  readFiberResult(project: string, job: string, result: string): Promise<string | null>
  /** The inspection records of a stored result, as JSON text. */
  readInspectionSummary(project: string, job: string, result: string): Promise<string | null>
}
