import { CurrentSettingsInfo } from '../core/current'

type Timer = ReturnType<typeof setTimeout>

/** Resolves after the time that a real tester would take. */
export const answerAfter = <T>(milliseconds: number, value: T): Promise<T> =>
  new Promise(resolve => setTimeout(() => resolve(value), milliseconds))

/** The repeating reports of one simulated tester, one timer a kind. They end with demo mode. */
export class DemoTimers<Kind extends string> {
  private readonly running = new Map<Kind, Timer>()

  isRunning(kind: Kind): boolean {
    return this.running.has(kind)
  }

  /** Replaces a timer of the same kind. */
  repeat(kind: Kind, everyMs: number, report: () => void): void {
    this.stop(kind)
    const timer = setInterval(() => {
      if (CurrentSettingsInfo.demoMode === true) report()
      else this.stopAll()
    }, everyMs)
    this.running.set(kind, timer)
  }

  /** Replaces a timer of the same kind. */
  once(kind: Kind, afterMs: number, report: () => void): void {
    this.stop(kind)
    const timer = setTimeout(() => {
      this.running.delete(kind)
      report()
    }, afterMs)
    this.running.set(kind, timer)
  }

  stop(kind: Kind): void {
    // One function ends both sorts of timers.
    clearTimeout(this.running.get(kind))
    this.running.delete(kind)
  }

  stopAll(): void {
    for (const kind of [...this.running.keys()]) this.stop(kind)
  }
}
