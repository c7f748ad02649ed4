/** Runs a benchmark with a browser and the built program, on a server with fresh data. */
import { type Browser, type BrowserContextOptions, chromium, type Page } from '@playwright/test';
import { signIn } from '../journeys/harness';
import type { Backend } from '../standins/backend/backend';
import { type StandInServer, startServer } from '../standins/server';
import { findChromium } from '../tools/chromium.mjs';
import type { Figure } from './printFigures';

export interface BrowserSetup {
  browser: Browser;
  server: StandInServer;
  backend: Backend;
  /** Signs this user in, and returns the page. */
  openAs(email: string, options?: BrowserContextOptions): Promise<Page>;
}

/**
 * As a generator, it starts the server and the browser when the first figure is asked for. Both
 * stay open while figures are consumed, and the `finally` block also runs if the consumer stops
 * early.
 */
export async function* withBrowser(
  size: 'normal' | 'large',
  measure: (place: BrowserSetup) => Promise<Figure[]> | AsyncIterable<Figure>,
): AsyncIterable<Figure> {
  const server = await startServer({ port: 0, pages: 'built', size });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const backend = await server.backend();
    // `await` turns a promise into its array and leaves an async iterable as it is, so `yield*`
    // can pass on either.
    yield* await measure({
      browser,
      server,
      backend,
      openAs: async (email, options) => {
        // `browser.newPage` creates a new context each time, so users signed in side by side don't
        // share a session. `baseURL` comes last, so the options can't replace it.
        const page = await browser.newPage({ ...options, baseURL: server.url });
        await signIn(page, backend, email);
        return page;
      },
    });
  } finally {
    await browser.close();
    await server.close();
  }
}
