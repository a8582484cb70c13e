// Serves the app from the browser's own copy. The build puts `files` in front of this text: the
// content hash of each file of the build by its path, `late`, those that come after the others, and
// `chosen`, of which only those come that the user has chosen.
/* global files, late, chosen */

const storage = caches.open('app')
const root = new URL('./', location.href).href

/** A changed file has another address, so an update fetches only what changed. */
function address(path) {
  // Some hosts answer for "index.html" with a redirect, which browsers refuse as a copy of the page.
  const place = path === 'index.html' ? '' : path.split('/').map(encodeURIComponent).join('/')
  return `${root}${place}?${files[path]}`
}

async function fetchMissing(paths) {
  const cache = await storage
  const known = new Set((await cache.keys()).map(request => request.url))
  const missing = paths.filter(path => !known.has(address(path)))
  await Promise.all(missing.map(path => cache.add(address(path))))
}

/** A file of the build has its hash in its name, so that of another version is called otherwise. */
const nameOf = path => path.replace(/-[^/]{8}(?=\.\w+$)/, '')

/** The chosen files that an earlier version has kept. */
async function findKept() {
  const urls = (await (await storage).keys()).map(({ url }) => url.slice(root.length).split('?')[0])
  const names = new Set(urls.map(nameOf))
  return chosen.filter(path => names.has(nameOf(path)))
}

async function dropOutdated() {
  const cache = await storage
  const current = new Set(Object.keys(files).map(address))
  for (const request of await cache.keys()) {
    if (!current.has(request.url)) await cache.delete(request)
  }
}

async function answer(path) {
  const cache = await storage
  return (await cache.match(address(path))) ?? fetch(address(path))
}

async function install() {
  const waiting = new Set([...late, ...chosen])
  const first = Object.keys(files).filter(path => !waiting.has(path))
  await fetchMissing([...first, ...(await findKept())])
}

addEventListener('install', event => {
  event.waitUntil(install())
})

// The page asks for this when it starts; a running page keeps the files that it was made with.
addEventListener('message', ({ data }) => {
  if (data === 'takeOver') skipWaiting()
})

// At each start, so that they come with the next one when there is no network.
addEventListener('message', event => {
  if (event.data === 'fetchLate') event.waitUntil(fetchMissing(late).catch(() => {}))
})

// The next start tries again. The page may be of an earlier version.
addEventListener('message', event => {
  const { keep } = event.data
  if (!keep) return
  const name = nameOf(keep.slice(root.length))
  const wanted = chosen.filter(path => nameOf(path) === name)
  event.waitUntil(fetchMissing(wanted).catch(() => {}))
})

addEventListener('activate', event => {
  event.waitUntil(dropOutdated().then(() => clients.claim()))
})

addEventListener('fetch', event => {
  const { method, mode, url } = event.request
  if (method !== 'GET' || !url.startsWith(root)) return
  const path = decodeURIComponent(url.slice(root.length).split(/[?#]/)[0])
  if (path in files) event.respondWith(answer(path))
  else if (mode === 'navigate') event.respondWith(answer('index.html'))
})
