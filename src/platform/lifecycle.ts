export interface Lifecycle {
  /** Each subscription answers with the function that removes it. */
  onForeground(listener: () => void): () => void
  onBackground(listener: () => void): () => void
  /** The phone's back button. The newest listener is asked first; true means that it was handled. */
  onBack(listener: () => boolean): () => void
  exitApp(): Promise<void>
  restartApp(): Promise<void>
}
