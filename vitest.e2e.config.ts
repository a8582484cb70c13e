import { defineConfig } from 'vitest/config'
import { cloudSettings } from './e2e/cloudSettings'
import app from './vite.config'

/** These hold the app to times, which a busy machine would spoil: they run after all others. */
const timed = ['e2e/firstStart.test.ts', 'e2e/labels.test.ts', 'e2e/storage.test.ts']

export default defineConfig({
  // Tests make results with the app's own code.
  define: app.define,
  test: {
    env: cloudSettings,
    globalSetup: 'e2e/setup.ts',
    setupFiles: ['src/platform/standIns/testSetup.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Not the usual second: a busy browser takes its time.
    expect: { poll: { timeout: 30_000 } },
    // A browser is several processes, which would otherwise take turns on the cores.
    maxWorkers: '50%',
    projects: [
      {
        extends: true,
        test: { name: 'journeys', include: ['e2e/**/*.test.ts'], exclude: timed },
      },
      {
        extends: true,
        test: { name: 'times', include: timed, sequence: { groupOrder: 1 } },
      },
    ],
  },
})
