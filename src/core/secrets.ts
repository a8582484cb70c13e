const REMOVED = '[removed]'

/** Names that a secret has in records, headers and the parameters of an address. */
const names =
  'authorization|[\\w-]*(?:token|passwo?r?d|secret|private_?key|api_?key|access_?key|credentials?|signature)|sharedfodlerurl|code_verifier|sig'

/** What credentials look like, wherever they turn up. */
const patterns: readonly [RegExp, string][] = [
  [/-----BEGIN [A-Z ]+-----.*?(?:-----END [A-Z ]+-----|$)/gs, REMOVED],
  [/\b(Bearer) +[\w.~+/=-]{8,}/gi, `$1 ${REMOVED}`],
  // A job may be called "Basic cabling".
  [/\b(Basic) +(?=\S*(?:[\d=]|[a-z][A-Z]))[\w+/=]{8,}/g, `$1 ${REMOVED}`],
  // A signed token, which tells its kind by its first letters.
  [/\beyJ[\w-]+\.[\w-]+(?:\.[\w-]*)?/g, REMOVED],
  // Of a user, or of an address that lets its holder in.
  [/(:\/\/)[^\s/@"']+@/g, `$1${REMOVED}@`],
  [new RegExp(`(\\\\?"(?:${names})\\\\?" *: *\\\\?")(?:[^"\\\\]|\\\\[^"])+`, 'gi'), `$1${REMOVED}`],
  [
    new RegExp(`((?:(?<![\\w-])(?:${names})|[?&#;](?:key|code))=)[^&#\\s"'|]+`, 'gi'),
    `$1${REMOVED}`,
  ],
]

/** For what others will read: a failed request or a whole record may carry credentials into a text. */
export const withoutSecrets = (text: string): string =>
  patterns.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), text)
