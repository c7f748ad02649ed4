/** Time to show a team's 3,000 executions in its leader's routine, and to filter them. */
import type { Page } from '@playwright/test';
import { type BrowserSetup, withBrowser } from '../withBrowser';

const TEAM = '/minha-rotina?escopo=EQUIPE';

const LAYOUTS = [
  { name: 'at a desk', width: 1280, list: '[data-testid="routine-subordinate-groups"]' },
  { name: 'on a phone', width: 390, list: '[data-testid="routine-mobile-compact"]' },
];

/** Returns the fastest round, as other processes on the machine can only slow one down. */
async function measureFastest(rounds: number, measure: () => Promise<number>): Promise<string> {
  const times = [];
  for (let round = 0; round < rounds; round += 1) times.push(await measure());
  return `${Math.min(...times).toFixed(0)} ms`;
}

/** Returns milliseconds from the last byte of the response to the frame that shows the list. */
async function measureListLoading(page: Page, list: string): Promise<number> {
  await page.goto('/meu-perfil');
  await page.goto(TEAM, { waitUntil: 'commit' });
  return page.evaluate(async (selector) => {
    const nextFrame = () => new Promise<number>(requestAnimationFrame);
    while (!document.querySelector(`${selector} [role="listitem"]`)) await nextFrame();
    const shown = performance.now();
    const responses = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    return (
      shown - (responses.find(({ name }) => name.endsWith('minha-rotina?escopo=EQUIPE'))?.responseEnd ?? 0)
    );
  }, list);
}

/** Returns milliseconds from a tap on a filter option to the frame that shows the filtered list. */
function measureFilterTap(page: Page, list: string): Promise<number> {
  return page.evaluate(async (selector) => {
    const nextFrame = () => new Promise<number>(requestAnimationFrame);
    const shown = () => document.querySelector(selector)?.textContent;
    const before = shown();
    const option = document.querySelector<HTMLElement>('[role="option"]');
    await nextFrame();
    const start = performance.now();
    option?.click();
    do await nextFrame();
    while (shown() === before);
    return performance.now() - start;
  }, list);
}

async function measureLayout({ openAs }: BrowserSetup, { name, width, list }: (typeof LAYOUTS)[0]) {
  const page = await openAs('patricia@sabia.example', { viewport: { width, height: 800 } });
  const opening = await measureFastest(5, () => measureListLoading(page, list));
  await page.getByRole('button', { name: 'Filtros' }).click();
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  const tap = await measureFastest(20, () => measureFilterTap(page, list));
  await page.close();
  return [
    { name: `From the response to a team's 3000 executions ${name}`, value: opening },
    { name: `From a tapped filter to the new list ${name}`, value: tap },
  ];
}

export function run() {
  return withBrowser('large', async (place) => {
    const figures = [];
    for (const layout of LAYOUTS) figures.push(...(await measureLayout(place, layout)));
    return figures;
  });
}
