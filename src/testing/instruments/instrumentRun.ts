import { FlowRunner, type Task } from '../../core/flow'
import { LiveValue } from '../../core/liveValue'
import { store } from '../../core/store'
import { Auto } from '../../drivers/wavelengths'
import {
  type InstrumentEvent,
  type InstrumentState,
  instrumentFlow,
  isStarting,
  isUnderWay,
} from './instrumentFlow'

/** Between the end of one mode and the start of the other. */
const SWITCH_MS = 300
const REST_MS = 500
const RETRY_MS = 3000

/** Waits for an answer of the tester; for ever, once nobody wants it any more. */
export type Step = <T>(answer: Promise<T>) => Promise<T>

/** What a tester says of its automatic mode, which not every one has. A busy link gets a second try. */
export const readAutoMode = <T>(read: () => Promise<T>): Promise<T | undefined> =>
  read()
    .catch(read)
    .catch(() => undefined)

/** What an instrument sends. In most cases a choice is a wavelength or "Auto". */
export interface Instrument<Choice = string> {
  /** What runs on the tester, if anything does; `choice` is what the user sees as chosen. */
  ask(choice: Choice, step: Step): Promise<Choice | null>
  start(choice: Choice, step: Step): Promise<unknown>
  stop(running: Choice): Promise<unknown>
  /** It is shown as chosen from now on. */
  onChoice?(choice: Choice): void
  /** The tester has said so. */
  onRunning?(running: Choice | null): void
  /** The user has to read something before it starts. */
  hasWarning?: boolean
  /** The tester takes another choice only after a stop. */
  stopsToChange?: boolean
  /** Its light may be looked into: where the tester does not say that it is off, it can be stopped. */
  isLaser?: boolean
  /** Tells the tester's other instrument that this one is starting. */
  lock?: 'SET_IS_LS_STARTING' | 'SET_IS_PM_STARTING'
}

export type Question<Choice = string> = { kind: 'start' } | { kind: 'switch'; choice: Choice }

interface State<Choice> {
  run: InstrumentState
  choice: Choice
  /** What the tester runs, as it has confirmed itself; null while it is off. */
  running: Choice | null
  question: Question<Choice> | null
}

const isSameMode = (one: unknown, other: unknown): boolean => (one === Auto) === (other === Auto)

/** One instrument of the connected tester, as a screen shows and switches it. */
export class InstrumentRun<Choice = string> {
  readonly state: LiveValue<State<Choice>>
  private readonly flow
  /** What the tester says to an older one is out of date. */
  private latest: Task<InstrumentEvent | 'failure'> | undefined

  constructor(
    readonly instrument: Instrument<Choice>,
    choice: Choice,
  ) {
    this.state = new LiveValue<State<Choice>>({
      run: 'away',
      choice,
      running: null,
      question: null,
    })
    const perform =
      (work: (step: Step) => Promise<void>) => async (task: Task<InstrumentEvent | 'failure'>) => {
        this.latest?.end()
        this.latest = task
        await work(answer => task.answer(answer))
        task.send('answer')
      }
    let wasStarting = false
    this.state.subscribe(() => {
      const payload = isStarting(this.state.read().run)
      if (payload === wasStarting) return
      wasStarting = payload
      if (instrument.lock) store.dispatch({ type: instrument.lock, payload })
    })
    this.flow = new FlowRunner(instrumentFlow, {
      state: this.state,
      isBusy: run => run !== 'away',
      effects: {
        ask: perform(step => this.ask(step)),
        askLater: task => {
          // A command that is carried out before then tells as much.
          this.latest = task
          task.after(RETRY_MS, 'enter')
        },
        start: perform(step => this.start(step)),
        stop: perform(step => this.stop(step)),
        switch: perform(step => this.switch(step)),
        tune: perform(step => this.start(step)),
        // An instrument without a lock need not let another one begin.
        rest: task => (instrument.lock ? task.after(REST_MS, 'rested') : task.send('rested')),
      },
    })
  }

  /** Asks the tester what runs: it may have changed while another screen was in use. */
  enter(): void {
    this.flow.send('enter')
  }

  /** The tester has just been asked: it runs this, or nothing. */
  begin(running: Choice | null): void {
    if (running !== null) this.take(running)
    this.confirm(running)
    this.flow.send('told')
  }

  /** The screen has closed or the tester has gone: the app no longer knows of anything that is on. */
  leave(): void {
    this.flow.send('leave')
    this.state.change({ running: null, question: null })
  }

  press(): void {
    if (this.state.read().running !== null) this.flow.send('stop')
    else if (this.instrument.hasWarning) this.state.change({ question: { kind: 'start' } })
    else this.flow.send('start')
  }

  choose(choice: Choice): void {
    const { run, running } = this.state.read()
    if (isUnderWay(run)) return
    if (running === null) this.take(choice)
    else if (this.instrument.stopsToChange) {
      this.take(choice)
      this.flow.send('switch')
    } else if (isSameMode(running, choice)) {
      this.take(choice)
      if (choice !== Auto) this.flow.send('tune')
    } else this.state.change({ question: { kind: 'switch', choice } })
  }

  /** The user has read what the question says. */
  accept(): void {
    const { question } = this.state.read()
    this.state.change({ question: null })
    if (question?.kind === 'start') this.flow.send('start')
    if (question?.kind !== 'switch') return
    this.take(question.choice)
    // It may have ended meanwhile.
    if (this.state.read().running !== null) this.flow.send('switch')
  }

  private take(choice: Choice): void {
    this.state.change({ choice })
    this.instrument.onChoice?.(choice)
  }

  private confirm(running: Choice | null): void {
    this.state.change({ running })
    this.instrument.onRunning?.(running)
  }

  private async ask(step: Step): Promise<void> {
    const { choice, running: before } = this.state.read()
    try {
      const running = await this.instrument.ask(choice, step)
      if (running !== null) this.take(running)
      this.confirm(running)
    } catch (error) {
      if (this.instrument.isLaser) this.state.change({ running: before ?? choice })
      throw error
    }
  }

  private async switch(step: Step): Promise<void> {
    const { running: before } = this.state.read()
    try {
      await this.stop(step)
      await step(new Promise(done => setTimeout(done, SWITCH_MS)))
      await this.start(step)
    } catch (error) {
      if (this.instrument.stopsToChange && before !== null) this.take(before)
      throw error
    }
  }

  private async start(step: Step): Promise<void> {
    const { choice } = this.state.read()
    await step(this.instrument.start(choice, step))
    this.confirm(choice)
  }

  private async stop(step: Step): Promise<void> {
    const { running } = this.state.read()
    if (running !== null) await step(this.instrument.stop(running))
    this.confirm(null)
  }
}
