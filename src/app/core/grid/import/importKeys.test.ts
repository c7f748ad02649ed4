/*
 * Checks when a repeated import keeps its idempotency key and when it gets a new one. Each
 * simulated tab loads its own copy of `importKeys`, so tabs can share a key only through what lies
 * outside the module, such as the browser's storage.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';

const sheet = (name: string, lastModified = 1) => new File(['linhas'], name, { lastModified });

/** Opens a tab, and returns a function that sends an import and returns its idempotency key. */
async function openTab() {
  // Without the reset, the import below would return the cached module, and two tabs would share
  // its memory.
  vi.resetModules();
  const { withImportIdempotencyKey } = await import('./importKeys');
  return async (owner: string, file: File, isResponseReceived: boolean): Promise<string> => {
    let sent = '';
    const sending = withImportIdempotencyKey(owner, file, async (key) => {
      sent = key;
      // Failing after the key was handed over stands for a response that got lost.
      if (!isResponseReceived) throw new Error('Resposta incompleta do servidor.');
    });
    await sending.catch(() => undefined);
    return sent;
  };
}

beforeEach(stubBrowser);

it('repeats an import with the same idempotency key until the server has responded', async () => {
  const keyOf = await openTab();
  const lost = await keyOf('sabia', sheet('chamados.xlsx'), false);
  // Only the modification time differs here, 2 instead of 1, which is enough for a new key.
  expect(await keyOf('sabia', sheet('chamados.xlsx', 2), false)).not.toBe(lost);
  expect(await keyOf('ipe', sheet('chamados.xlsx'), false)).not.toBe(lost);
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
  // The import before this one got its response, which ended the use of the lost key.
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).not.toBe(lost);
});

it('repeats an import from another tab with the same idempotency key', async () => {
  const [first, second] = [await openTab(), await openTab()];
  const lost = await first('sabia', sheet('chamados.xlsx'), false);
  expect(await second('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
  // The first tab still repeats its key, although the second has had a response meanwhile.
  expect(await first('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
});

it('uses a new idempotency key if the same file is imported on another day', async () => {
  const lost = await (await openTab())('sabia', sheet('chamados.xlsx'), false);
  const tomorrow = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 24 * 60 * 60_000);
  onTestFinished(() => tomorrow.mockRestore());
  // A newly opened tab has no key in memory, so this covers the stored one.
  expect(await (await openTab())('sabia', sheet('chamados.xlsx'), true)).not.toBe(lost);
});

it('repeats an import with the same idempotency key even if the browser’s storage is full', async () => {
  localStorage.setItem = () => {
    throw new DOMException('Full', 'QuotaExceededError');
  };
  // Both imports use the same tab, as no key can be stored for another.
  const keyOf = await openTab();
  const lost = await keyOf('sabia', sheet('chamados.xlsx'), false);
  expect(lost).not.toBe('');
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
});
