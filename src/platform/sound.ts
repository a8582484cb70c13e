export interface Sound {
  /** Plays a shipped sound; resolves when it has ended or was stopped, rejects when it cannot play. */
  play(asset: string): Promise<void>
  stop(): void
}
