import { CurrentDeviceInfo } from '../../../core/current'
import { Task } from '../../../core/flow'
import { followRecords } from '../../../core/readers'

/** The tester that was connected when its calibration was opened. Once lost, it stays lost. */
export class BenchLink {
  private task = new Task<never>(() => {})

  get isLost(): boolean {
    return this.task.isOver || !CurrentDeviceInfo.IsConnected
  }

  /** Answers with the end of it, of which `onLost` is not told. */
  open(onLost: () => void): () => void {
    const task = new Task<never>(() => {})
    this.task = task
    const { MacAddress } = CurrentDeviceInfo
    const check = () => {
      if (CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MacAddress === MacAddress) return
      task.end()
      onLost()
    }
    task.onEnd(followRecords(check))
    return () => task.end()
  }

  /** Never settles once the tester has gone. */
  runGuarded<T>(work: Promise<T>): Promise<T> {
    return this.task.answer(work)
  }

  /** When the tester has gone, and when its calibration is left. */
  onEnd(end: () => void): void {
    this.task.onEnd(end)
  }
}
