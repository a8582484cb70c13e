/** Subscribers to one event. */
export class Listeners<Arguments extends unknown[]> {
  private readonly listeners = new Set<{ call: (...args: Arguments) => unknown }>()

  /** Answers with the function that removes the subscription. */
  add(call: (...args: Arguments) => unknown): () => void {
    const subscription = { call }
    this.listeners.add(subscription)
    return () => void this.listeners.delete(subscription)
  }

  call(...args: Arguments): void {
    for (const listener of [...this.listeners]) listener.call(...args)
  }

  /** Stops at the first that answers true, and tells whether there was one. */
  askNewestFirst(...args: Arguments): boolean {
    return [...this.listeners].reverse().some(listener => listener.call(...args) === true)
  }
}
