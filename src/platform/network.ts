import { Network as NetworkPlugin } from '@capacitor/network'

export interface Network {
  /** Never rejects. */
  isOnline(): Promise<boolean>
  /** Calls back on each change; the answer removes the subscription. */
  onChange(listener: (isOnline: boolean) => void): () => void
}

export function createBrowserNetwork(): Network {
  return {
    isOnline: async () => navigator.onLine,
    onChange(listener) {
      const tell = () => listener(navigator.onLine)
      addEventListener('online', tell)
      addEventListener('offline', tell)
      return () => {
        removeEventListener('online', tell)
        removeEventListener('offline', tell)
      }
    },
  }
}

export function createCapacitorNetwork(): Network {
  return {
    isOnline: () =>
      NetworkPlugin.getStatus().then(
        ({ connected }) => connected,
        () => navigator.onLine,
      ),
    onChange(listener) {
      const handle = NetworkPlugin.addListener('networkStatusChange', ({ connected }) =>
        listener(connected),
      )
      return () => void handle.then(({ remove }) => remove())
    },
  }
}
