import { Preferences } from '@capacitor/preferences'
import { openSettings } from './settingsDatabase'

export interface KeyValueStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

export function createBrowserKeyValue(): KeyValueStore {
  const settings = openSettings()
  return {
    async get(key) {
      return (await (await settings).get('values', key)) ?? null
    },
    async set(key, value) {
      await (await settings).put('values', value, key)
    },
    async remove(key) {
      await (await settings).delete('values', key)
    },
  }
}

export function createCapacitorKeyValue(): KeyValueStore {
  return {
    get: async key => (await Preferences.get({ key })).value,
    set: (key, value) => Preferences.set({ key, value }),
    remove: key => Preferences.remove({ key }),
  }
}
