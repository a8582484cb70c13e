import { defineConfig } from 'vitest/config'

export default defineConfig({
  base: './',
  publicDir: false,
  build: { target: 'es2022', sourcemap: true },
  test: {
    environment: 'node',
    include: ['src/**/*.test.{ts,tsx}', 'scripts/**/*.test.ts'],
    setupFiles: ['src/platform/testSetup.ts'],
  },
})
