import { LogCategory, type WiremapMode } from '../../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import { FlowRunner, type Task } from '../../../core/flow'
import { LiveValue } from '../../../core/liveValue'
import { logError, logInfo, toJson } from '../../../core/log'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import type { ToneGeneratorState } from '../../../packets/instruments'
import { getTesterContext } from '../../../tester/testerContext'
import { FIRST_TONE, FIRST_WIRE, isTone } from './toneChoices'
import { type ToneEvent, toneFlow } from './toneFlow'

interface Tone {
  run: keyof typeof toneFlow
  /** Codes of the tester. */
  frequency: number
  wireOn: number
}

const log = (text: string, ...more: unknown[]): void =>
  logInfo(text, LogCategory.BLECOMMUNICATION, ...more)

export const isLoopTestRunning = (): boolean => store.getState().toneGenerator.loopTestRunning

/** What the tester did last, as far as the app knows. */
const knownTone = (): Partial<ToneGeneratorState> => store.getState().toneGenerator.toneGenerator

/** What every screen shows: the tester has said so last. */
export const isTonePlaying = ({ toneGenerator } = store.getState()): boolean =>
  toneGenerator.toneGenerator.status === 1

/** What a tester that has gone meanwhile answers late says nothing of the one that is there now. */
async function fromOneTester<T>(answer: Promise<T>): Promise<T> {
  const { MacAddress } = CurrentDeviceInfo
  const value = await answer
  if (!CurrentDeviceInfo.IsConnected || CurrentDeviceInfo.MacAddress !== MacAddress) {
    throw new Error('The tester has gone')
  }
  return value
}

const keep = (payload: Partial<ToneGeneratorState>) =>
  store.dispatch({ type: 'UPDATE_TONE_GENERATOR', payload })

async function readTone(): Promise<Partial<ToneGeneratorState>> {
  const answer = await fromOneTester(
    Promise.resolve(DeviceManagerProxy().getToneGeneratorStatus?.()),
  )
  if (!answer) throw new Error('The tester has no tone')
  // A simulated one remembers nothing.
  if (CurrentSettingsInfo.demoMode) return knownTone()
  const { status = 0, frequency = 0, wireOn } = answer
  keep({ status, frequency, wireOn })
  return answer
}

/** A tone outlives the link and the app: what the tester says of it holds on every screen. */
export const learnTone = (): Promise<unknown> =>
  readTone().catch(error => log('The tester does not say whether it plays', error))

async function writeTone(tone: ToneGeneratorState): Promise<void> {
  const tester = DeviceManagerProxy()
  if (!tester.startOrStopToneGenerator) throw new Error('The tester has no tone')
  await fromOneTester(tester.startOrStopToneGenerator(tone))
  keep(tone)
}

/**
 * Plays a tone on wires of a cable, so that it can be found at its other end. It goes on while the user
 * does other things.
 */
export class ToneGenerator {
  readonly state = new LiveValue<Tone>({
    run: 'unasked',
    frequency: FIRST_TONE,
    wireOn: FIRST_WIRE,
  })
  private isOpen = false
  /** What the user has chosen since the screen was opened stays when the tester is asked again. */
  private isChosen = false
  private wiremapMode: WiremapMode | undefined

  private readonly flow = new FlowRunner(toneFlow, {
    state: this.state,
    isBusy: run => run !== 'unasked',
    effects: {
      recall: () => {
        this.isChosen = false
        this.show(knownTone())
      },
      pauseLoopTest: () => {
        const { checkWiremapNotificationStatus, stopNotificationWireMapStatus } = getTesterContext()
        if (!isLoopTestRunning() || !checkWiremapNotificationStatus) return
        // The tone comes all the same.
        stopNotificationWireMapStatus().catch(error => log('The loop test goes on', error))
      },
      ask: task => this.ask(task),
      command: async task => {
        const { run, frequency, wireOn } = this.state.read()
        const isWanted = run !== 'stopping'
        // A tone that the app does not know goes on as it is until the user has chosen another one.
        if (!isWanted || isTone(frequency)) {
          await task.answer(writeTone({ status: Number(isWanted), frequency, wireOn }))
        }
        task.send(isWanted ? 'plays' : 'silent')
      },
      resumeLoopTest: () => {
        if (this.isOpen || !isLoopTestRunning() || !CurrentDeviceInfo.IsConnected) return
        const { startWiremapcommand, startNotificationWireMapStatus } = getTesterContext()
        if (this.wiremapMode !== undefined) startWiremapcommand(this.wiremapMode)
        startNotificationWireMapStatus()
      },
    },
  })

  private async ask(task: Task<ToneEvent | 'failure'>): Promise<void> {
    const before = this.state.read()
    try {
      const tone = await task.answer(readTone())
      log('Read tone generator status.')
      const isSameChoice = this.state.read() === before
      if (isSameChoice && (tone.status || !this.isChosen)) this.show(tone)
      task.send(tone.status ? 'plays' : 'silent')
    } catch (error) {
      logError(`Error in tone generator status. | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
      task.send(isTonePlaying() ? 'seemsToPlay' : 'seemsSilent')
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
    this.isOpen = true
    this.flow.send('enter')
    return () => {
      this.isOpen = false
      this.flow.send(CurrentDeviceInfo.IsConnected ? 'leave' : 'lost')
    }
  }

  press(): void {
    if (!isTonePlaying() && !isTone(this.state.read().frequency)) return
    this.isChosen = true
    this.flow.send('press')
  }

  choose(choice: Partial<Pick<Tone, 'frequency' | 'wireOn'>>): void {
    this.isChosen = true
    this.state.change(choice)
    this.flow.send('choose')
  }
}

/** There is one tester, whose tone outlives the screen. */
export const toneGenerator = new ToneGenerator()
