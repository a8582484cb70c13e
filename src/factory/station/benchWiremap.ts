import { setCopperWiremapMode } from '../../core/current'
import { LiveValue } from '../../core/liveValue'
import { logInfo, toJson } from '../../core/log'
import {
  type CopperWiremap,
  type FiberWiremap,
  isCopperWiremap,
  isFiberWiremap,
} from '../../core/records'
import { onTesterEvent, type WiremapReport } from '../../drivers/testerEvents'
import type { Tester } from '../../drivers/testers'
import { rereadWiremap } from '../../drivers/wiremapStatus'
import { DefaultProfiles } from '../../projects/templateJobs'
import { startNotificationWireMapStatus, startWiremapcommand } from '../../tester/wiremapWatch'

interface State {
  fiber?: FiberWiremap
  /** With all four pairs, whatever the open job tests. */
  copper?: CopperWiremap
}

const NORMAL_WIREMAP = 1

/** How the device under test is cabled at this moment. */
export class BenchWiremap {
  readonly state = new LiveValue<State>({})
  private isOpen = false
  private isReading = false
  private isNewsWaiting = false

  constructor(
    private readonly tester: Tester,
    private readonly isCopper: boolean,
  ) {}

  /** Answers with the end of it. */
  open(): () => void {
    this.isOpen = true
    setCopperWiremapMode(this.isCopper)
    const subscription = onTesterEvent('WIREMAP_STATUS', report => {
      this.take(report)
      void this.read()
    })
    this.follow()
    void this.read()
    return () => {
      this.isOpen = false
      subscription.remove()
      setCopperWiremapMode(false)
    }
  }

  /** Has the device report by itself; some measurements end that. */
  follow(): void {
    if (!this.isOpen) return
    if (!this.isCopper) {
      startNotificationWireMapStatus()
      startWiremapcommand()
      return
    }
    const { tester } = this
    Promise.all([
      tester.startWireMapStatusNotification(),
      tester.writeWireMapCommand(NORMAL_WIREMAP),
    ]).catch(error => logInfo(`The device does not report its cable | ${toJson(error)}`))
  }

  private take(report: WiremapReport): void {
    if (!this.isOpen) return
    if (!this.isCopper && isFiberWiremap(report)) {
      this.state.set({ fiber: report })
    }
    if (this.isCopper && isCopperWiremap(report)) {
      this.state.set({ copper: rereadWiremap(report, DefaultProfiles.CopperProfile) })
    }
  }

  /** One at a time, and one more for what was reported meanwhile: others would queue before commands. */
  private async read(): Promise<void> {
    if (this.isReading) {
      this.isNewsWaiting = true
      return
    }
    this.isReading = true
    do {
      this.isNewsWaiting = false
      try {
        const report = await this.tester.getWireMapStatus()
        if (report) this.take(report)
      } catch (error) {
        logInfo(`The cable is not read | ${toJson(error)}`)
      }
    } while (this.isNewsWaiting && this.isOpen)
    this.isReading = false
  }
}
