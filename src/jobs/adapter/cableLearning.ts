import { DeviceRole } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { Task } from '../../core/flow'
import { LiveValue } from '../../core/liveValue'
import { followRecords } from '../../core/readers'
import { isMPOWiremap } from '../../core/records'
import { store } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { followProgress, followRounds, type MpoRound } from '../../drivers/mpoStream'
import { stopFaultLocator } from '../../drivers/stopInstruments'
import { strings } from '../../i18n/strings'
import { detectCablePolarity } from '../../mpo/cablePolarity'
import { readAdapter } from '../../tester/mpoStream'
import { type AdapterSetUp, LARGEST_ADAPTER, takeOver } from './adapterSetUp'

/** Milliseconds after which no tester will tell any more. */
const LIMIT = 120_000

const complain = (text: string) => ToastService.show(text, 'error', ToastTime.LONG)

const isDeviceConnected = (): boolean =>
  CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MPOTesterON === true

/** The cable may have more fibers than its job has yet. */
const adapter = { adapterType: LARGEST_ADAPTER }

/** A far tester can't be told what to read, and hears of no fiber without light: what it has seen counts. */
function readFarEnd(): MpoRound | undefined {
  const { deviceRole, wiremapStatus } = store.getState().fiberDeviceWireMap
  if (deviceRole !== DeviceRole.Remote) return undefined
  const fibers = isMPOWiremap(wiremapStatus) ? [...wiremapStatus] : []
  const open = (index: number) => ({ main: { fiber_count: index + 1 }, remote: { fiber_count: 0 } })
  return fibers.map((fiber, index) => fiber?.rawData ?? open(index))
}

/** Finds out how the cable at the connected tester is wired, in one whole round over its fibers. */
export class CableLearning {
  /** From 0 to 1; undefined while there is nothing to find out. */
  readonly progress = new LiveValue<number | undefined>(undefined)
  private task: Task<'lost' | 'silent'> | undefined

  constructor(private readonly onLearned: (setUp: AdapterSetUp) => void) {}

  press() {
    if (this.progress.read() !== undefined) return
    if (!isDeviceConnected()) return complain(strings.Toast.DEVICE_NOT_CONNECTED)
    const known = readFarEnd()
    if (known) return this.learn(known)
    void stopFaultLocator()
    this.progress.set(0)
    const task = new Task<'lost' | 'silent'>(event => {
      this.close()
      const { DEVICE_NOT_CONNECTED, DETECTIONFAILURE } = strings.Toast
      complain(event === 'lost' ? DEVICE_NOT_CONNECTED : DETECTIONFAILURE)
    })
    this.task = task
    task.after(LIMIT, 'silent')
    task.onEnd(followRecords(() => isDeviceConnected() || task.send('lost')))
    task.onEnd(readAdapter(LARGEST_ADAPTER))
    task.onEnd(followProgress(adapter, 1, this.progress.set))
    task.onEnd(followRounds(adapter, round => this.learn(round)))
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
