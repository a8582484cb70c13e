export interface Coordinates {
  latitude: number
  longitude: number
}

export interface Position {
  /** Rejects when no position can be had within the time. */
  current(options: { timeoutMs: number; maximumAgeMs: number }): Promise<Coordinates>
}
