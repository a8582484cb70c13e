import { preview } from 'vite'

/** Serves the production build, or a copy of it. Without the server an app has no network. */
export async function serve(outDir = 'dist') {
  const server = await preview({
    build: { outDir },
    preview: { port: 0, host: 'localhost' },
    logLevel: 'error',
  })
  return { address: server.resolvedUrls!.local[0]!, stop: () => server.close() }
}
