/** How smoothly the map of a large team's executions can be moved. */
import type { Page } from '@playwright/test';
import { countText } from '../../src/text/numbers';
import { measureFrameTimeWhileDragging } from '../dragging';
import { withBrowser } from '../withBrowser';

const TARGETS = 2_000;

/** Gives each execution a target of its own, spread over a city. */
async function scatterTargets(page: Page) {
  await page.route(/minha-rotina(\?|$)/, async (route) => {
    if (!route.request().url().includes('/api/')) return route.continue();
    const response = await route.fetch();
    const { data } = await response.json();
    // the server may send an empty list as null
    const scattered = (data ?? []).slice(0, TARGETS).map((row: object, index: number) => ({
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

export function run() {
  return withBrowser('large', async ({ openAs }) => {
    const page = await openAs('patricia@sabia.example');
    await scatterTargets(page);
    await page.goto('/minha-rotina?view=mapa&escopo=EQUIPE');
    const map = page.getByRole('region', { name: countText(TARGETS, 'marcador', 'marcadores') });
    await map.getByRole('button', { name: 'agrupad' }).first().waitFor();
    const frame = await measureFrameTimeWhileDragging(page, map);
    return [
      {
        name: `Frame while a map of ${TARGETS} targets is moved (19 of 20 are shorter)`,
        value: `${frame.toFixed(1)} ms`,
      },
    ];
  });
}
