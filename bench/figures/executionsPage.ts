/** What a planner waits for in a list of 5,000 executions: the rows after a tapped filter. A frame has 16 ms. */
import { chromium, type Locator } from '@playwright/test';
import { signIn } from '../../journeys/harness';
import { startServer } from '../../standins/server';
import { findChromium } from '../../tools/chromium.mjs';
import { median } from '../timing';

/** Until the frame that shows the new rows has been drawn. */
function tapTime(option: Locator): Promise<number> {
  return option.evaluate(async (element: HTMLElement) => {
    const shown = () => document.querySelector('tbody tr[data-index]')?.textContent;
    const nextFrame = () => new Promise<number>(requestAnimationFrame);
    const before = shown();
    await nextFrame();
    const start = performance.now();
    element.click();
    do await nextFrame();
    while (shown() === before);
    return performance.now() - start;
  });
}

export async function run() {
  const server = await startServer({ port: 0, pages: 'built', size: 'large' });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const backend = await server.backend();
    const page = await browser.newPage({ baseURL: server.url });
    await signIn(page, backend, 'thiago@sabia.example');
    await page.goto('/execucoes');
    await page.locator('tbody tr[data-index]').first().waitFor();
    await page.getByRole('button', { name: 'Filtros' }).click();
    await page.getByRole('combobox', { name: 'Status' }).click();
    const taps: number[] = [];
    // each tap brings other rows to the top
    for (const status of ['Finalizada', 'Finalizada', 'Cancelada', 'Cancelada', 'Reprovada', 'Reprovada']) {
      taps.push(await tapTime(page.getByRole('option', { name: status })));
    }
    return [
      {
        name: 'From a tapped filter to the new rows, 5000 executions',
        value: `${median(taps).toFixed(0)} ms`,
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
