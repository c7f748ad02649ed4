import { defineConfig } from '@playwright/test';
import { findChromium } from '../tools/chromium.mjs';

export default defineConfig({
  testMatch: '*.journey.ts',
  outputDir: '../test-results',
  fullyParallel: true,
  workers: process.env.CI ? 6 : 4,
  retries: 0,
  // long timeouts, as tests are slow on a busy machine
  timeout: 120_000,
  expect: { timeout: 30_000 },
  reporter: 'list',
  use: {
    launchOptions: {
      executablePath: findChromium(),
      // without these, Chromium contacts its maker's servers at every start, and hangs if they can't be reached
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    viewport: { width: 1280, height: 800 },
    contextOptions: { reducedMotion: 'reduce' },
    // no traces, as they double the work of each test: add `--trace on` if you need one
    screenshot: 'only-on-failure',
  },
});
