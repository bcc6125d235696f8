import { defineConfig } from '@playwright/test'

export default defineConfig({
  testDir: 'journeys',
  globalSetup: './journeys/setup.ts',
  fullyParallel: true,
  workers: process.env.CI ? 4 : undefined,
  timeout: 90_000,
  expect: { timeout: 15_000 },
  retries: 1, // what only then passes is listed as flaky, and wants a look
  reporter: [['list']],
  use: { trace: 'on-first-retry', screenshot: 'only-on-failure' },
})
