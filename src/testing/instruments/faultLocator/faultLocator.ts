import { LogCategory, ProfileType } from '../../../core/constants'
import { CurrentProfile } from '../../../core/currentProfile'
import { LiveValue } from '../../../core/liveValue'
import { logError, logInfo, toJson } from '../../../core/log'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { onTesterEvent } from '../../../drivers/testerEvents'
import { type MpoVflState, mpoVflOff } from '../../../packets/mpo'
import { clearMPOWiremapStatus } from '../../../tester/wiremapWatch'
import { channelList } from '../channels'
import { type Instrument, InstrumentRun } from '../instrumentRun'

const ON = 1
const MOST_SECONDS = 60

const log = (text: string): void => logInfo(text, LogCategory.BLECOMMUNICATION)
const logFailure = (text: string, error: unknown): void =>
  logError(`${text} | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)

/** Why a duration cannot be used, as the key of a text. */
export function findDurationFault(duration: string) {
  if (duration === '') return 'DURATIONREQUIRED'
  return Number(duration) > MOST_SECONDS ? 'DURATIONRANGEERROR' : undefined
}

/** One channel is lit until it is stopped, several take turns. */
export const needsDuration = (channels: readonly number[]): boolean => channels.length > 1

/** The red laser of an MPO tester. It shows where a fiber ends, and where it is broken. */
export class FaultLocator {
  /** Seconds that each of several channels is lit, as typed. */
  readonly duration = new LiveValue('1')
  /** Which channel is lit now, as the tester has said. */
  readonly activeChannel = new LiveValue<number | null>(null)
  /** Its choice are the channels that it lights, in rising order. */
  readonly instrument: InstrumentRun<readonly number[]>

  /** `known` is what the tester has just said, if anybody has asked it. */
  constructor(private known: MpoVflState | undefined) {
    const commands: Instrument<readonly number[]> = {
      isLaser: true,
      ask: async (_, step) => {
        const state = await step(DeviceManagerProxy().getVFL())
        if (typeof state !== 'object' || !state) throw new Error('It lights no single channels')
        return this.readRunning(state)
      },
      start: channels => this.start(channels),
      stop: async () => {
        await this.write(mpoVflOff)
        log('MPO VFL stopped')
      },
      onRunning: running => {
        if (running === null) this.activeChannel.set(null)
        // The tester reads no fibers meanwhile: what it has seen last may be of a cable that is gone.
        else clearMPOWiremapStatus('The fault locator is on')
      },
    }
    this.instrument = new InstrumentRun(commands, [])
  }

  /** While a tester is connected; answers with the end of it. The laser goes on. */
  open(): () => void {
    const { known } = this
    this.known = undefined
    if (known) this.instrument.begin(this.readRunning(known))
    else this.instrument.enter()
    const unfollow = CurrentProfile.ProfileType === ProfileType.MPOF ? this.followChannel() : null
    return () => {
      unfollow?.()
      this.instrument.leave()
      this.activeChannel.set(null)
    }
  }

  get canStart(): boolean {
    const { choice } = this.instrument.state.read()
    return choice.length > 0 && !(needsDuration(choice) && findDurationFault(this.duration.read()))
  }

  press(): void {
    if (this.instrument.state.read().running !== null || this.canStart) this.instrument.press()
  }

  choose(channels: readonly number[]): void {
    if (this.instrument.state.read().running !== null) return
    this.instrument.choose([...channels].sort((one, other) => one - other))
  }

  toggle(channel: number): void {
    const { choice } = this.instrument.state.read()
    const isChosen = choice.includes(channel)
    this.choose(isChosen ? choice.filter(other => other !== channel) : [...choice, channel])
  }

  typeDuration(text: string): void {
    if (/^\d*$/.test(text)) this.duration.set(text)
  }

  private readRunning({ vflON, onTime, numChannels, channels }: MpoVflState) {
    if (vflON !== ON) return null
    this.duration.set(String(onTime))
    return channels.slice(0, numChannels)
  }

  private async start(channels: readonly number[]): Promise<void> {
    // The tester may name the lit channel before it has answered.
    this.activeChannel.set(null)
    const onTime = needsDuration(channels) ? Number(this.duration.read()) || 1 : 1
    await this.write({
      vflON: ON,
      onTime,
      numChannels: channels.length,
      channels: [...channels],
    })
    log('MPO VFL started')
  }

  private async write(state: MpoVflState): Promise<void> {
    const tester = DeviceManagerProxy()
    if (!tester.writeVFL_MPO) throw new Error('It lights no single channels')
    await tester.writeVFL_MPO(state)
  }

  private followChannel(): () => void {
    // Of this tester: the next one may be of another kind.
    const { startMPOVFLActiveChannelNotification, stopMPOVFLActiveChannelNotification } =
      DeviceManagerProxy()
    const subscription = onTesterEvent('MPO_VFL_ACTIVE_CHANNEL_STATUS', bytes => this.hear(bytes))
    startMPOVFLActiveChannelNotification?.().then(
      () => log('MPO VFL active-channel notification started | 770C'),
      error => logFailure('ERROR START MPO VFL ACTIVE CHANNEL NOTIFICATION:', error),
    )
    return () => {
      subscription.remove()
      stopMPOVFLActiveChannelNotification?.().then(
        () => log('MPO VFL active-channel notification stopped | 770C'),
        // The tester may be gone already.
        error => logFailure('ERROR STOP MPO VFL ACTIVE CHANNEL NOTIFICATION:', error),
      )
    }
  }

  private hear(bytes: readonly number[]): void {
    const { run, running, choice } = this.instrument.state.read()
    const isOn = running !== null || run === 'starting'
    const [channel = 0] = bytes
    const isLit = isOn && channelList().includes(channel) && choice.includes(channel)
    log(`MPO VFL active channel notification | payload:${toJson(bytes)} | isLit:${isLit}`)
    if (isLit) this.activeChannel.set(channel)
  }
}
