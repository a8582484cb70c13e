import { AutomatedAutoTestInfo, CurrentDeviceInfo } from '../core/current'
import { FlowRunner, type Task } from '../core/flow'
import { LiveValue } from '../core/liveValue'
import { logError, logInfo, toJson } from '../core/log'
import { pause } from '../core/pause'
import { followRecords } from '../core/readers'
import { store } from '../core/store'
import { ToastService, ToastTime } from '../core/toastService'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { RadioUpdateNotStarted } from '../platform/radioUpdate'
import { expectDisconnect } from '../tester/expectDisconnect'
import {
  type FirmwareUpdate,
  findFirmwareUpdate,
  findUpdateObstacle,
  readImages,
  type UpdateObstacle,
} from '../tester/firmwareCheck'
import { isFirmwareUpdating } from '../tester/firmwareUpdating'
import { forgetRealTester } from '../tester/leavingTester'
import { getTesterContext } from '../tester/testerContext'
import { NotAnnounced, startFirmwareReports } from './announcement'
import { PIECE, startOTAForCopper } from './copperTransfer'
import { CHUNK_FRAME, UpgradeSTM } from './processorTransfer'
import { nrfDfuStart, UpgradeNRF } from './radioUpdate'
import { isUpdating, type UpdateEvent, type UpdateState, updateFlow } from './updateFlow'

type UpdateTask = Task<UpdateEvent | 'failure'>

/** Before a tester restarts, its user has read why. */
const RESTART_MS = 500
/** What Bluetooth adds to each packet. */
const PACKET_HEAD = 3

interface UpdateRunState {
  run: UpdateState
  /** 0 to 100, of all that the tester receives. */
  percent: number
  /** None for a tester that is up to date. */
  update?: FirmwareUpdate
  /** Why it cannot be installed here; null while that is not known. */
  obstacle?: UpdateObstacle | null
}

/** The firmware updates of one screen. */
export class UpdateRun {
  readonly state = new LiveValue<UpdateRunState>({ run: 'ready', percent: 0 })
  private readonly flow = new FlowRunner(updateFlow, {
    state: this.state,
    isBusy: isUpdating,
    effects: {
      prepare: task => this.prepare(task),
      sendProcessor: task => this.sendProcessor(task),
      askRadio: task => this.askRadio(task),
      replaceRadio: task => this.replaceRadio(task),
      sendCopper: task => startOTAForCopper(this.processor, task, this.follow(task, 0, 100)),
      tellRefusal: () => {
        const { NOTSTARTED } = strings.UpdateSoftwareVerionScreen
        ToastService.show(NOTSTARTED, 'error', ToastTime.LONG)
      },
      restart: () => this.restart(),
      letGo: () => this.letGo(),
    },
  })
  /** The user has tried it at least. */
  wasPressed = false
  /** What the tester is to receive, while a run lasts. */
  private processor: Uint8Array = new Uint8Array()
  private radio: Uint8Array | undefined
  /** The tester has the first half of its update: the next try goes on with the radio. */
  private hasNewProcessor = false

  constructor(private readonly isForced: boolean) {}

  /** Answers with the end of everything that the screen had begun. */
  open(): () => void {
    const ends = [
      followRecords(() => this.followTester()),
      this.state.subscribe(() => this.tellBusy()),
    ]
    return () => {
      this.flow.send('cutOff')
      for (const end of ends) end()
    }
  }

  /** Finds out what the connected tester could receive. */
  async plan(): Promise<void> {
    if (this.state.read().run !== 'ready') return
    const update = this.findUpdate()
    this.state.change({ update, obstacle: null })
    const obstacle = update && (await findUpdateObstacle(update))
    // Another tester may have come meanwhile.
    if (this.state.read().update === update) this.state.change({ obstacle })
  }

  press(): void {
    this.wasPressed = true
    this.flow.send('press')
  }

  dismiss(): void {
    // The user knows of a tester that was lost.
    if (!CurrentDeviceInfo.IsConnected) {
      store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    }
    this.flow.send('dismiss')
  }

  private findUpdate(): FirmwareUpdate | undefined {
    const update = findFirmwareUpdate({ isForced: this.isForced })
    return update && this.hasNewProcessor ? { ...update, processor: undefined } : update
  }

  private followTester(): void {
    if (CurrentDeviceInfo.IsConnected) return
    this.hasNewProcessor = false
    this.flow.send('lost')
  }

  private tellBusy(): void {
    const isBusy = isUpdating(this.state.read().run)
    if (isFirmwareUpdating.read() !== isBusy) isFirmwareUpdating.set(isBusy)
  }

  /** Takes the progress of one stage, from 0 to 100, as its part of the whole. */
  private follow(task: UpdateTask, from: number, to: number): (percent: number) => void {
    return percent => {
      if (!task.isOver) this.state.change({ percent: from + (percent / 100) * (to - from) })
    }
  }

  private async prepare(task: UpdateTask): Promise<void> {
    // The next test of a series would come in between.
    if (AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress) getTesterContext().stopContinuousTest()
    const update = this.findUpdate()
    this.state.change({ percent: 0, update })
    if (!update) {
      task.send('nothingDue')
      return
    }
    const { processor, radio } = update
    if (radio && !platform.radioUpdate) throw new Error('The radio cannot be reached from here')
    const names = [processor, radio].filter(name => name !== undefined)
    const images = await task.answer(readImages(names))
    this.processor = images.get(processor ?? '') ?? new Uint8Array()
    this.radio = images.get(radio ?? '')
    const packetSize = await task.answer(DeviceManagerProxy().requestMTU())
    const largest = CurrentDeviceInfo.CopperTesterON ? PIECE : CHUNK_FRAME
    // Phones cut what does not fit, without a word.
    if (processor && packetSize !== undefined && packetSize < largest + PACKET_HEAD) {
      throw new Error(`The link takes packets of ${packetSize} bytes only`)
    }
    if (CurrentDeviceInfo.CopperTesterON) {
      task.send('copperDue')
      return
    }
    await task.answer(startFirmwareReports(task))
    task.send(processor ? 'processorDue' : 'radioDue')
  }

  private async sendProcessor(task: UpdateTask): Promise<void> {
    await this.announced(task, UpgradeSTM(this.processor, task, this.follow(task, 0, 50)))
    this.hasNewProcessor = this.radio !== undefined
    task.send(this.radio ? 'radioDue' : 'received')
  }

  private async askRadio(task: UpdateTask): Promise<void> {
    await this.announced(task, UpgradeNRF(task))
    task.send('asked')
  }

  /** A tester that takes no announcement is as it was. */
  private async announced(task: UpdateTask, stage: Promise<void>): Promise<void> {
    try {
      await stage
    } catch (error) {
      if (error instanceof NotAnnounced) task.send('refused')
      throw error
    }
  }

  private async replaceRadio(task: UpdateTask): Promise<void> {
    const isSecondStage = this.processor.length > 0
    const tell = this.follow(task, isSecondStage ? 50 : 0, 100)
    try {
      await nrfDfuStart(this.radio!, tell)
    } catch (error) {
      if (error instanceof RadioUpdateNotStarted) task.send('notStarted')
      throw error
    }
    tell(100)
    task.send('replaced')
  }

  /** It restarts by itself. */
  private async letGo(): Promise<void> {
    await expectDisconnect(async () => {
      forgetRealTester()
      return true
    })
  }

  private async restart(): Promise<void> {
    await pause(RESTART_MS)
    await expectDisconnect(async () => {
      try {
        await DeviceManagerProxy().writePowerState(1)
      } catch (error) {
        logError(`ERROR WRITE 1 : POWER RESTART: | ${toJson(error)}`)
        return false
      }
      logInfo('DEVICE RESTART SUCCESSFULLY')
      forgetRealTester()
      return true
    })
  }
}
