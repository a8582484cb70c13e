import { defineConfig } from 'vitest/config'
import app from '../../vite.config'

/** Makes the manuals, with what whole-app tests use to go through the app. */
export default defineConfig({
  define: app.define,
  test: {
    globalSetup: 'e2e/setup.ts',
    setupFiles: ['src/platform/standIns/testSetup.ts'],
    include: ['scripts/manuals/make.ts'],
    testTimeout: 300_000,
  },
})
