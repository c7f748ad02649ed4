import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { SavedMedia } from '../state/questionMedia';
import { testRunner } from '../testRunner';

test('while the next page waits for the connection, a removal is refused with a word', async () => {
  const sections = [section('hall', [question('photo', { tipo_pergunta_codigo: 'FOTO' })])];
  const { runner, told } = testRunner(sections, {}, { isOffline: () => true });
  const moved = runner.pages.next();
  await expect.poll(() => runner.store.read().awaitsConnection).toBe(true);

  const photo = { id: 'photo of the hall', tipo: 'FOTO' } as SavedMedia;
  await runner.acting.remove(() => runner.removal.removeFile('photo', photo));
  expect(told).toEqual([expect.stringContaining('só pode ser removida com conexão ativa')]);
  expect(runner.store.read().awaitsConnection).toBe(true);
  runner.acting.stopWaiting();
  await moved;
});
