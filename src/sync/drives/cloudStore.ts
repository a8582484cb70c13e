/** A file or a folder in the organisation's drive. */
export interface CloudItem {
  id: string
  name: string
  folder: boolean
  parent?: string
  /** Another text after each change of the file. A folder's says nothing about what lies in it. */
  tag: string
  /** Google Drive only, outside of shared drives: the e-mail address of the account that owns it. */
  owner?: string
  /** The shared drive that it lies in, if any. */
  sharedDrive?: string
}

/** What changed in a drive since it was last asked. */
export interface CloudChanges {
  items: CloudItem[]
  /** Ids of what was deleted, binned, or can't be seen any more. What lay in a folder goes with it, untold. */
  removed: string[]
  /** For the next time. */
  token: string
}

/** All that the app asks of a drive. Each verb rejects with a `CloudError` and nothing else. */
export interface CloudStore {
  /**
   * What lies in a folder, without the drive's bin: every page, names compared exactly, oldest first. So
   * all phones take the same one of several that share a name.
   */
  list(parent: string, want?: { name?: string; folder?: boolean }): Promise<CloudItem[]>
  item(id: string): Promise<CloudItem>
  read(id: string): Promise<string>
  /** Replaces the file of that name, else makes it. */
  write(parent: string, name: string, text: string): Promise<CloudItem>
  /** The folder that is there, else a new one. */
  makeFolder(parent: string, name: string): Promise<CloudItem>
  rename(id: string, name: string): Promise<CloudItem>
  move(id: string, parent: string): Promise<CloudItem>
  /** Files only. */
  copy(id: string, parent: string, name?: string): Promise<CloudItem>
  /** Into the drive's own bin. What is gone already counts as done. */
  remove(id: string): Promise<void>
  /** Without a token: nothing but the token to begin with. Rejects with "gone" when it is too old. */
  changes(token?: string): Promise<CloudChanges>
}

/**
 * - `offline`: no answer. What was asked for may have happened all the same.
 * - `signedOut`: the drive knows neither token nor account any more.
 * - `busy`: still too many requests after several patient tries.
 * - `clock`: the phone's own clock is wrong, and the drive lets it in only with the right time.
 * - `refused`: this account may not do that, or the drive takes no such name.
 * - `gone`: not there, or not shown to this account.
 * - `taken`: something else has that name.
 * - `full`: no space left, or none for this account.
 * - `broken`: anything else.
 */
export type CloudFailure =
  'offline' | 'signedOut' | 'clock' | 'busy' | 'refused' | 'gone' | 'taken' | 'full' | 'broken'

export class CloudError extends Error {
  constructor(
    readonly kind: CloudFailure,
    message: string,
  ) {
    super(message)
    this.name = 'CloudError'
  }
}

/** The drive takes no such name. */
export class NameRefused extends CloudError {
  constructor(message: string) {
    super('refused', message)
  }
}
