export interface KeepAwake {
  /** Keeps the screen on until `release`. */
  hold(): Promise<void>
  release(): Promise<void>
}
