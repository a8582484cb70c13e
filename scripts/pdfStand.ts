/*
 * Builds one HTML page into a cache folder and serves the result with Vite's preview until the
 * caller closes it.
 */
import { build, preview } from 'vite'

const page = 'e2e/pdfStand/index.html'
const outDir = `${process.cwd()}/.cache/pdfStand`

/** Builds and serves a page that has nothing but the PDF engine. */
export async function servePdfStand(): Promise<{ address: string; close: () => Promise<void> }> {
  // Build and preview share these settings, so what is served is what was just built. Port 0 lets
  // the system choose a free one, which the returned address then contains.
  const stand = {
    configFile: false,
    publicDir: false,
    base: './',
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, target: 'es2022', rollupOptions: { input: page } },
    preview: { port: 0, host: 'localhost' },
  } as const
  await build(stand)
  const server = await preview(stand)
  return { address: `${server.resolvedUrls!.local[0]}${page}`, close: () => server.close() }
}
