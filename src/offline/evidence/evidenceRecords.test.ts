import { expect, test } from 'vitest';
import { describeEvidenceQueue, type EvidenceQueueState } from './evidenceRecords';

test.each<[EvidenceQueueState[], boolean, string]>([
  [[], false, 'Tudo salvo'],
  [['BLOQUEADO', 'AGUARDANDO'], false, '2 evidências guardadas neste dispositivo, aguardando conexão'],
  [['BLOQUEADO', 'ENVIANDO'], true, '1 evidência com erro'],
  [['ENVIANDO', 'AGUARDANDO', 'RETRY'], true, '1 evidência sendo enviada · 2 aguardando'],
  [['AGUARDANDO', 'RETRY'], true, '2 evidências aguardando envio'],
])('%j, online %s: %s', (states, isOnline, expected) => {
  const items = states.map((state) => ({ state }));
  expect(describeEvidenceQueue(items, isOnline)).toBe(expected);
});
