import { DeviceRole } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { drawWhole } from '../core/numbers'
import { Mode } from '../drivers/runMode'
import { raiseTesterEvent } from '../drivers/testerEvents'
import type { MpoTester } from '../drivers/testers'
import {
  type MpoCalibration,
  type MpoChannelCalibration,
  mpoChannelCalibrationFrame,
} from '../packets/calibration'
import type {
  MpoLightSourceState,
  MpoPowerMeterReading,
  MpoPowerMeterStatus,
} from '../packets/instruments'
import {
  createDefaultSequences,
  decodeMpoWiremapCommand,
  generateWiremapStatusPacketData,
  type MpoVflState,
  mpoVflOff,
  parseNotificationInfo,
} from '../packets/mpo'
import { CONNECTIVITY_SERVICE as connectivity } from '../packets/services'
import { answerAfter, DemoTimers } from './demoTimers'
import { FiberTesterDemoManager, lastSpring } from './fiberTesterDemo'
import { buildMpoNotification, createPortMap, type PortMap } from './mpoReadings'

const FIBER_MS = 75
const POLARITY_MS = 5000
const WRITE_MS = 500
const READ_MS = 100
const FIRST_CHANNEL_MS = 100
const CALIBRATION_MS = 700

const DEFAULT_FIBERS = 16

const responsivity = 1.2
const referenceVoltage = 1.2

const isMpoConnected = (): boolean => CurrentDeviceInfo.MPOTesterON === true

/** A simulated pair of MPO testers with a cable between them, whose polarity changes. */
export class MPOTestDemoManager extends FiberTesterDemoManager implements MpoTester {
  readonly createDefaultSequences = createDefaultSequences
  readonly generateWiremapStatusPacketData = generateWiremapStatusPacketData
  readonly parseNotificationInfo = parseNotificationInfo

  private readonly stream = new DemoTimers<'fibers' | 'polarity' | 'faultLocator'>()
  private fiberCount = DEFAULT_FIBERS
  private lastCommand: number[] | undefined
  private portMap: PortMap | undefined
  private nextFiber = 1
  private vflState = mpoVflOff
  private nextChannel = 0
  private lightSource = { wavelength: 0, isOn: 0, channel: 1 }
  private powerMeter = { channel: 1, isOn: 0 }
  /** What its channels were calibrated to. It keeps it when it is switched off. */
  private readonly calibratedChannels = new Map<number, Partial<MpoCalibration>>()

  override clearDemoRuntimeState(): void {
    this.stream.stopAll()
    this.fiberCount = DEFAULT_FIBERS
    this.lastCommand = undefined
    this.portMap = undefined
    this.nextFiber = 1
    this.vflState = mpoVflOff
    this.nextChannel = 0
    this.lightSource = { wavelength: 0, isOn: 0, channel: 1 }
    this.powerMeter = { channel: 1, isOn: 0 }
    super.clearDemoRuntimeState()
  }

  // Identity

  override async getREF_Voltage(): Promise<number> {
    return referenceVoltage
  }
  override async getADC_Resolution(): Promise<number> {
    return 12
  }
  override async getResponisvity_SM_LongWL(): Promise<number> {
    return responsivity
  }
  override async getResponisvity_SM_ShortWL(): Promise<number> {
    return responsivity
  }
  override async getDARK_VOLT(): Promise<number> {
    return 0
  }
  override async getDARK_VOLT_2(): Promise<number> {
    return 0
  }
  async getMPODeviceRole(): Promise<DeviceRole> {
    return DeviceRole.Main
  }
  async getMPOPowerMeterCalibration(channel: number): Promise<MpoCalibration> {
    const common = { Reference_Power: 0, Calibration_Timestamp: lastSpring() }
    return {
      calibration1310: {
        ...common,
        Offset_Error: -1,
        ADC_Count: 15135,
        Calibration_WaveLength: 1310,
      },
      calibration1550: {
        ...common,
        Offset_Error: -1.5,
        ADC_Count: 14761,
        Calibration_WaveLength: 1550,
      },
      ...this.calibratedChannels.get(channel),
    }
  }
  override async writeMPOCalibration(record: MpoChannelCalibration): Promise<unknown> {
    await answerAfter(CALIBRATION_MS, undefined)
    const { channel, ...kept } = mpoChannelCalibrationFrame.decode(
      mpoChannelCalibrationFrame.encode(record),
    )
    const isShort = kept.Calibration_WaveLength === 0
    const row = { ...kept, Calibration_WaveLength: isShort ? 1310 : 1550 }
    this.calibratedChannels.set(channel, {
      ...this.calibratedChannels.get(channel),
      [isShort ? 'calibration1310' : 'calibration1550']: row,
    })
    return undefined
  }

  // The stream of fiber readings

  private get defaultCommand(): number[] {
    return generateWiremapStatusPacketData({ status: 1, number_of_fiber: this.fiberCount })
  }

  private stopStream(): void {
    this.stream.stop('fibers')
    this.stream.stop('polarity')
  }

  private startStream(): void {
    let turn = 0
    const choosePolarity = (): void => {
      this.portMap = createPortMap(turn++, this.fiberCount)
      this.nextFiber = 1
    }
    const sendFiber = (): void => {
      if (!isMpoConnected() || !this.portMap) {
        this.stopStream()
        return
      }
      const bytes = buildMpoNotification(this.nextFiber, this.portMap)
      this.nextFiber = (this.nextFiber % this.fiberCount) + 1
      this.send(connectivity.SERVICE_UUID, connectivity.MPO_WIREMAP_STATUS, bytes)
    }
    choosePolarity()
    this.stream.repeat('polarity', POLARITY_MS, choosePolarity)
    this.stream.repeat('fibers', FIBER_MS, sendFiber)
    sendFiber()
  }

  /** Turning the fault locator off takes up the stream again, so a start meanwhile is only noted. */
  override async writeWireMapCommand(command: number | number[]): Promise<unknown> {
    const bytes =
      typeof command !== 'number' ? command : command === 1 ? this.defaultCommand : [command]
    this.stopStream()
    if (bytes[0] !== 1) return undefined
    this.lastCommand = bytes
    if (this.vflState.vflON === 1) return undefined
    this.fiberCount = decodeMpoWiremapCommand(bytes).number_of_fiber || DEFAULT_FIBERS
    this.startStream()
    return undefined
  }
  override async startWireMapStatusNotification(): Promise<unknown> {
    return undefined
  }
  override async stopWireMapStatusNotification(): Promise<unknown> {
    return undefined
  }

  // Fault locator

  override async getVFL(): Promise<MpoVflState> {
    return this.vflState
  }

  override writeVFL(state: number): Promise<unknown> {
    const on = { vflON: 1, onTime: 1, numChannels: 1, channels: [1] }
    return this.writeVFL_MPO(state === 1 ? on : mpoVflOff)
  }

  async writeVFL_MPO(state: MpoVflState): Promise<unknown> {
    this.stream.stop('faultLocator')
    const given =
      state.numChannels > 0 ? state.channels.slice(0, state.numChannels) : state.channels
    const channels = given.filter(channel => Number.isInteger(channel) && channel > 0)
    if (state.vflON === 1 && channels.length > 0) {
      this.vflState = { ...state, numChannels: channels.length, channels }
      this.stopStream()
      this.nextChannel = 0
      this.announceChannelAfter(FIRST_CHANNEL_MS)
      return undefined
    }
    this.vflState = state.vflON === 1 ? mpoVflOff : state
    await this.writeWireMapCommand(this.lastCommand ?? this.defaultCommand)
    if (state.vflON === 1) {
      throw new Error('MPO demo VFL start requires at least one valid channel.')
    }
    return undefined
  }

  private announceChannelAfter(milliseconds: number): void {
    this.stream.once('faultLocator', milliseconds, () => {
      const { vflON, channels, onTime } = this.vflState
      if (!isMpoConnected()) this.vflState = mpoVflOff
      if (!isMpoConnected() || vflON !== 1) return
      raiseTesterEvent('MPO_VFL_ACTIVE_CHANNEL_STATUS', [channels[this.nextChannel]!])
      this.nextChannel = (this.nextChannel + 1) % channels.length
      this.announceChannelAfter(Math.max(1, onTime || 1) * 1000)
    })
  }

  async startMPOVFLActiveChannelNotification(): Promise<unknown> {
    if (this.vflState.vflON === 1 && !this.stream.isRunning('faultLocator')) {
      this.announceChannelAfter(FIRST_CHANNEL_MS)
    }
    return undefined
  }
  async stopMPOVFLActiveChannelNotification(): Promise<unknown> {
    this.stream.stop('faultLocator')
    return undefined
  }

  // Light source and power meter, channel by channel

  override async getLightSource_WaveLength(): Promise<MpoLightSourceState> {
    const { wavelength, isOn, channel } = this.lightSource
    return answerAfter(READ_MS, {
      lightSource_WaveLength: wavelength,
      lightSource_Mode: isOn,
      lightSource_Channel: channel,
    })
  }
  override async writeLightSource([wavelength = 0, mode = 0, channel = 1]: number[]) {
    await answerAfter(WRITE_MS, undefined)
    this.lightSource = { wavelength, isOn: Number(mode === 1), channel: channel || 1 }
    Mode.IsDemoLSON = mode === 1
  }
  override async writeStopLightSource() {
    await answerAfter(WRITE_MS, undefined)
    this.lightSource.isOn = 0
    Mode.IsDemoLSON = false
  }

  protected override hearLight(): () => number {
    return () => drawWhole(8000, 12_000)
  }
  override async getPowerMeter(): Promise<MpoPowerMeterStatus> {
    const { channel, isOn } = this.powerMeter
    return answerAfter(READ_MS, { powerMeter_Channel: channel, powerMeter_Status: isOn })
  }
  override async getPowerMeter_WaveLength(): Promise<MpoPowerMeterReading> {
    const status = await this.getPowerMeter()
    return { ...status, opam_Gain1: 1, opam_Gain2: 1, adc_Count: 200 }
  }
  override async writePowerMeter([channel = 1, mode = 0]: number[]) {
    await answerAfter(WRITE_MS, undefined)
    this.powerMeter = { channel: channel || 1, isOn: Number(mode === 1) }
    Mode.IsDemoPMON = mode === 1
  }
  override async writeStopPowerMeter() {
    await answerAfter(WRITE_MS, undefined)
    this.powerMeter.isOn = 0
    Mode.IsDemoPMON = false
  }
}
