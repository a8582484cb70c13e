import { hubWarning } from '../../core/batteryLevels'
import { ActionFileType, LogCategory } from '../../core/constants'
import {
  AutomatedAutoTestInfo,
  CurrentDeviceInfo,
  setTestCycleState,
  TestCycleState,
} from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo, toJson } from '../../core/log'
import { Name } from '../../core/names'
import { store } from '../../core/store'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { platform } from '../../platform/platform'
import { changeJobInTurn, pathOfJob } from '../../repositories/jobFiles'
import { StorageManager } from '../../storage/storageManager'
import { startBatteryNotification } from '../../tester/batteryWatch'
import { beginRest, doubtTester } from '../../tester/silentTester'
import { getTesterContext } from '../../tester/testerContext'
import {
  getCurrentLabelFromStorage,
  isAdHoc,
  persistCurrentLabel,
  withLabel,
} from '../../testRun/labelAdvance'
import { CopperCable } from './copperCable'
import { FiberTools } from './fiberTools'

/** Between two tests of a continuous series, so that the technician sees where one begins. */
const NEXT_TEST_MS = 1000
const TEST_STATUS_MS = 60_000

export type HubPopup =
  | 'mismatch'
  | 'valuesMissing'
  | 'referenceMissing'
  | 'cableBroken'
  | 'wiremapFaulty'
  | 'labelMissing'
  | 'labelSchemeMismatch'
  | 'labelUsed'
  | 'wifiOff'

const nothing = (): void => {}

/** The label of the next test. */
export const labelOfJob = (): string =>
  CurrentProfile.LabelScheme?.CurrentLabel ||
  (isAdHoc(CurrentProfile) ? Name.DefaultAdhocLabelName : '')

/** What the test hub knows while it is open: the next label, and what the connected tester does. */
export class TestHub {
  /** Null until it was read: a test under an old label would hide an earlier result. */
  readonly nextLabel = new LiveValue<string | null>(null)
  readonly popup = new LiveValue<HubPopup | null>(null)
  /** Whether a test can start is being found out. */
  readonly isStarting = new LiveValue(false)
  /** Stays: a battery that was low once fails again under load. */
  readonly lowBatteryWarning = new LiveValue(false)
  readonly tools = new FiberTools()
  readonly copper = new CopperCable()

  private isNextTestAsked = false

  constructor(private readonly startNextTest: (hub: TestHub) => void) {}

  /** The live test asks for the next run of its series. */
  askForNextTest(): void {
    this.isNextTestAsked = true
  }

  /** While the hub is the screen in use; answers with the end of it. */
  enter(): () => void {
    // No test of this app runs now. The marks of one that was refused would hide a test of the far end
    // and hold up a series.
    setTestCycleState({ isActive: false })
    store.dispatch({ type: 'SET_IS_TEST_START_BY_THIS_APP', payload: false })
    // The next test asks for room too, and would wait for it.
    void this.readNextLabel().then(() => platform.files.keepRoom())
    const ends = [
      beginRest(),
      this.tools.watch(),
      this.copper.watch(),
      this.watchFiberTester(),
      this.startSeriesSoon(),
    ]
    return () => {
      for (const end of ends) end()
    }
  }

  private async readNextLabel(): Promise<void> {
    const job = CurrentProfile
    let label = labelOfJob()
    try {
      if (isAdHoc(CurrentProfile)) {
        const file = { CurrentLabel: label }
        await changeJobInTurn(async () => {
          if (job !== CurrentProfile) return
          await new StorageManager().writeFile(file, ActionFileType.CURRENTLABEL, pathOfJob(job))
        })
      } else {
        label = (await getCurrentLabelFromStorage(job)) || label
      }
    } catch (error) {
      logInfo(`The current label stays as it was | ${toJson(error)}`)
    }
    // A result that was still being saved has moved the job on to its next label, or it is another job.
    if (job !== CurrentProfile) return this.readNextLabel()
    const scheme = job.LabelScheme
    if (scheme && scheme.CurrentLabel !== label) {
      setCurrentProfile({ ...job, LabelScheme: { ...scheme, CurrentLabel: label } })
    }
    this.nextLabel.set(label)
  }

  /** The next test gets the label at once, also when it cannot be written. */
  async chooseLabel(label: string): Promise<void> {
    this.nextLabel.set(label)
    // Tests and inspections begin at the label of the job.
    setCurrentProfile(withLabel(CurrentProfile, label))
    try {
      await persistCurrentLabel(label, CurrentProfile)
    } catch (error) {
      logError(`The chosen label cannot be stored | ${toJson(error)}`, LogCategory.DATABASE)
    }
  }

  private watchFiberTester(): () => void {
    if (!CurrentDeviceInfo.IsConnected || CurrentDeviceInfo.CopperTesterON) return nothing
    const tester = DeviceManagerProxy()
    void this.checkBattery()
    // A set reference ends these reports.
    void startBatteryNotification({ isTold: false })
    const report = (text: string, work: Promise<unknown>) =>
      work.then(
        () => logInfo(text, LogCategory.BLECOMMUNICATION),
        error => logError(`${text} | ${toJson(error)}`, LogCategory.BLECOMMUNICATION),
      )
    void report('Test status notification on', tester.startSetReferenceStatusNotification())
    const timer = setTimeout(
      () => report('Test status notification off', tester.stopSetReferenceStatusNotification()),
      TEST_STATUS_MS,
    )
    return () => clearTimeout(timer)
  }

  private async checkBattery(): Promise<void> {
    try {
      const voltage = (await DeviceManagerProxy().getBatteryVoltage()) ?? 0
      if (voltage >= hubWarning.from && voltage <= hubWarning.to) this.lowBatteryWarning.set(true)
    } catch (error) {
      logInfo(`Battery voltage cannot be read | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
      void doubtTester()
    }
  }

  private startSeriesSoon(): () => void {
    const isDue = () =>
      (this.isNextTestAsked || AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress) &&
      !TestCycleState.isActive
    if (!isDue()) return nothing
    const timer = setTimeout(() => {
      // The series may have been stopped meanwhile.
      if (!isDue()) return
      this.isNextTestAsked = false
      getTesterContext().startTimer()
      this.startNextTest(this)
    }, NEXT_TEST_MS)
    return () => clearTimeout(timer)
  }
}
