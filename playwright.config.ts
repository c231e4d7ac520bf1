import { defineConfig } from '@playwright/test'
import { PHONE } from './e2e/support/phone.ts'
import { findChromium } from './scripts/chromium.js'
import { moveToMidday } from './scripts/midday.js'

moveToMidday()

/** What Chromium would prepare for each test's window, at more cost than a short journey. */
const UNUSED_FEATURES = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess']
/** Our list replaces Playwright's, of which these matter here. */
const MEDDLING_FEATURES = [
  'PaintHolding',
  'HttpsUpgrades',
  'MediaRouter',
  'OptimizationHints',
  'AimEnabled',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
]

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.e2e.ts',
  tsconfig: 'tsconfig.server.json',
  globalSetup: './e2e/support/global-setup.ts',
  fullyParallel: true,
  workers: '75%',
  // The recognition tests run one after another, so they start first.
  projects: [
    { name: 'recognition', testMatch: 'recognition.e2e.ts' },
    { name: 'journeys', testIgnore: 'recognition.e2e.ts' },
  ],
  forbidOnly: true,
  reporter: 'list',
  // A crowded machine must not fail a long journey. One that is stuck runs into the limit on a single step.
  timeout: 600_000,
  expect: { timeout: 20_000 },
  use: {
    ...PHONE,
    actionTimeout: 20_000,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      // Without a UTF-8 locale it drops the Chinese names of downloads.
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
      args: [
        '--disable-background-networking',
        '--disable-quic',
        '--disable-gpu',
        // As on a phone, a finger that moves sideways goes back.
        '--overscroll-history-navigation=1',
        '--disable-software-rasterizer',
        `--disable-features=${[...UNUSED_FEATURES, ...MEDDLING_FEATURES]}`,
      ],
    },
  },
})
