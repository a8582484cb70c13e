import { CurrentProfile } from '../../../core/currentProfile'
import { Task } from '../../../core/flow'
import { LiveValue } from '../../../core/liveValue'
import { getStreamLimit } from '../../../drivers/mpoStream'
import { takeMpoReference } from '../../setReference/setReferenceMpo'

interface State {
  run: 'idle' | 'taking' | 'missing'
  takenAt: Date | null
}

/** Makes what arrives now the tester's reference. */
export class FiberReference {
  readonly state = new LiveValue<State>({ run: 'idle', takenAt: null })
  /** From 0 to 1. */
  readonly progress = new LiveValue<number | undefined>(undefined)
  private task: Task<'stored' | 'missing'> | undefined

  press(): void {
    if (this.state.read().run === 'taking') return
    this.state.change({ run: 'taking' })
    this.progress.set(undefined)
    const task = new Task<'stored' | 'missing'>(event => {
      task.end()
      if (event === 'missing') return this.state.change({ run: 'missing' })
      this.state.set({ run: 'idle', takenAt: new Date() })
    })
    this.task = task
    task.onEnd(takeMpoReference(() => task.send('stored'), this.progress.set))
    task.after(getStreamLimit(CurrentProfile), 'missing')
  }

  /** The user has read that there is none. */
  dismiss(): void {
    this.state.change({ run: 'idle' })
  }

  /** The screen has closed, or the tester has gone, which keeps the reference that it had. */
  close(): void {
    this.task?.end()
    this.state.change({ run: 'idle' })
  }
}
