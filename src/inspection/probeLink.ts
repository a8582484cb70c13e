import { type Flow, FlowRunner, type Task } from '../core/flow'
import { LiveValue } from '../core/liveValue'
import { pause } from '../core/pause'
import type { strings } from '../i18n/strings'
import type { LiveVideo } from './liveVideo'
import {
  autoConnectEnabled,
  disconnectOnLeaveEnabled,
  type JoinResult,
  type ProbeNetworks,
  setAutoConnect,
  setDisconnectOnLeave,
  type WifiState,
} from './probeNetworks'

/** Between two looks at the phone's network. */
const LOOK_MS = 400
/** So long can it take until the phone is in the network that it joins. */
const JOIN_MS = 45_000
/** And so long when it says that it is. */
const SWITCH_MS = 10_000
const CHECK_MS = 1000
/** Checks without a video until it counts as lost. */
const MOST_MISSED = 14
/** The user may have left the network on purpose. */
const REJOIN_MS = 60_000

export type LinkRun = 'ready' | 'connecting' | 'disconnecting' | 'disconnected'

/** 'disconnected': by the user, until he connects again. */
export const probeLinkFlow: Flow<LinkRun, 'connect' | 'disconnect' | 'done', 'join' | 'leave'> = {
  ready: {
    connect: { to: 'connecting', effects: ['join'] },
    disconnect: { to: 'disconnecting', effects: ['leave'] },
  },
  connecting: { done: { to: 'ready' }, failure: { to: 'ready' } },
  disconnecting: { done: { to: 'disconnected' }, failure: { to: 'disconnected' } },
  disconnected: { connect: { to: 'connecting', effects: ['join'] } },
}

export const isBusy = (run: LinkRun): boolean => run === 'connecting' || run === 'disconnecting'

/** The name of its text. */
export type LinkNotice = Extract<keyof typeof strings.SummaryAutoTestScreen, `INSPECTION_${string}`>

interface LinkState {
  run: LinkRun
  notice: LinkNotice | null
  /** The probe's network in which the phone is, as far as anybody knows. */
  currentSsid: string | null
  isDialogOpen: boolean
  isScanning: boolean
  /** What the user chooses from. */
  known: readonly string[]
  selected: string | null
  autoConnect: boolean
  disconnectOnLeave: boolean
}

const joinNotices: Record<JoinResult['outcome'], LinkNotice | null> = {
  JOINED: null,
  ALREADY: null,
  DECLINED: 'INSPECTION_JOIN_DECLINED',
  NOT_PERMITTED: 'INSPECTION_JOIN_NOT_PERMITTED',
  BACKGROUNDED: 'INSPECTION_JOIN_BACKGROUNDED',
  FAILED: 'INSPECTION_JOIN_FAILED',
}

/** Between the phone and the probe while the inspection is open. */
export class ProbeLink {
  readonly state = new LiveValue<LinkState>({
    run: 'ready',
    notice: null,
    currentSsid: null,
    isDialogOpen: false,
    isScanning: false,
    known: [],
    selected: null,
    autoConnect: false,
    disconnectOnLeave: true,
  })
  /** To which network the next connect leads. */
  private wanted: string | null = null
  private joining: Promise<unknown> = Promise.resolve()
  private isOpen = false
  private missed = 0
  private rejoinedAt = 0

  constructor(
    private readonly networks: ProbeNetworks,
    private readonly video: LiveVideo,
  ) {}

  private readonly flow = new FlowRunner(probeLinkFlow, {
    state: this.state,
    isBusy,
    effects: {
      join: task => this.join(task),
      leave: task => this.leave(task),
    },
  })

  /** Otherwise the user does it in the phone's settings. */
  get canJoin(): boolean {
    return this.networks.canJoin
  }

  /** Until the answer is called. */
  open(): () => void {
    this.isOpen = true
    void this.prepare()
    const timer = setInterval(() => void this.lookForLoss(), CHECK_MS)
    return () => {
      this.isOpen = false
      clearInterval(timer)
      this.video.stop()
      // The phone may get into the network only now.
      void this.joining.then(() => this.networks.leaveProbeOnExit(this.state.read().currentSsid))
    }
  }

  explain(notice: LinkNotice | null): void {
    this.state.change({ notice })
  }

  /** Says why there is no video. */
  explainMissing(): void {
    this.explain(this.canJoin ? 'INSPECTION_JOIN_FAILED' : 'INSPECTION_MANUAL_JOIN')
  }

  private startVideo(): void {
    const { run } = this.state.read()
    if (this.isOpen && (run === 'ready' || run === 'connecting')) this.video.start()
  }

  private async prepare(): Promise<void> {
    const [known, autoConnect, disconnectOnLeave] = await Promise.all([
      this.networks.knownProbes(),
      autoConnectEnabled(),
      disconnectOnLeaveEnabled(),
    ])
    this.state.change({ known, autoConnect, disconnectOnLeave })
    const wifi = await this.networks.probeWifiState()
    if (this.state.read().run !== 'ready') return
    if (wifi.onProbe || !wifi.readable) this.startVideo()
    if (wifi.onProbe) await this.arrive(wifi)
    else if (!(await this.networks.wifiEnabled())) {
      this.state.change({ notice: 'INSPECTION_WIFI_DISABLED', isDialogOpen: true })
    } else if (autoConnect && this.canJoin) await this.connectToOnlyProbe()
  }

  private async connectToOnlyProbe(): Promise<void> {
    this.state.change({ isDialogOpen: true, isScanning: true })
    const found = await this.networks.scanProbeNetworks()
    this.state.change({ isScanning: false })
    this.offer(found)
    if (found.length === 1) this.connectSelected()
  }

  // What the user does

  openDialog(): void {
    this.state.change({ isDialogOpen: true })
    if (this.canJoin) void this.scan()
    else if (!this.video.state.read().connected) this.explainMissing()
  }

  closeDialog(): void {
    this.state.change({ isDialogOpen: false })
  }

  select(selected: string): void {
    this.state.change({ selected })
  }

  toggleAutoConnect(): void {
    const autoConnect = !this.state.read().autoConnect
    this.state.change({ autoConnect })
    void setAutoConnect(autoConnect)
  }

  toggleDisconnectOnLeave(): void {
    const disconnectOnLeave = !this.state.read().disconnectOnLeave
    this.state.change({ disconnectOnLeave })
    void setDisconnectOnLeave(disconnectOnLeave)
  }

  async scan(): Promise<void> {
    if (this.state.read().isScanning) return
    this.state.change({ isScanning: true })
    if (await this.networks.wifiEnabled()) {
      const [known, found] = await Promise.all([
        this.networks.knownProbes(),
        this.networks.scanProbeNetworks(),
      ])
      this.offer([...new Set([...found, ...known])])
    } else {
      const known = await this.networks.knownProbes()
      this.state.change({ notice: 'INSPECTION_WIFI_DISABLED', known })
    }
    this.state.change({ isScanning: false })
  }

  private offer(known: readonly string[]): void {
    const { selected } = this.state.read()
    const isListed = selected !== null && known.includes(selected)
    this.state.change({ known, selected: isListed ? selected : (known[0] ?? null) })
  }

  connectSelected(): void {
    this.connect(this.state.read().selected)
  }

  /** Without a name: to the last probe, or else to the only one in range. */
  private connect(network: string | null = null): void {
    this.wanted = network
    this.flow.send('connect')
  }

  disconnect(): void {
    this.flow.send('disconnect')
  }

  // What it leads to

  private async join(task: Task<'done' | 'failure'>): Promise<void> {
    this.explain(null)
    if (!(await this.networks.wifiEnabled())) {
      this.explain('INSPECTION_WIFI_DISABLED')
      return task.send('done')
    }
    this.state.change({ isDialogOpen: false })
    const joining = this.reachProbe(this.wanted)
    this.joining = joining.catch(() => {})
    await joining
    task.send('done')
  }

  private async reachProbe(wanted: string | null): Promise<void> {
    const before = await this.networks.probeWifiState()
    // The user may have two probes, and want the other one.
    if (before.onProbe && wanted && before.ssid !== wanted) await this.leaveProbe()
    else if (await this.arrive(before)) return

    // The phone may be there long before it says so.
    let isAnswered = false
    void this.waitForProbe(JOIN_MS, () => isAnswered).then(({ onProbe }) => {
      if (onProbe) this.startVideo()
    })
    const { outcome, detail, ssid } = await this.networks.joinProbe(wanted)
    isAnswered = true
    const isJoined = outcome === 'JOINED' || outcome === 'ALREADY'
    if (!isJoined) {
      console.warn('[InspectionProbe] join failed', { requestedSsid: wanted, outcome, detail })
    }

    const wifi = await this.waitForProbe(isJoined ? SWITCH_MS : 0)
    if (await this.arrive(wifi)) return
    if (isJoined && ssid) await this.networks.rememberProbe(ssid)
    if (!wifi.readable) {
      if (isJoined && ssid) this.state.change({ currentSsid: ssid })
      this.startVideo()
    }
    if (!this.canJoin) this.explain('INSPECTION_MANUAL_JOIN')
    else if (isJoined && wifi.readable) this.explain('INSPECTION_JOIN_NOT_SWITCHED')
    else this.explain(joinNotices[outcome])
  }

  /** Ends at once where nobody can tell. */
  private async waitForProbe(limit: number, isOver = () => !this.isOpen): Promise<WifiState> {
    const end = Date.now() + limit
    for (;;) {
      const wifi = await this.networks.probeWifiState()
      if (wifi.onProbe || !wifi.readable || Date.now() >= end || isOver()) return wifi
      await pause(LOOK_MS)
    }
  }

  /** False when the phone is not in the network of a probe. */
  private async arrive({ ssid, onProbe }: WifiState): Promise<boolean> {
    if (!onProbe || !ssid) return false
    this.state.change({ currentSsid: ssid, selected: ssid, notice: null, isDialogOpen: false })
    this.startVideo()
    await this.networks.rememberProbe(ssid)
    this.state.change({ known: await this.networks.knownProbes() })
    return true
  }

  private async leave(task: Task<'done' | 'failure'>): Promise<void> {
    this.state.change({ notice: null, isDialogOpen: false })
    if (!(await this.leaveProbe())) this.explain('INSPECTION_DISCONNECT_FAILED')
    task.send('done')
  }

  /** False when the phone stays in its network. */
  private async leaveProbe(): Promise<boolean> {
    this.video.stop()
    const isLeft = await this.networks.disconnectProbe(this.state.read().currentSsid)
    if (isLeft) this.state.change({ currentSsid: null })
    return isLeft
  }

  /** Joins the probe again when the phone has gone over to another network. */
  private async lookForLoss(): Promise<void> {
    const { connected, hasCome, isPaused } = this.video.state.read()
    if (connected) {
      this.missed = 0
      if (this.state.read().notice && !this.video.isBehind) this.explain(null)
    }
    // A user who looks at a still picture is not disturbed.
    if (connected || !hasCome || isPaused || ++this.missed < MOST_MISSED) return
    this.missed = 0
    if (Date.now() < this.rejoinedAt + REJOIN_MS) return
    const isElsewhere = async () => {
      const { readable, onProbe } = await this.networks.probeWifiState()
      return readable && !onProbe && this.isOpen
    }
    if (!(await isElsewhere())) return
    await pause(LOOK_MS)
    if (!(await isElsewhere()) || this.state.read().run !== 'ready') return
    this.rejoinedAt = Date.now()
    this.state.change({ currentSsid: null })
    this.connect()
  }
}
