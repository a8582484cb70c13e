import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['e2e/**/*.test.ts'],
    globalSetup: 'e2e/setup.ts',
    setupFiles: ['src/platform/testSetup.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
