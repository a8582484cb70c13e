export interface Network {
  isOnline(): Promise<boolean>
  /** Calls back on each change; the answer removes the subscription. */
  onChange(listener: (isOnline: boolean) => void): () => void
}
