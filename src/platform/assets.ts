/** Files shipped with the app, read only. Paths are relative to the asset folder. */
export interface Assets {
  /** Names of the files and folders directly in the folder; empty for a missing one. */
  list(folder: string): Promise<string[]>
  /** Rejects with "ENOENT" in the message when the asset is missing. */
  readText(path: string): Promise<string>
  readBytes(path: string): Promise<Uint8Array>
  /** Address for an image, a sound or a link. */
  url(path: string): string
}
