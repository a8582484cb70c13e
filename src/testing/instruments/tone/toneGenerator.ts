import { LogCategory, type WiremapMode } from '../../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import { FlowRunner, type Task } from '../../../core/flow'
import { LiveValue } from '../../../core/liveValue'
import { logError, logInfo, toJson } from '../../../core/log'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import type { ToneGeneratorState } from '../../../packets/instruments'
import { getTesterContext } from '../../../tester/testerContext'
import { FIRST_TONE, FIRST_WIRE } from './toneChoices'
import { type ToneEvent, type ToneState, toneFlow } from './toneFlow'

interface Tone {
  run: ToneState
  /** Codes of the tester. */
  frequency: number
  wireOn: number
}

const log = (text: string, ...more: unknown[]): void =>
  logInfo(text, LogCategory.BLECOMMUNICATION, ...more)

export const isLoopTestRunning = (): boolean => store.getState().toneGenerator.loopTestRunning

/** What the tester did last, as far as the app knows. */
const knownTone = (): Partial<ToneGeneratorState> => store.getState().toneGenerator.toneGenerator

async function readTone(): Promise<Partial<ToneGeneratorState>> {
  const answer = await DeviceManagerProxy().getToneGeneratorStatus?.()
  if (!answer) throw new Error('The tester has no tone')
  // A simulated one remembers nothing.
  return CurrentSettingsInfo.demoMode ? knownTone() : answer
}

/** Plays a tone on wires of a cable, so that it can be found at its other end. */
export class ToneGenerator {
  readonly state = new LiveValue<Tone>({ run: 'away', frequency: FIRST_TONE, wireOn: FIRST_WIRE })
  /** What the user has chosen since the screen was opened stays when the tester is asked again. */
  private isChosen = false
  private wiremapMode: WiremapMode | undefined

  private readonly flow = new FlowRunner(toneFlow, {
    state: this.state,
    isBusy: run => run !== 'away',
    effects: {
      pauseLoopTest: () => {
        if (!isLoopTestRunning()) return
        getTesterContext()
          .stopNotificationWireMapStatus()
          // The tone comes all the same.
          .catch(error => log('The loop test goes on', error))
      },
      ask: task => this.ask(task),
      command: async task => {
        const { run, frequency, wireOn } = this.state.read()
        const isWanted = run === 'starting' || run === 'changing'
        const command = { status: Number(isWanted), frequency, wireOn }
        await task.answer(this.write(command))
        store.dispatch({ type: 'UPDATE_TONE_GENERATOR', payload: command })
        task.send(isWanted ? 'plays' : 'silent')
      },
      resumeLoopTest: () => {
        if (!isLoopTestRunning()) return
        const { startWiremapcommand, startNotificationWireMapStatus } = getTesterContext()
        if (this.wiremapMode !== undefined) startWiremapcommand(this.wiremapMode)
        startNotificationWireMapStatus()
      },
    },
  })

  private async write(command: ToneGeneratorState): Promise<void> {
    const tester = DeviceManagerProxy()
    if (!tester.startOrStopToneGenerator) throw new Error('The tester has no tone')
    await tester.startOrStopToneGenerator(command)
  }

  private async ask(task: Task<ToneEvent | 'failure'>): Promise<void> {
    const before = this.state.read()
    try {
      const tone = await task.answer(readTone())
      log('Read tone generator status.')
      const { status = 0, frequency = 0, wireOn } = tone
      store.dispatch({ type: 'UPDATE_TONE_GENERATOR', payload: { status, frequency, wireOn } })
      const isSameChoice = this.state.read() === before
      if (isSameChoice && (status !== 0 || !this.isChosen)) this.show(tone)
      task.send(status === 0 ? 'silent' : 'plays')
    } catch (error) {
      logError(`Error in tone generator status. | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
      task.send('unknown')
    }
  }

  /** Without wires, a tone says nothing of what the user wants. */
  private show({ frequency = 0, wireOn = 0 }: Partial<ToneGeneratorState>): void {
    this.state.change(
      wireOn ? { frequency, wireOn } : { frequency: FIRST_TONE, wireOn: FIRST_WIRE },
    )
  }

  /** The screen is looked at, and a tester is there; answers with the end of it. */
  enter(wiremapMode?: WiremapMode): () => void {
    this.wiremapMode = wiremapMode
    this.isChosen = false
    this.show(knownTone())
    this.flow.send('enter')
    return () => this.flow.send(CurrentDeviceInfo.IsConnected ? 'leave' : 'lost')
  }

  press(): void {
    this.isChosen = true
    this.flow.send('press')
  }

  choose(choice: Partial<Pick<Tone, 'frequency' | 'wireOn'>>): void {
    this.isChosen = true
    this.state.change(choice)
    this.flow.send('choose')
  }
}

/** There is one tester, and what was begun on a screen ends when the next one is open already. */
export const toneGenerator = new ToneGenerator()
