import { LiveValue } from '../../core/liveValue'
import { pause } from '../../core/pause'
import { DeviceManagerProxy } from '../../drivers/deviceManager'

const READ_PAUSE_MS = 20
const RETRY_MS = 500

const registers = [
  ['voltage', () => DeviceManagerProxy().getBatteryVoltage()],
  ['inputVoltage', () => DeviceManagerProxy().getBatteryInputVoltage()],
  ['batteryPercentage', () => DeviceManagerProxy().getBatteryPercentage()],
  ['batteryTimeToFullRaw', () => DeviceManagerProxy().getBatteryTimeToFULL()],
  ['batteryTimeToEmptyRaw', () => DeviceManagerProxy().getBatteryTimeToEmpty()],
  ['currentRaw', () => DeviceManagerProxy().getBatteryCurrent()],
] as const

/** Reads the registers of the connected tester's battery, over and over. */
export class BatteryRegisters {
  readonly state = new LiveValue({ isReading: false, values: '', count: 0 })
  private isLooping = false

  start(): void {
    this.state.change({ isReading: true })
    // A loop that was to end with its cycle goes on instead.
    if (!this.isLooping) void this.loop()
  }

  /** The cycle of the moment is read to its end. */
  stop(): void {
    this.state.change({ isReading: false })
  }

  private async loop(): Promise<void> {
    this.isLooping = true
    while (this.state.read().isReading) {
      // A tester that comes back is read again.
      await this.readAll().catch(() => pause(RETRY_MS))
    }
    this.isLooping = false
  }

  private async readAll(): Promise<void> {
    let values = ''
    for (const [index, [name, read]] of registers.entries()) {
      if (index > 0) await pause(READ_PAUSE_MS)
      values += `${name}: ${await read()}\n`
      this.state.change({ values })
    }
    this.state.change({ count: this.state.read().count + 1 })
  }
}
