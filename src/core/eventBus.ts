type Listener = (payload: unknown) => void

export interface Subscription {
  remove(): void
}

/** In-process events by name. A listener that throws does not keep the others from hearing. */
class EventBus {
  private readonly listeners = new Map<string, Set<Listener>>()

  addListener<T>(event: string, listener: (payload: T) => void): Subscription {
    const entry: Listener = payload => listener(payload as T)
    const entries = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, entries.add(entry))
    return { remove: () => void entries.delete(entry) }
  }

  emit(event: string, payload?: unknown): void {
    for (const listener of [...(this.listeners.get(event) ?? [])]) {
      try {
        listener(payload)
      } catch (error) {
        console.error(`A listener of "${event}" failed`, error)
      }
    }
  }
}

/** The app's events: what testers say, as the drivers name it. */
export const appEvents = new EventBus()
