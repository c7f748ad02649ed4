/*
 * Checks that an idempotency key outlives a reload while its request hasn't succeeded, and is
 * given up once it has. Each `createStoredIdempotencyKeys` call plays a newly loaded page: its own
 * map is empty, so it can find only what local storage holds.
 */
import { expect, it } from 'vitest';
import { serverScopedKey } from '../../../../boot/selectedServer';
import { stubBrowser } from '../../../../client/testBrowser';
import { createStoredIdempotencyKeys } from './IdempotencyKeys';

it('after a reload of the page, keeps the idempotency key of the last request without a response', async () => {
  stubBrowser();
  const openPage = () => createStoredIdempotencyKeys(() => 'lote');
  const unheardKey = async (page: ReturnType<typeof openPage>, request: string) => {
    let sent = '';
    const sending = page.sendWithKey(request, async (key) => {
      sent = key;
      throw new Error('Network Error');
    });
    await sending.catch(() => undefined);
    return sent;
  };
  const before = openPage();
  const first = await unheardKey(before, 'segunda-feira');
  const last = await unheardKey(before, 'terça-feira');
  expect(await unheardKey(before, 'segunda-feira')).toBe(first);
  // Repeating this one last also writes it to local storage again, over 'segunda-feira', as both
  // share the storage key 'lote'.
  expect(await unheardKey(before, 'terça-feira')).toBe(last);

  const after = openPage();
  expect(await unheardKey(after, 'terça-feira')).toBe(last);
  expect(await unheardKey(openPage(), 'segunda-feira')).not.toBe(first);
});

it('reuses an idempotency key that a former app version has stored, until the request succeeds', async () => {
  stubBrowser();
  const storageKey = 'tovalin-import-"planilha"';
  // Without `content`, the record counts as matching whatever request is looked up under its
  // storage key.
  localStorage.setItem(serverScopedKey(storageKey), JSON.stringify({ key: 'antiga', sentAt: Date.now() }));
  const keys = createStoredIdempotencyKeys((content) => `tovalin-import-${content}`);
  expect(await keys.sendWithKey('planilha', async (key) => key)).toBe('antiga');
  expect(await keys.sendWithKey('planilha', async (key) => key)).not.toBe('antiga');
});
