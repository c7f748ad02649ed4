/** Size of the JavaScript, and time, until the sign-in page of the built program can be used. */
import { gzipSync } from 'node:zlib';
import { median } from '../timing';
import { withBrowser } from '../withBrowser';

const LIMIT_KB = 230;

export function run() {
  return withBrowser('normal', async ({ browser, server }) => {
    const times: number[] = [];
    let scriptBytes = 0;
    for (let round = 0; round < 5; round++) {
      // In Playwright, a page opened directly from the browser has a context of its own, so no
      // round finds the scripts of an earlier one in its cache.
      const page = await browser.newPage();
      const scripts: Promise<Buffer>[] = [];
      // Listens before `goto`, so that the first scripts aren't missed. The bodies are only
      // awaited once the time is taken.
      page.on('response', (response) => {
        if (response.url().endsWith('.js')) scripts.push(response.body());
      });
      const start = performance.now();
      await page.goto(`${server.url}/login`, { waitUntil: 'commit' });
      // `fill` waits until the field is visible and editable, which ends the measured time.
      await page.getByLabel('E-mail', { exact: true }).fill('a@b.c');
      times.push(performance.now() - start);
      // Replaced in each round, so the last round's size is reported, not a sum of five. The
      // bodies must be read before the page closes.
      scriptBytes = (await Promise.all(scripts)).reduce((sum, body) => sum + gzipSync(body).length, 0);
      await page.close();
    }
    return [
      {
        name: `JavaScript before the sign-in page can be used (at most ${LIMIT_KB} kB compressed)`,
        value: `${(scriptBytes / 1000).toFixed(0)} kB`,
      },
      { name: 'From the address to a usable sign-in page', value: `${median(times).toFixed(0)} ms` },
    ];
  });
}
