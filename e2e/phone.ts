import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { createFakeFilesystem } from '../src/platform/standIns/fakeFilesystem'

type Method = (options: never) => Promise<unknown>
export type Plugin = Record<string, Method>

/** What the Android shell runs first in each page, and the plugins that it tells of. */
const bridge = readFileSync(
  'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  'utf8',
)

/** A phone whose plugins are played by this process. It outlives the app. */
export class Phone {
  private page!: Page
  /** The page's ids of those who listen, by plugin and event. */
  private readonly listeners = new Map<string, string>()
  readonly disk = createFakeFilesystem()
  readonly settings = new Map<string, string>()
  /** What the app has asked of the phone, and is not played here. */
  readonly missing: string[] = []
  private readonly plugins: Record<string, Plugin> = {
    Filesystem: this.disk as unknown as Plugin,
    Phone: {
      sync: this.disk.sync,
      seal: async ({ text }: { text: string }) => ({ sealed: btoa(text) }),
      unseal: async ({ sealed }: { sealed: string }) => ({ text: atob(sealed) }),
      checkPermissions: async () => ({ camera: 'granted', notifications: 'granted' }),
      requestPermissions: async () => ({ camera: 'granted', notifications: 'granted' }),
    },
    Probe: { isWifiOn: async () => ({ isOn: true }) },
    Preferences: {
      get: async ({ key }: { key: string }) => ({ value: this.settings.get(key) ?? null }),
      set: async ({ key, value }: { key: string; value: string }) =>
        void this.settings.set(key, value),
      remove: async ({ key }: { key: string }) => void this.settings.delete(key),
    },
    App: { getInfo: async () => ({ id: 'app.marvex', build: '7', name: 'Marvex', version: '5' }) },
    Device: {
      getInfo: async () => ({
        platform: 'android',
        operatingSystem: 'android',
        osVersion: '15',
        manufacturer: 'Test',
        model: 'Phone',
        isVirtual: true,
      }),
      getId: async () => ({ identifier: 'phone' }),
      getLanguageTag: async () => ({ value: 'en-US' }),
      getBatteryInfo: async () => ({ batteryLevel: 1, isCharging: false }),
    },
    Network: { getStatus: async () => ({ connected: true, connectionType: 'wifi' }) },
    Geolocation: {
      checkPermissions: async () => ({ location: 'granted', coarseLocation: 'granted' }),
      requestPermissions: async () => ({ location: 'granted', coarseLocation: 'granted' }),
      getCurrentPosition: async () => ({ coords: { latitude: 47.4, longitude: 8.5, accuracy: 9 } }),
    },
    BluetoothLe: {
      initialize: async () => {},
      isEnabled: async () => ({ value: true }),
      startEnabledNotifications: async () => {},
      requestLEScan: async () => {},
      stopLEScan: async () => {},
    },
    AppUpdate: {
      getAppUpdateInfo: () => Promise.reject(new Error('The app did not come from the shop')),
    },
  }

  /** `methods` take the place of this phone's own, or stand beside them. */
  constructor(methods: Record<string, Plugin> = {}) {
    for (const [name, plugin] of Object.entries(methods)) Object.assign(this.plugins[name]!, plugin)
  }

  /** For `openApp`: makes the page one of the Android shell. */
  readonly prepare = async (page: Page): Promise<void> => {
    this.page = page
    await page.exposeFunction('callPhone', this.answer)
    const headers = Object.entries(this.plugins).map(([name, methods]) => ({
      name,
      methods: [
        { name: 'addListener' },
        { name: 'removeListener' },
        ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' })),
      ],
    }))
    await page.addInitScript(`
      androidBridge = {
        postMessage: call => callPhone(call).then(data => data && androidBridge.onmessage({ data })),
      }
      Capacitor = { Plugins: {}, PluginHeaders: ${JSON.stringify(headers)} }
      ${bridge}`)
  }

  /** A plugin tells of something by itself. */
  async tell(plugin: string, event: string, data: object = {}): Promise<void> {
    const callbackId = this.listeners.get(`${plugin} ${event}`)
    if (!callbackId) return
    const message = JSON.stringify({ callbackId, success: true, save: true, data })
    const telling = `androidBridge.onmessage({ data: ${JSON.stringify(message)} })`
    // The page may be closed by now.
    await this.page.evaluate(telling).catch(() => {})
  }

  private readonly answer = async (text: string): Promise<string | undefined> => {
    const { callbackId, pluginId, methodName, options } = JSON.parse(text)
    if (methodName === 'addListener') {
      this.listeners.set(`${pluginId} ${options.eventName}`, callbackId)
    }
    if (/^(add|remove)Listener$/.test(methodName)) return undefined
    const method = this.plugins[pluginId]?.[methodName]
    try {
      if (!method) this.missing.push(`${pluginId}.${methodName}`)
      return JSON.stringify({ callbackId, success: true, data: await method?.(options as never) })
    } catch (error) {
      const { message, code } = error as { message: string; code?: string }
      return JSON.stringify({ callbackId, success: false, error: { message, code } })
    }
  }
}
