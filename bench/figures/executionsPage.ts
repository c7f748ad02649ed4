/** Time from a tapped filter to the new rows in a planner's list of 5,000 executions. */
import type { Locator } from '@playwright/test';
import { median } from '../timing';
import { withBrowser } from '../withBrowser';

/** Taps a filter option. Returns frames and milliseconds until new rows are shown: a single frame can be slow. */
function tap(option: Locator): Promise<{ frames: number; ms: number }> {
  return option.evaluate(async (element: HTMLElement) => {
    const shown = () => document.querySelector('tbody tr[data-index]')?.textContent;
    const nextFrame = () => new Promise<number>(requestAnimationFrame);
    const before = shown();
    await nextFrame();
    const start = performance.now();
    element.click();
    let frames = 0;
    do {
      await nextFrame();
      frames += 1;
    } while (shown() === before);
    return { frames, ms: performance.now() - start };
  });
}

export function run() {
  return withBrowser('large', async ({ openAs }) => {
    const page = await openAs('thiago@sabia.example');
    await page.goto('/execucoes');
    await page.locator('tbody tr[data-index]').first().waitFor();
    await page.getByRole('button', { name: 'Filtros' }).click();
    await page.getByRole('combobox', { name: 'Status' }).click();
    const taps: Awaited<ReturnType<typeof tap>>[] = [];
    // each tap changes the first row, by which `tap` notices the new list
    for (const status of ['Finalizada', 'Finalizada', 'Cancelada', 'Cancelada', 'Reprovada', 'Reprovada']) {
      taps.push(await tap(page.getByRole('option', { name: status })));
    }
    return [
      {
        name: 'From a tapped filter to the new rows, 5,000 executions (at most 2 frames)',
        value: `${Math.max(...taps.map(({ frames }) => frames))} frame(s), ${median(taps.map(({ ms }) => ms)).toFixed(0)} ms`,
      },
    ];
  });
}
