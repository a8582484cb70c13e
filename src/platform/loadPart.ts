const loading = new Map<string, Promise<void>>()

/** What came with the page itself. */
const isThere = (address: string): boolean =>
  [...document.querySelectorAll<HTMLScriptElement & HTMLLinkElement>('script[src], link')].some(
    ({ src, href }) => (src || href) === address,
  )

/** A dead network would leave the user waiting for minutes. */
const LIMIT_MS = 20_000

async function check(address: string): Promise<void> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(LIMIT_MS) })
  // A network that asks for a log-in answers everything with its own page, and so do some hosts.
  const isPage = answer.headers.get('content-type')?.includes('html')
  if (!answer.ok || isPage) throw new Error(`Not loaded: ${address}`)
  await answer.arrayBuffer()
}

async function load(address: string): Promise<void> {
  // The service worker has a copy of all files.
  if (!navigator.serviceWorker?.controller) await check(address)
  const isStyle = address.endsWith('.css')
  const link = document.createElement('link')
  link.rel = isStyle ? 'stylesheet' : 'modulepreload'
  link.href = address
  document.head.append(link)
  if (!isStyle) return
  await new Promise((resolve, reject) => {
    link.onload = resolve
    link.onerror = () => {
      link.remove()
      reject(new Error(`Not loaded: ${address}`))
    }
  })
}

function loadOnce(address: string): Promise<void> {
  const known = loading.get(address)
  if (known) return known
  const request = isThere(address) ? Promise.resolve() : load(address)
  loading.set(address, request)
  request.catch(() => loading.delete(address))
  return request
}

/**
 * Imports a part of the app that is loaded when it is first needed. A browser never again asks for a
 * module that it once failed to import, so all files of the part are fetched before: then a part that
 * could not be had can be asked for again. The build puts this around each such import.
 */
export async function loadPart<T>(
  importPart: () => Promise<T>,
  files: readonly string[] = [],
  importer?: string,
): Promise<T> {
  await Promise.all(files.map(file => loadOnce(new URL(file, importer).href)))
  return importPart()
}
