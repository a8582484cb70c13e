import { CopperDeviceType, LogCategory, WiremapMode } from '../../core/constants'
import { CurrentDeviceInfo, CurrentWireMapInfo } from '../../core/current'
import { isCopperJob } from '../../core/kinds'
import { LiveValue } from '../../core/liveValue'
import { logError, toJson } from '../../core/log'
import { type CopperWiremap, isCopperWiremap, type PoEData } from '../../core/records'
import { store } from '../../core/store'
import { ofJobPairs } from '../../drivers/copperPairs'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { onTesterEvent, type WiremapReport } from '../../drivers/testerEvents'
import { doubtTester } from '../../tester/silentTester'
import { getTesterContext } from '../../tester/testerContext'
import { isTonePlaying, learnTone } from '../instruments/tone/toneGenerator'

type CopperViewMode = 'wiremap' | 'poe'

interface CopperView {
  copperViewMode: CopperViewMode
  /** The tester reports the cable by itself. */
  loopTestOn: boolean
  /** Undefined before a cable was measured. */
  copperWiremap: CopperWiremap | undefined
  poeData: PoEData
}

const noPort: PoEData = {
  isPoE: false,
  type: 0,
  class: 0,
  dcHigh: 0,
  dcLow: 0,
  dc: 0,
  voltage: 0,
  pair: '-',
}

export const isPoETester = (): boolean =>
  CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_POE

const isConnected = (): boolean =>
  CurrentDeviceInfo.IsConnected === true && CurrentDeviceInfo.CopperTesterON === true

const isReporting = (): boolean => getTesterContext().checkWiremapNotificationStatus

/** What the app knows of the cable already. An old wiremap says nothing about the cable of now. */
const knownCable = (loopTestOn = isReporting()) => ({
  loopTestOn,
  copperWiremap: loopTestOn && isCopperWiremap(CurrentWireMapInfo) ? CurrentWireMapInfo : undefined,
})

const setLoopTestRunning = (payload: boolean): void => {
  if (store.getState().toneGenerator.loopTestRunning === payload) return
  store.dispatch({ type: 'SET_LOOP_TEST_RUNNING', payload })
}

/** What a copper tester sees at its end: a cable, or the power of a live port. */
export class CopperCable {
  readonly state = new LiveValue<CopperView>({
    copperViewMode: 'wiremap',
    poeData: noPort,
    ...knownCable(),
  })
  private isHandedOver = false

  /** Testers repeat themselves; what they have said before draws nothing anew. */
  private change(changes: Partial<CopperView>): void {
    const view = this.state.read()
    const next = { ...view, ...changes }
    if (JSON.stringify(next) !== JSON.stringify(view)) this.state.set(next)
  }

  private take(report: WiremapReport): void {
    if ('isPoE' in report) {
      if (report.isPoE) this.change({ poeData: { ...report, pair: report.pair || '-' } })
    } else if (isCopperWiremap(report)) {
      this.change({ copperWiremap: report })
    }
  }

  /** Goes on while another screen covers the hub. */
  listen(): () => void {
    const subscription = onTesterEvent('WIREMAP_STATUS', report => {
      if (!isCopperJob()) return
      this.take(report)
      // A report may still come after the loop test was stopped.
      if (!isCopperWiremap(report) || !isReporting()) return
      this.change({ loopTestOn: true })
      setLoopTestRunning(true)
    })
    return () => subscription.remove()
  }

  currentWiremapMode(): WiremapMode {
    const isPoE = this.state.read().copperViewMode === 'poe'
    return isPoE ? WiremapMode.POE_WIREMAP : WiremapMode.NORMAL_WIREMAP
  }

  private sendWiremapMode(mode = this.currentWiremapMode()): void {
    getTesterContext().startWiremapcommand(mode)
  }

  /** A tester that plays a tone is in its normal mode already, and to measure would disturb the tone. */
  private needsMode(): boolean {
    const isNormal = this.currentWiremapMode() === WiremapMode.NORMAL_WIREMAP
    return isPoETester() && !(isNormal && isTonePlaying())
  }

  /** Reads the cable; the end leaves the tester as other screens expect it. */
  watch(): () => void {
    this.change(knownCable())
    if (!isConnected()) return () => {}
    // Its first report may be over already.
    if (isReporting()) setLoopTestRunning(true)
    // The last screen may have left it in the other one.
    if (this.needsMode()) this.sendWiremapMode()
    this.isHandedOver = false
    void this.read()
    void learnTone()
    return () => {
      if (!isConnected() || !this.needsMode() || this.isHandedOver) return
      this.sendWiremapMode(WiremapMode.NORMAL_WIREMAP)
    }
  }

  private async read(): Promise<void> {
    try {
      const report = await DeviceManagerProxy().getWireMapStatus()
      if (report) this.take(isCopperWiremap(report) ? ofJobPairs(report) : report)
    } catch {
      // A live port cannot be read as a cable, and the next report comes by itself.
      void doubtTester()
    }
  }

  onCopperViewModeChange(copperViewMode: CopperViewMode): void {
    this.change({ copperViewMode })
    if (!isCopperJob() || !isConnected()) return
    this.sendWiremapMode()
    // A port is seen only in the tester's own reports, which end with the loop test.
    if (copperViewMode === 'poe' && !isReporting()) {
      getTesterContext().startNotificationWireMapStatus()
    }
  }

  switchLoopTest(): void {
    const loopTestOn = !this.state.read().loopTestOn
    const { startNotificationWireMapStatus, stopNotificationWireMapStatus } = getTesterContext()
    if (loopTestOn) startNotificationWireMapStatus()
    else {
      stopNotificationWireMapStatus().catch(error => {
        logError(`Loop test cannot be stopped | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
        void doubtTester()
      })
    }
    this.change(knownCable(loopTestOn))
    setLoopTestRunning(loopTestOn)
  }

  /** The next screen sets the tester's mode itself, or goes on in this one. */
  handOver(): void {
    this.isHandedOver = true
  }
}
