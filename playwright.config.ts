import { defineConfig } from '@playwright/test'
import { PHONE } from './e2e/support/phone.ts'
import { findChromium } from './scripts/chromium.js'

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.e2e.ts',
  tsconfig: 'tsconfig.server.json',
  globalSetup: './e2e/support/global-setup.ts',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    ...PHONE,
    actionTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      args: ['--disable-background-networking', '--disable-quic', '--disable-gpu', '--disable-software-rasterizer'],
    },
  },
})
