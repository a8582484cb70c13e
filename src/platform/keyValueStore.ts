import { Preferences } from '@capacitor/preferences'
import { openSettings } from './settingsDatabase'

export interface KeyValueStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

export function createBrowserKeyValue(): KeyValueStore {
  let next: { values: Map<string, string>; written: Promise<void> } | undefined

  async function beginWriting() {
    try {
      return (await openSettings()).transaction('values', 'readwrite')
    } finally {
      next = undefined
    }
  }

  async function write(values: Map<string, string>): Promise<void> {
    const writing = await beginWriting()
    const puts = [...values].map(([key, value]) => writing.store.put(value, key))
    // Left to itself it would end only after an answer that a closing page never gets.
    writing.commit()
    await Promise.all([...puts, writing.done])
  }

  return {
    async get(key) {
      return (await (await openSettings()).get('values', key)) ?? null
    },
    /** What is set at the same moment is written together: a closing page ends one write, not ten. */
    set(key, value) {
      if (!next) {
        const values = new Map<string, string>()
        next = { values, written: write(values) }
      }
      next.values.set(key, value)
      return next.written
    },
    async remove(key) {
      await (await openSettings()).delete('values', key)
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
