import { build, preview } from 'vite'

/** Builds and serves a page that has nothing but one part of the app, for tests and measurements. */
export async function serveStand(
  name: 'pdfStand' | 'driveStand',
): Promise<{ address: string; close: () => Promise<void> }> {
  const page = `e2e/${name}/index.html`
  const outDir = `${process.cwd()}/.cache/${name}`
  const stand = {
    configFile: false,
    base: './',
    logLevel: 'error',
    build: { outDir, emptyOutDir: true, target: 'es2022', rollupOptions: { input: page } },
    preview: { port: 0, host: 'localhost' },
  } as const
  await build(stand)
  const server = await preview(stand)
  return { address: `${server.resolvedUrls!.local[0]}${page}`, close: () => server.close() }
}
