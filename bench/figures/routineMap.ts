/** What people feel when they move the map of a large team's work. */
import { chromium, type Page } from '@playwright/test';
import { signIn } from '../../journeys/harness';
import { startServer } from '../../standins/server';
import { findChromium } from '../../tools/chromium.mjs';
import { frameTimeWhileDragging } from '../dragging';

const TARGETS = 2_000;

/** Each execution gets a place of its own, spread over a city. */
async function scatterWork(page: Page) {
  await page.route(/minha-rotina(\?|$)/, async (route) => {
    if (!route.request().url().includes('/api/')) return route.continue();
    const response = await route.fetch();
    const { data } = await response.json();
    const scattered = data.slice(0, TARGETS).map((row: object, index: number) => ({
      ...row,
      alvo_id: `alvo-${index}`,
      alvo_localizacao: {
        status: 'COORDENADAS_CADASTRADAS',
        latitude: -23.5 + 0.01 * (index % 50),
        longitude: -46.6 + 0.01 * Math.floor(index / 50),
      },
    }));
    await route.fulfill({ response, json: { data: scattered } });
  });
}

export async function run() {
  const server = await startServer({ port: 0, pages: 'built', size: 'large' });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ baseURL: server.url });
    await signIn(page, await server.backend(), 'patricia@sabia.example');
    await scatterWork(page);
    await page.goto('/minha-rotina?view=mapa&escopo=EQUIPE');
    const map = page.getByRole('region', { name: `com ${TARGETS} marcadores` });
    await map.getByRole('button', { name: 'agrupad' }).first().waitFor();
    const frame = await frameTimeWhileDragging(page, map);
    return [
      {
        name: `Frame while a map of ${TARGETS} targets is moved (19 of 20 are shorter)`,
        value: `${frame.toFixed(1)} ms`,
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
