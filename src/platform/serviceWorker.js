// Serves the app from the browser's own copy. The build puts `files` in front of this text: the
// content hash of each file of the build by its path, and `late`, those that come after the others.
/* global files, late */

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

addEventListener('install', event => {
  event.waitUntil(fetchMissing(Object.keys(files).filter(path => !late.includes(path))))
})

// The page asks for this when it starts; a running page keeps the files that it was made with.
addEventListener('message', ({ data }) => {
  if (data === 'takeOver') skipWaiting()
})

// At each start, so that they come with the next one when there is no network.
addEventListener('message', event => {
  if (event.data === 'fetchLate') event.waitUntil(fetchMissing(late).catch(() => {}))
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
