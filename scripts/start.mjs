// Installs, builds and serves the app: npm start -- --port 5000
import { createServer } from 'node:net'
import { prepare, stop } from './prepare.mjs'

const usualPort = 4173

function readPort() {
  const position = process.argv.indexOf('--port')
  if (position < 0) return usualPort
  // "--port" with nothing behind it gives NaN and ends with the same sentence as a port out of
  // range.
  const port = Number(process.argv[position + 1])
  if (!Number.isInteger(port) || port < 1 || port > 65535) stop('--port needs a number to 65535.')
  return port
}

/**
 * Tries the port by listening on it, and answers only after letting go of it again.
 */
function isFree(port) {
  return new Promise(resolve => {
    const server = createServer()
    server.once('error', () => resolve(false))
    server.listen(port, 'localhost', () => server.close(() => resolve(true)))
  })
}

const port = readPort()
// Asked before the long work of installing and building.
if (!(await isFree(port))) {
  stop(`Port ${port} is in use. Choose another one: npm start -- --port ${port + 1}`)
}
prepare()

/**
 * Imported only now, because before prepare() Vite may not be installed.
 */
const { build, preview } = await import('vite')
console.log('Building …')
await build({ logLevel: 'warn' })
// With strictPort Vite fails rather than moving to another port, so the address printed below
// holds.
await preview({ preview: { port, strictPort: true, host: 'localhost' }, logLevel: 'warn' })
console.log(`\nMarvex runs at http://localhost:${port}/ (Ctrl+C ends it)`)
