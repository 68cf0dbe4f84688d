import { defineConfig } from '@playwright/test';
import { workFolder } from './local/place.ts';
import { findBrowser } from './tests/browser.ts';

export default defineConfig({
  testDir: 'tests',
  outputDir: `${workFolder}/test-results`,
  fullyParallel: true,
  workers: '75%',
  retries: 0,
  forbidOnly: Boolean(process.env.CI),
  // A worker's first test also loads the whole local backend, and a busy machine is slow, not broken.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'en-GB',
    timezoneId: 'Europe/London',
    serviceWorkers: 'allow',
    launchOptions: { executablePath: findBrowser() },
    screenshot: 'only-on-failure',
  },
});
