/** Time to draw the dashboards of 5,000 executions, from the last byte of the response to the charts. */
import type { Page } from '@playwright/test';
import { withBrowser } from '../withBrowser';

const SCREENS = [
  {
    name: 'charts at home',
    path: '/dashboard',
    response: '/dashboard/resumo',
    drawn: 'main ol li',
  },
  {
    name: 'operational panel',
    path: '/bi/operacional',
    response: '/bi/operacional/resumo',
    drawn: 'main section:last-of-type tbody tr',
  },
];

async function measureDrawingTime(page: Page, { path, ...awaited }: (typeof SCREENS)[0]): Promise<number> {
  await page.goto('/meu-perfil');
  await page.goto(path, { waitUntil: 'commit' });
  return page.evaluate(async ({ response, drawn }) => {
    while (!document.querySelector(drawn)) await new Promise(requestAnimationFrame);
    const shown = performance.now();
    const responses = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return shown - (responses.find(({ name }) => name.endsWith(response))?.responseEnd ?? 0);
  }, awaited);
}

export function run() {
  return withBrowser('large', async ({ openAs }) => {
    const page = await openAs('thiago@sabia.example');
    const figures = [];
    for (const screen of SCREENS) {
      const times = [];
      for (let round = 0; round < 7; round += 1) times.push(await measureDrawingTime(page, screen));
      // the minimum, as other processes on the machine can only slow a round down
      const value = `${Math.min(...times).toFixed(0)} ms`;
      figures.push({ name: `From the response to the ${screen.name}, 5,000 executions`, value });
    }
    return figures;
  });
}
