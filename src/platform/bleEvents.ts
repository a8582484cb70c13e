import type { BleEvents, BleListener } from './bleCentral'

/** The listeners of one central. */
export class BleEventSource {
  private readonly listeners: { [E in keyof BleEvents]: Set<BleListener<E>> } = {
    discover: new Set(),
    scanStop: new Set(),
    disconnect: new Set(),
    update: new Set(),
  }

  on<E extends keyof BleEvents>(event: E, listener: BleListener<E>): () => void {
    this.listeners[event].add(listener)
    return () => void this.listeners[event].delete(listener)
  }

  emit<E extends keyof BleEvents>(event: E, detail: BleEvents[E]): void {
    for (const listener of [...this.listeners[event]]) listener(detail)
  }
}
