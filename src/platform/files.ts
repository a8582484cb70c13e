export interface FileEntry {
  /** Last part of the path. */
  name: string
  path: string
  /** Bytes; 0 for a folder. */
  size: number
  /** Milliseconds since the epoch. */
  modifiedAt: number
  isFolder: boolean
}

/** One of several changes that are made together. */
export type FileChange =
  | { write: string; content: string | Uint8Array }
  | { move: string; to: string }
  | { remove: string }

/**
 * The app's private documents folder. Paths are relative to it, with "/" between the parts;
 * empty parts are ignored, so "/Projects" and "Projects" name the same folder.
 * A missing file or folder rejects with "ENOENT" in the message, a path with "." or ".." for a part
 * with "EINVAL".
 */
export interface Files {
  exists(path: string): Promise<boolean>
  readText(path: string): Promise<string>
  /** All of a file, or a part; less than was asked for where the file ends. */
  readBytes(path: string, start?: number, length?: number): Promise<Uint8Array>
  /** Atomic: a reader sees the old content or the new. Creates missing folders. */
  write(path: string, content: string | Uint8Array): Promise<void>
  /**
   * Adds to the end of a file, which must be there. An app that ends meanwhile may leave a part of the
   * content: make a long file where nobody looks for it, and move it when it is whole.
   */
  append(path: string, content: Uint8Array): Promise<void>
  /** Creates every missing level; an existing folder is no error. */
  makeFolder(path: string): Promise<void>
  /** Entries of a folder by name; never loads contents. */
  list(path: string): Promise<FileEntry[]>
  /**
   * Moves a file or a folder with all in it, and creates missing folders. An existing target rejects
   * with "EEXIST".
   */
  move(from: string, to: string): Promise<void>
  /**
   * Copies a file or a folder with all in it, and creates missing folders. A file replaces an
   * existing file; any other existing target rejects with "EEXIST".
   */
  copy(from: string, to: string): Promise<void>
  /** Deletes a file, or a folder with all in it. The root itself cannot be deleted. */
  remove(path: string): Promise<void>
  /**
   * Makes changes in their order, each as by its own operation, but all of them or none: after a
   * failure, and after the app has ended in between.
   */
  apply(changes: readonly FileChange[]): Promise<void>
  /**
   * Makes sure that there is room for what the app writes next. False when the disk is full: then
   * writes will fail.
   */
  keepRoom(): Promise<boolean>
  /**
   * Lets the changes under way end, and has all others wait until the work has ended. The work makes its
   * own through the files that it is given; it would wait for itself through any others.
   */
  alone<T>(work: (files: Files) => Promise<T>): Promise<T>
}
