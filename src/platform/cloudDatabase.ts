/*
 * Hands out document stores for cloud projects. Each call on a store checks the project, loads the
 * Firestore module and looks up the project's database, so nothing is opened before the first use.
 */
import {
  CloudDatabaseError,
  type DocumentStore,
  guardStore,
  type PlainStore,
} from './documentStore'
import type { CloudProject } from './firestore'
import type { Network } from './network'

export interface CloudDatabase {
  /** The same each time. */
  open(project: CloudProject): DocumentStore
}

export function createCloudDatabase(network: Network): CloudDatabase {
  const opened = new Map<string, PlainStore>()
  return {
    open: project =>
      guardStore(network, async () => {
        if (!project.id) throw new CloudDatabaseError('no-project')
        const { openFirestore } = await import('./firestore')
        const key = Object.values(project).join()
        // No await stands between this lookup and the set below, so calls that overlap cannot open
        // one project twice.
        const store = opened.get(key) ?? openFirestore(project)
        opened.set(key, store)
        return store
      }),
  }
}
