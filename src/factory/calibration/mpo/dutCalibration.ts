import { LiveValue } from '../../../core/liveValue'
import { logInfo, toJson } from '../../../core/log'
import { ToastService, ToastTime } from '../../../core/toastService'
import { dutTexts } from './benchTexts'
import { fetchMPODarkVoltageRange } from './calibrationRanges'
import { saveMPODUTReading, saveMPODUTReadingsBatch } from './cloudReadings'
import { isDarkBusy } from './darkVoltage'
import {
  type GoldenDevice,
  type GoldenRow,
  listGoldenDevices,
  readGoldenDevice,
} from './goldenDevices'
import { isWriting, MpoBench } from './mpoBench'

interface GoldenState {
  devices: readonly GoldenDevice[]
  selected?: GoldenDevice
  isLoading: boolean
  error?: string
  /** The tester sees no light where the golden device had some. */
  isLightMissing: boolean
}

/** Calibrates the connected MPO tester by what a golden device has measured. */
export class DutCalibration {
  readonly golden = new LiveValue<GoldenState>({
    devices: [],
    isLoading: false,
    isLightMissing: false,
  })
  readonly bench = new MpoBench<GoldenRow>({
    texts: dutTexts,
    readDarkRange: () => fetchMPODarkVoltageRange(dutTexts(), true),
    pauseMs: 80,
    needsDarkVoltage: false,
    askForLight: () => this.golden.change({ isLightMissing: true }),
    save: saveMPODUTReading,
    saveAll: saveMPODUTReadingsBatch,
  })
  private isOnline = false
  /** What was asked for before the last request comes too late. */
  private requests = 0
  /** A network that comes and goes leads nobody to another golden device than the one he has chosen. */
  private wanted: string | undefined

  private get isIdle(): boolean {
    const { state, dark } = this.bench
    return !isWriting(state.read()) && dark.state.read().run !== 'SAVING'
  }

  /** Other readings must not take the place of those that are being written. */
  private untilIdle(): Promise<void> {
    return new Promise(resolve => {
      const check = () => {
        if (!this.isIdle) return
        for (const stop of stops) stop()
        resolve()
      }
      const stops = [this.bench.state, this.bench.dark.state].map(({ subscribe }) =>
        subscribe(check),
      )
      check()
    })
  }

  /** `take` gets what `read` finds, unless something else was asked for meanwhile. */
  private async load<T>(read: () => Promise<T>, take: (found: T) => void, failure: string) {
    const request = ++this.requests
    const isLatest = () => request === this.requests
    await this.untilIdle()
    if (!isLatest()) return
    this.golden.change({ isLoading: true, error: undefined })
    try {
      const found = await read()
      await this.untilIdle()
      if (isLatest()) take(found)
    } catch (error) {
      if (!isLatest()) return
      logInfo(`${failure} | ${toJson(error)}`)
      const text = (error as Error).message || failure
      this.golden.change({ error: text })
      ToastService.show(text, 'error', ToastTime.LONG)
    } finally {
      if (isLatest()) this.golden.change({ isLoading: false })
    }
  }

  /** Whenever the network comes or goes. */
  async fetchGoldenDevices(isOnline: boolean): Promise<void> {
    this.isOnline = isOnline
    if (!isOnline) {
      this.requests++
      const error = 'Please enable internet to fetch golden devices.'
      return this.golden.change({ error, isLoading: false })
    }
    this.golden.change({ error: undefined })
    // A user who was at work then still has to see what became of it.
    const isAtWork = !this.isIdle
    const take = (devices: readonly GoldenDevice[]) => {
      const { selected } = this.golden.read()
      const isThere = devices.some(({ id }) => id === selected?.id)
      if (isAtWork && selected && isThere) return this.takeDevices(devices, selected)
      this.golden.change({ devices, selected: undefined })
      this.bench.takeRows([])
      const next = devices.find(({ id }) => id === this.wanted) ?? devices[0]
      if (next) void this.open(next)
      else this.golden.change({ error: 'No golden devices found in Firestore.' })
    }
    await this.load(listGoldenDevices, take, 'Unable to fetch golden devices.')
  }

  private takeDevices(devices: readonly GoldenDevice[], selected: GoldenDevice): void {
    const known = devices.map(device => (device.id === selected.id ? selected : device))
    this.golden.change({ devices: known, selected })
  }

  private open({ id }: GoldenDevice): Promise<void> {
    this.wanted = id
    const take = (device: GoldenDevice) => {
      const { rows = [] } = device
      this.takeDevices(this.golden.read().devices, device)
      this.bench.takeRows(rows)
      if (rows.length > 0) return
      this.golden.change({ error: 'Selected golden device has no saved readings.' })
    }
    const failure = 'Unable to fetch selected golden device data.'
    return this.load(() => readGoldenDevice(id), take, failure)
  }

  async selectGoldenDevice(device: GoldenDevice): Promise<void> {
    if (this.isOnline && this.isIdle) await this.open(device)
  }

  /** All rows, as far as the tester sees light in each. */
  async saveCalibrationToDevice(onRow: (row: GoldenRow) => void): Promise<void> {
    const { state, dark } = this.bench
    const { rows } = state.read()
    const { run } = dark.state.read()
    if (!this.isIdle || isDarkBusy(run) || run === 'FAILED' || rows.length === 0) return
    const waiting = rows.find(row => !this.bench.readingOf(row))
    if (!waiting) return this.bench.writeAll(onRow)
    onRow(waiting)
    this.golden.change({ isLightMissing: true })
  }

  dismissNotice(): void {
    this.golden.change({ isLightMissing: false })
  }
}
