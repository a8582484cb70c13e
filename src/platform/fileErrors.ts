/**
 * Builds the errors of the file operations: each message opens with an errno name, by which the
 * tests tell them apart, and ends with the path.
 */
export const fileError = {
  missing: (path: string) => new Error(`ENOENT: no such file or folder, '${path}'`),
  exists: (path: string) => new Error(`EEXIST: file or folder already exists, '${path}'`),
  isFolder: (path: string) => new Error(`EISDIR: the path is a folder, '${path}'`),
  notFolder: (path: string) => new Error(`ENOTDIR: the path is not a folder, '${path}'`),
  nameTooLong: (path: string) => new Error(`ENAMETOOLONG: a name is too long, '${path}'`),
  intoItself: (path: string) => new Error(`EINVAL: the target lies in the source, '${path}'`),
}
