import { DeviceConfigurationType, LogCategory } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo, toJson } from '../../core/log'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import type { MpoVflState } from '../../packets/mpo'
import { doubtTester } from '../../tester/silentTester'

/** A test cannot start before the tester has said what is on, so a failed read is made up for. */
const RETRY_MS = 3000

/** Modes in which the simplex power meter runs. */
const SIMPLEX_METER_ON: readonly unknown[] = [1, 2]

export interface ToolStates {
  /** Nobody knows yet what is on. */
  toolStatusPending: boolean
  isReading: boolean
  lightSourcePowerMeterOn: boolean
  simplexOn: boolean
  vflOn: boolean
  /** Being switched or read. */
  vflBusy: boolean
  /** What an MPO tester says of its fault locator; false while nobody knows. */
  vflData: MpoVflState | false
}

const allOff: ToolStates = {
  toolStatusPending: false,
  isReading: false,
  lightSourcePowerMeterOn: false,
  simplexOn: false,
  vflOn: false,
  vflBusy: false,
  vflData: false,
}

/** Light source, power meter and fault locator of the connected fiber tester. */
export class FiberTools {
  readonly state = new LiveValue<ToolStates>(allOff)
  private vflWriteInProgress = false

  /** Learns what is on; answers with the end of the attempts. */
  watch(): () => void {
    if (!CurrentDeviceInfo.IsConnected || CurrentDeviceInfo.CopperTesterON) {
      this.state.set(allOff)
      return () => {}
    }
    let isWatching = true
    let timer: ReturnType<typeof setTimeout>
    const read = async () => {
      if ((await this.checkAllStatus()) || !isWatching) return
      timer = setTimeout(read, RETRY_MS)
    }
    this.state.change({ toolStatusPending: true, isReading: true })
    void read()
    return () => {
      isWatching = false
      clearTimeout(timer)
    }
  }

  /** False when the tester could not be read. */
  async checkAllStatus(): Promise<boolean> {
    if (CurrentDeviceInfo.VFL !== false && !this.vflWriteInProgress) await this.readVFLStatus()
    try {
      const isOn = await readInstruments()
      this.state.change({ ...isOn, toolStatusPending: false })
      return true
    } catch (error) {
      console.warn('The tools of the tester cannot be read', error)
      void doubtTester()
      return false
    } finally {
      this.state.change({ isReading: false })
    }
  }

  async readVFLStatus(): Promise<void> {
    // What it said before may have changed on the screen of its fault locator.
    this.state.change({ vflBusy: true, vflData: false })
    try {
      const answer = await DeviceManagerProxy().getVFL()
      const isRecord = typeof answer === 'object' && answer !== null
      this.state.change({
        vflOn: (isRecord ? answer.vflON : answer) === 1,
        vflData: isRecord && answer,
      })
    } catch (error) {
      logError(`Read VFL status failed | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
    } finally {
      this.state.change({ vflBusy: false })
    }
  }

  /** Switches the fault locator, and believes only what the tester says afterwards. */
  async onPressVLF(): Promise<void> {
    const { vflBusy, vflOn } = this.state.read()
    if (vflBusy) return
    this.state.change({ vflBusy: true })
    this.vflWriteInProgress = true
    const value = vflOn ? 0 : 1
    logInfo(`VFL pressed | ${value}`, LogCategory.BLECOMMUNICATION)
    try {
      await DeviceManagerProxy().writeVFL(value)
      await this.readVFLStatus()
    } catch (error) {
      logError(`Write VFL ${value} failed | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
      this.state.change({ vflBusy: false })
      void doubtTester()
    } finally {
      this.vflWriteInProgress = false
    }
  }
}

/** A tester without these instruments has none that is on. */
async function readInstruments(): Promise<
  Pick<ToolStates, 'lightSourcePowerMeterOn' | 'simplexOn'>
> {
  if (CurrentDeviceInfo.LightSource_PowerMeter === false) {
    return { lightSourcePowerMeterOn: false, simplexOn: false }
  }
  const tester = DeviceManagerProxy()
  const [source, meter, simplexSource, simplexMeter] = await Promise.all([
    tester.getLightSource_WaveLength(),
    tester.getPowerMeter(),
    tester.getSimplexLightSource(),
    tester.getSimplexPowerMeter(),
  ])
  logInfo(`Tool status | ${toJson({ ...source, ...meter, ...simplexSource, ...simplexMeter })}`)
  const isSimplexOn =
    simplexSource?.simplex_LightSource_Mode === 1 ||
    SIMPLEX_METER_ON.includes(simplexMeter?.simplex_PowerMeter_Mode)
  const isDuplexOn =
    (source && source.lightSource_Mode === 1) || (meter && meter.powerMeter_Status === 1)
  return {
    lightSourcePowerMeterOn: isDuplexOn || isSimplexOn,
    simplexOn: isSimplexOn && CurrentProfile.Configuration === DeviceConfigurationType.SIMPLEX,
  }
}
