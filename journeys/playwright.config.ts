import { defineConfig } from '@playwright/test';
import { findChromium } from '../tools/chromium.mjs';

export default defineConfig({
  testMatch: '*.journey.ts',
  outputDir: '../test-results',
  fullyParallel: true,
  workers: process.env.CI ? 6 : 4,
  retries: 0,
  // a busy machine makes them slow, not wrong
  timeout: 120_000,
  expect: { timeout: 30_000 },
  reporter: 'list',
  use: {
    launchOptions: {
      executablePath: findChromium(),
      // without these the browser calls home at every start, and hangs where nothing outside responds
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    viewport: { width: 1280, height: 800 },
    contextOptions: { reducedMotion: 'reduce' },
    // a trace of each test doubles its work: whoever needs one adds `--trace on`
    screenshot: 'only-on-failure',
  },
});
