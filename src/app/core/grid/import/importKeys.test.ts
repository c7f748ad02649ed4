import { expect, it } from 'vitest';
import { underImportKey } from './importKeys';

const sheet = (name: string, lastModified = 1) => new File(['linhas'], name, { lastModified });

async function keyOf(portal: string, file: File, isAnswered: boolean): Promise<string> {
  let sent = '';
  const sending = underImportKey(portal, file, async (key) => {
    sent = key;
    if (!isAnswered) throw new Error('Resposta incompleta do servidor.');
  });
  await sending.catch(() => undefined);
  return sent;
}

it('keeps the key of a file until its import is known to have ended', async () => {
  const lost = await keyOf('sabia', sheet('chamados.xlsx'), false);
  expect(await keyOf('sabia', sheet('chamados.xlsx', 2), false)).not.toBe(lost);
  expect(await keyOf('ipe', sheet('chamados.xlsx'), false)).not.toBe(lost);
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).toBe(lost);
  expect(await keyOf('sabia', sheet('chamados.xlsx'), true)).not.toBe(lost);
});
