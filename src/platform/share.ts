export type ShareOutcome = 'shared' | 'closed' | 'cancelled' | 'failed'

export interface Share {
  /** Hands a file of the documents folder to another app. */
  shareFile(path: string, title?: string): Promise<ShareOutcome>
  /** Shows a file of the documents folder in a viewer. */
  openFile(path: string): Promise<ShareOutcome>
}
