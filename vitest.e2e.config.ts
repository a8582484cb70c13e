import { defineConfig } from 'vitest/config'
import app from './vite.config'

export default defineConfig({
  // Tests make results with the app's own code.
  define: app.define,
  test: {
    include: ['e2e/**/*.test.ts'],
    globalSetup: 'e2e/setup.ts',
    setupFiles: ['src/platform/testSetup.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
