import { CurrentDeviceInfo } from '../../core/current'
import { Task } from '../../core/flow'
import { LiveValue } from '../../core/liveValue'
import { followRecords } from '../../core/readers'
import { ToastService, ToastTime } from '../../core/toastService'
import { followProgress, followRounds, type MpoRound } from '../../drivers/mpoStream'
import { strings } from '../../i18n/strings'
import { detectCablePolarity } from '../../mpo/cablePolarity'
import { readAdapter } from '../../tester/mpoStream'
import { type AdapterSetUp, takeOver } from './adapterSetUp'

/** Milliseconds after which no tester will tell any more. */
const LIMIT = 120_000

const complain = (text: string) => ToastService.show(text, 'error', ToastTime.LONG)

const isDeviceConnected = (): boolean =>
  CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MPOTesterON === true

/** Finds out how the cable at the connected tester is wired, in one whole round over its fibers. */
export class CableLearning {
  /** From 0 to 1; undefined while there is nothing to find out. */
  readonly progress = new LiveValue<number | undefined>(undefined)
  private task: Task<'lost' | 'silent'> | undefined

  constructor(private readonly onLearned: (setUp: AdapterSetUp) => void) {}

  /** `adapterType` is how many positions the cable can have. */
  press(adapterType: number) {
    if (this.progress.read() !== undefined) return
    if (!isDeviceConnected()) return complain(strings.Toast.DEVICE_NOT_CONNECTED)
    this.progress.set(0)
    const task = new Task<'lost' | 'silent'>(event => {
      this.close()
      const { DEVICE_NOT_CONNECTED, DETECTIONFAILURE } = strings.Toast
      complain(event === 'lost' ? DEVICE_NOT_CONNECTED : DETECTIONFAILURE)
    })
    this.task = task
    task.after(LIMIT, 'silent')
    task.onEnd(followRecords(() => isDeviceConnected() || task.send('lost')))
    // Of a cable with more fibers than the job has yet, the others would be missed.
    task.onEnd(readAdapter(adapterType))
    task.onEnd(followProgress({ adapterType }, 1, this.progress.set))
    task.onEnd(followRounds({ adapterType }, round => this.learn(round)))
  }

  private learn(round: MpoRound) {
    this.close()
    const cable = detectCablePolarity(
      round.map(({ main, remote }) => ({
        main_fiber: main.fiber_count,
        remote_fiber: remote.fiber_count,
      })),
    )
    const { polarity } = cable
    if (!polarity) return complain(strings.Toast.POLARITYDETECTIONERROR)
    this.onLearned(takeOver(cable, polarity))
    const name = polarity.replace('POLARITY_', '')
    ToastService.show(`${strings.Toast.DETECTEDPOLARITY} ${name}`, 'success', ToastTime.LONG)
  }

  /** Nothing is told or taken over after it. */
  close(): void {
    this.task?.end()
    this.progress.set(undefined)
  }
}
