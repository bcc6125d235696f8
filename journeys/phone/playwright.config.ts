import { defineConfig } from '@playwright/test'

/** Apart from the journeys in a browser, which need another build and no phone. */
export default defineConfig({
  testDir: '.',
  testMatch: '*.phone.ts',
  globalSetup: './setup.ts',
  fullyParallel: true,
  workers: 2,
  timeout: 120_000,
  expect: { timeout: 20_000 },
  retries: 1, // what only then passes is listed as flaky, and wants a look
  reporter: [['list']],
  outputDir: '../../test-results/phone',
})
