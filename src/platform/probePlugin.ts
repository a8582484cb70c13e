import { type PermissionState, type PluginListenerHandle, registerPlugin } from '@capacitor/core'

/** The way to a probe that has a Wi-Fi network of its own: our own plugin, `ProbePlugin.java`. */
export interface ProbePlugin {
  isWifiOn(): Promise<{ isOn: boolean }>
  /** The names of all networks in range. */
  networks(): Promise<{ names: string[] }>
  /** The system asks the user. It tells a refusal and a probe out of range in the same way. */
  join(options: { ssid: string }): Promise<{ isJoined: boolean }>
  leave(): Promise<void>
  /** Begins to read from an address in the joined network. Each connection has an id, and is closed in the end. */
  open(options: { id: string; url: string }): Promise<{ status: number; type?: string }>
  /** What has come since the last time, at least a byte; nothing once it has ended. */
  read(options: { id: string }): Promise<{ bytes?: string }>
  close(options: { id: string }): Promise<void>
  requestPermissions(): Promise<{ location: PermissionState }>
  /** The phone has lost the network. */
  addListener(event: 'left', listener: () => void): Promise<PluginListenerHandle>
}

export const Probe = registerPlugin<ProbePlugin>('Probe')
