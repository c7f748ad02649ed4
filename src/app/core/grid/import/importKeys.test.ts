import { beforeEach, expect, it, vi } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';

const sheet = (name: string, lastModified = 1) => new File(['linhas'], name, { lastModified });

/** Answers a way to send imports that tells their keys. */
async function openTab() {
  vi.resetModules();
  const { underImportKey } = await import('./importKeys');
  return async (owner: string, file: File, isAnswered: boolean): Promise<string> => {
    let sent = '';
    const sending = underImportKey(owner, file, async (key) => {
      sent = key;
      if (!isAnswered) throw new Error('Resposta incompleta do servidor.');
    });
    await sending.catch(() => undefined);
    return sent;
  };
}

beforeEach(stubBrowser);

it('keeps the key of a file until its import is known to have ended', async () => {
  const keyOf = await openTab();
  const lost = await keyOf('sabia', sheet('chamados.xlsx'), false);
  expect(await keyOf('sabia', sheet('chamados.xlsx', 2), false)).not.toBe(lost);
  expect(await keyOf('ipe', sheet('chamados.xlsx'), false)).not.toBe(lost);
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).not.toBe(lost);
});

it('knows the import again in another tab, and in the first one after that', async () => {
  const [first, second] = [await openTab(), await openTab()];
  const lost = await first('sabia', sheet('chamados.xlsx'), false);
  expect(await second('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
  expect(await first('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
});
