// A long interaction as a table, and the one runner of all such tables.

import type { LiveValue } from './liveValue'
import { logError, toJson } from './log'

export interface Step<State extends string, Effect extends string> {
  to: State
  effects?: readonly Effect[]
}

/**
 * Where each event leads, and what must be done on the way. An event that a state does not list
 * changes nothing there. `failure` also comes when an effect throws.
 */
export type Flow<State extends string, Event extends string, Effect extends string> = Readonly<
  Record<State, Readonly<Partial<Record<Event | 'failure', Step<State, Effect>>>>>
>

/** One doing of an effect. It is over when its run ends, or when the effect is done again. */
export class Task<Event extends string> {
  private ends: (() => void)[] | null = []

  /** `tell` hears what a task sends before it is over. */
  constructor(private readonly tell: (event: Event) => void) {}

  get isOver(): boolean {
    return this.ends === null
  }

  send(event: Event): void {
    if (!this.isOver) this.tell(event)
  }

  /** Sends the event when the time is over. */
  after(milliseconds: number, event: Event): void {
    const timer = setTimeout(() => this.send(event), milliseconds)
    this.onEnd(() => clearTimeout(timer))
  }

  /** Never settles once the task is over. */
  answer<T>(promise: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      promise.then(
        value => this.isOver || resolve(value),
        error => this.isOver || reject(error),
      )
    })
  }

  /** For a subscription and the like. */
  onEnd(end: () => void): void {
    if (this.ends) this.ends.push(end)
    else end()
  }

  end(): void {
    const ends = this.ends ?? []
    this.ends = null
    for (const end of ends) {
      try {
        end()
      } catch (error) {
        logError(`What a task had started does not end | ${toJson(error)}`)
      }
    }
  }
}

interface Options<State extends string, Event extends string, Effect extends string> {
  /** Screens follow it. What else they want to know has its place beside `run`. */
  state: Pick<LiveValue<{ run: State }>, 'read' | 'change'>
  /** A run lasts while this holds, and what its effects have started ends with it. */
  isBusy: (state: State) => boolean
  effects: Readonly<Record<Effect, (task: Task<Event | 'failure'>) => void | Promise<void>>>
}

export class FlowRunner<State extends string, Event extends string, Effect extends string> {
  private readonly tasks = new Map<Effect, Task<Event | 'failure'>>()
  private readonly events: (() => void)[] = []
  private isMoving = false

  constructor(
    private readonly flow: Flow<State, Event, Effect>,
    private readonly options: Options<State, Event, Effect>,
  ) {}

  /**
   * Tells the state of the moment what has happened. While a step is being made, an event waits
   * until all effects of the step are done.
   */
  send(event: Event | 'failure'): void {
    this.take(() => this.move(event))
  }

  private take(event: () => void): void {
    this.events.push(event)
    if (this.isMoving) return
    this.isMoving = true
    try {
      for (let next = this.events.shift(); next; next = this.events.shift()) next()
    } finally {
      this.isMoving = false
    }
  }

  private move(event: Event | 'failure'): void {
    const { state, isBusy } = this.options
    const from = state.read().run
    const step = this.flow[from][event]
    if (!step) return
    if (isBusy(from) !== isBusy(step.to)) {
      for (const task of this.tasks.values()) task.end()
    }
    state.change({ run: step.to })
    for (const effect of step.effects ?? []) void this.perform(effect)
  }

  private async perform(effect: Effect): Promise<void> {
    this.tasks.get(effect)?.end()
    const task = new Task<Event | 'failure'>(event =>
      this.take(() => {
        // The events before it may have ended the run.
        if (!task.isOver) this.move(event)
      }),
    )
    this.tasks.set(effect, task)
    try {
      await this.options.effects[effect](task)
    } catch (error) {
      logError(`The effect "${effect}" failed | ${toJson(error)}`)
      task.send('failure')
    }
  }
}
