import { Preferences } from '@capacitor/preferences'
import type { ValueChanges, ValueTable } from './valueTable'
import type { Ask } from './workerCalls'

export interface KeyValueStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

const LEFT_BEHIND = 'unsavedValues'

/**
 * A worker ends with its page and leaves undone what it was asked last. While the page is hidden, as
 * it is before it ends, unanswered changes are therefore also kept where the page itself can write,
 * for the next start.
 */
class UnansweredChanges {
  private readonly all = new Set<ValueChanges>()
  private isKept = false

  constructor() {
    document.addEventListener('visibilitychange', () => this.keep())
  }

  /** Call it again when the changes have grown. */
  add(changes: ValueChanges): void {
    this.all.add(changes)
    this.keep()
  }

  delete(changes: ValueChanges): void {
    this.all.delete(changes)
    if (this.isKept && this.all.size === 0) this.forget()
  }

  /** What an earlier page left behind. */
  takeOver(): ValueChanges[] {
    const kept: ValueChanges[] = JSON.parse(localStorage.getItem(LEFT_BEHIND) ?? '[]')
    this.isKept = kept.length > 0
    return kept
  }

  private keep(): void {
    if (document.visibilityState === 'visible' || this.all.size === 0) return
    this.isKept = true
    try {
      localStorage.setItem(LEFT_BEHIND, JSON.stringify([...this.all]))
    } catch (error) {
      console.warn('Settings may be lost when the page ends now', error)
    }
  }

  private forget(): void {
    this.isKept = false
    localStorage.removeItem(LEFT_BEHIND)
  }
}

export function createBrowserKeyValue(ask: Ask<ValueTable>): KeyValueStore {
  const unanswered = new UnansweredChanges()
  let next: { changes: ValueChanges; written: Promise<void> } | undefined

  /** What is set at the same moment is written together. */
  function change(key: string, value: string | null): Promise<void> {
    if (!next) {
      const changes: ValueChanges = { setAt: Date.now(), values: {} }
      const written = Promise.resolve().then(() => {
        next = undefined
        return ask('set', changes).finally(() => unanswered.delete(changes))
      })
      next = { changes, written }
    }
    next.changes.values[key] = value
    unanswered.add(next.changes)
    return next.written
  }

  for (const changes of unanswered.takeOver()) {
    unanswered.add(changes)
    // What fails stays with the others for another start.
    void ask('setLate', changes).then(
      () => unanswered.delete(changes),
      error => console.error('Settings of the last run are not saved yet', error),
    )
  }

  return {
    async get(key) {
      await next?.written.catch(() => {})
      return ask('get', key)
    },
    set: change,
    remove: key => change(key, null),
  }
}

export function createCapacitorKeyValue(): KeyValueStore {
  return {
    get: async key => (await Preferences.get({ key })).value,
    set: (key, value) => Preferences.set({ key, value }),
    remove: key => Preferences.remove({ key }),
  }
}
