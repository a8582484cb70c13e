import {
  CloudDatabaseError,
  type DocumentStore,
  guardStore,
  type PlainStore,
} from './documentStore'
import type { CloudProject } from './firestore'
import type { Network } from './network'

export interface CloudDatabase {
  open(project: CloudProject): DocumentStore
}

export const createCloudDatabase = (network: Network): CloudDatabase => ({
  open({ id, apiKey, emulator }) {
    let store: PlainStore | undefined
    return guardStore(network, async () => {
      if (!id) throw new CloudDatabaseError('no-project')
      const { openFirestore } = await import('./firestore')
      store ??= openFirestore({ id, apiKey, emulator })
      return store
    })
  },
})
