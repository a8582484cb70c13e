// The networks of probes: how the phone gets into one, and which ones it was in.
import { messageOf } from '../core/log'
import { platform } from '../platform/platform'
import type { JoinOutcome, ProbeWifi } from '../platform/probe'

/** How the names of all probes begin. */
const PROBE_SSID_PREFIXES = ['TCH_', 'PFI_']

export const isProbeSsid = (name: unknown): name is string =>
  typeof name === 'string' && PROBE_SSID_PREFIXES.some(prefix => name.startsWith(prefix))

// What is remembered

const LAST = '@fiberProbe.lastSsid'
const KNOWN = '@fiberProbe.knownSsids'
const AUTO_CONNECT = '@fiberProbe.autoConnect'
const DISCONNECT_ON_LEAVE = '@fiberProbe.disconnectOnLeave'
const MOST_KNOWN = 8

const read = (key: string): Promise<string | null> => platform.keyValue.get(key).catch(() => null)

async function readFlag(key: string, absent: boolean): Promise<boolean> {
  const text = await read(key)
  return text === null ? absent : text === 'true'
}

async function writeFlag(key: string, value: boolean): Promise<void> {
  // The user sees his choice until he leaves the screen, and can make it again.
  await platform.keyValue.set(key, String(value)).catch(() => {})
}

export const autoConnectEnabled = (): Promise<boolean> => readFlag(AUTO_CONNECT, false)
export const setAutoConnect = (isOn: boolean): Promise<void> => writeFlag(AUTO_CONNECT, isOn)
export const disconnectOnLeaveEnabled = (): Promise<boolean> => readFlag(DISCONNECT_ON_LEAVE, true)
export const setDisconnectOnLeave = (isOn: boolean): Promise<void> =>
  writeFlag(DISCONNECT_ON_LEAVE, isOn)

export interface ProbeMemory {
  lastProbeSsid(): Promise<string | null>
  /** The last one first. */
  knownProbes(): Promise<string[]>
  /** False when it cannot be stored, or is no probe's. */
  rememberProbe(ssid: string): Promise<boolean>
}

export const phoneMemory: ProbeMemory = {
  async lastProbeSsid() {
    const name = await read(LAST)
    return isProbeSsid(name) ? name : null
  },
  async knownProbes() {
    try {
      const names: unknown = JSON.parse((await read(KNOWN)) ?? '[]')
      return Array.isArray(names) ? names.filter(isProbeSsid) : []
    } catch {
      return []
    }
  },
  async rememberProbe(ssid) {
    if (!isProbeSsid(ssid)) return false
    const others = (await phoneMemory.knownProbes()).filter(name => name !== ssid)
    const known = JSON.stringify([ssid, ...others].slice(0, MOST_KNOWN))
    const { keyValue } = platform
    return Promise.all([keyValue.set(LAST, ssid), keyValue.set(KNOWN, known)]).then(
      () => true,
      () => false,
    )
  },
}

// The phone's way into them

export interface WifiState {
  ssid: string | null
  /** The phone is in the network of a probe. */
  onProbe: boolean
  /** Nobody can tell otherwise, as in a browser. */
  readable: boolean
}

export interface JoinResult {
  outcome: JoinOutcome | 'FAILED'
  detail: string
  /** The one that was tried. */
  ssid?: string
}

/** Nothing here rejects: each answer says what is known. */
export class ProbeNetworks {
  constructor(
    private readonly wifi: ProbeWifi | undefined,
    private readonly memory: ProbeMemory = phoneMemory,
  ) {}

  /** Otherwise the user joins them in the phone's settings, and leaves them there. */
  get canJoin(): boolean {
    return this.wifi !== undefined
  }

  readonly knownProbes = (): Promise<string[]> => this.memory.knownProbes()
  readonly rememberProbe = (ssid: string): Promise<boolean> => this.memory.rememberProbe(ssid)

  /** True where nobody can tell. */
  async wifiEnabled(): Promise<boolean> {
    return (await this.wifi?.isOn().catch(() => true)) ?? true
  }

  async scanProbeNetworks(): Promise<string[]> {
    const names = (await this.wifi?.findNetworks().catch(() => [])) ?? []
    return names.filter(isProbeSsid)
  }

  async probeWifiState(): Promise<WifiState> {
    if (this.wifi) {
      try {
        const ssid = (await this.wifi.currentWifi()) ?? null
        return { ssid, onProbe: isProbeSsid(ssid), readable: true }
      } catch {
        // As in a browser.
      }
    }
    return { ssid: null, onProbe: false, readable: false }
  }

  /** Without a name: the last one, or else the only one in range. */
  async joinProbe(name?: string | null): Promise<JoinResult> {
    if (!this.wifi) return { outcome: 'NOT_PERMITTED', detail: 'Only the user can join networks' }
    let ssid = name || (await this.memory.lastProbeSsid())
    if (!ssid) {
      const found = await this.scanProbeNetworks()
      if (found.length !== 1) {
        const detail = found.length ? 'Select a probe from the list' : 'No inspection probe found'
        return { outcome: 'FAILED', detail }
      }
      ssid = found[0]!
    }
    if (!isProbeSsid(ssid)) return { outcome: 'FAILED', detail: 'Not a probe SSID', ssid }
    try {
      return { outcome: await this.wifi.join(ssid), detail: '', ssid }
    } catch (error) {
      return { outcome: 'FAILED', detail: messageOf(error), ssid }
    }
  }

  /** Without a name: the last one. False when the phone stays in it. */
  async disconnectProbe(name?: string | null): Promise<boolean> {
    if (!this.wifi) return true
    const ssid = name || (await this.memory.lastProbeSsid())
    return isProbeSsid(ssid) && this.wifi.leave(ssid).catch(() => false)
  }

  /** Only if the user wishes it. */
  async leaveProbeOnExit(name: string | null): Promise<boolean> {
    return (await disconnectOnLeaveEnabled()) && this.disconnectProbe(name)
  }
}
