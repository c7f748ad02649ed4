/**
 * Size of the JavaScript that a browser loads before it can use a form or a list. It grows unnoticed when unrelated
 * screens begin to share a chunk, which adds tens of kB; the limits leave 2 % for smaller additions.
 */
import { gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { getAccountByEmail, getPortalByName } from '../../standins/backend/data/backendData';
import { withBrowser } from '../withBrowser';

export function run() {
  return withBrowser('normal', async ({ backend, openAs }) => {
    const worker = getAccountByEmail(backend.data, 'joao@sabia.example');
    const [form] = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].filter(
      ({ record }) => record.usuario_id === worker.id && record.status === 'EM_ANDAMENTO',
    );
    const page = await openAs(worker.email);
    return [
      {
        name: 'JavaScript before a form can be used (at most 425 kB compressed)',
        value: await measureScriptSize(
          page,
          `/execucoes/${form?.record.id}/executar`,
          '[id^="execution-question-"]',
        ),
      },
      {
        name: 'JavaScript before the list of targets can be used (at most 440 kB compressed)',
        value: await measureScriptSize(await openAs('beatriz@sabia.example'), '/alvos', 'tbody tr'),
      },
    ];
  });
}

async function measureScriptSize(page: Page, path: string, content: string): Promise<string> {
  await page.goto(path);
  await page.locator(content).nth(1).waitFor();
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  const sizes = loaded
    .filter((name) => name.endsWith('.js'))
    .map(async (name) => gzipSync(await (await page.request.get(name)).body()).length);
  const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  return `${(total / 1000).toFixed(0)} kB in ${sizes.length} files`;
}
