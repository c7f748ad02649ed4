/** How fast a list of thousands of targets shows search results, and how smoothly its columns are resized. */
import type { Page } from '@playwright/test';
import { measureFrameTimeWhileDragging } from '../dragging';
import { median } from '../timing';
import { withBrowser } from '../withBrowser';

/** Debounce of the search field in milliseconds: intended, and so not counted. */
const SEARCH_DEBOUNCE = 400;

async function measureSearch(page: Page, text: string): Promise<number> {
  const found = page.waitForResponse((response) => response.url().includes(`busca=${text}`));
  await page.getByLabel('Busca geral').fill(text);
  const start = performance.now();
  await found;
  await page.locator('[aria-busy=false] tbody tr').first().waitFor();
  return performance.now() - start - SEARCH_DEBOUNCE;
}

export function run() {
  return withBrowser('large', async ({ openAs }) => {
    const page = await openAs('beatriz@sabia.example');
    await page.goto('/alvos');
    await page.getByRole('combobox', { name: 'Registros por página' }).click();
    await page.getByRole('option', { name: '100' }).click();
    const searches: number[] = [];
    for (const text of ['a', 'e', 'o', 'an', 'ar']) searches.push(await measureSearch(page, text));
    const frame = await measureFrameTimeWhileDragging(page, page.getByRole('separator').first());
    return [
      {
        name: 'From the end of typing to the new rows, 3000 targets',
        value: `${median(searches).toFixed(0)} ms`,
      },
      {
        name: 'Frame while a column edge is dragged, 100 rows (19 of 20 are shorter)',
        value: `${frame.toFixed(1)} ms`,
      },
    ];
  });
}
