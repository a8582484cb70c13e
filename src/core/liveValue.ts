import { useSelected } from './useSelected'

/** The state of a long interaction, which goes on without a screen while widgets follow it. */
export class LiveValue<T> {
  private readonly readers = new Set<() => void>()

  constructor(private value: T) {}

  readonly read = (): T => this.value

  readonly set = (value: T): void => {
    this.value = value
    for (const reader of this.readers) reader()
  }

  readonly change = (changes: Partial<T>): void => this.set({ ...this.value, ...changes })

  readonly subscribe = (reader: () => void): (() => void) => {
    this.readers.add(reader)
    return () => this.readers.delete(reader)
  }
}

/** One part of the state; the widget redraws only when that part changes. */
export const useLiveValue = <T, S = T>(
  live: LiveValue<T>,
  select: (value: T) => S = value => value as unknown as S,
): S => useSelected(live.subscribe, live.read, select)
