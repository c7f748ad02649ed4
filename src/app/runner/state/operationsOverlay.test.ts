import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import { testRunner } from '../testRunner';
import { isUnsaved } from './unsavedDrafts';

test('an answer that waits in the phone’s queue is shown again, also beside a photo that waits too', () => {
  const known = { id: 'answer', pergunta_id: 'who', valor_texto: 'Ana' };
  const { runner } = testRunner([section('s', [question('who')])], { respostas: [known] });
  const { store } = runner;
  const photo = { question: 'who', type: 'FOTO', key: 'photo', client_upload_id: 'p' };
  store.tell({ type: 'queueRead', items: [photo as EvidenceQueueItem] });
  const waiting = { question_id: 'who', state: 'PENDING', payload: { ...known, valor_texto: 'Ana Maria' } };
  store.tell({ type: 'operationsRead', operations: [waiting as unknown as OfflineAnswerOperation] });

  const { drafts } = store.read();
  expect(drafts.who).toMatchObject({ text: 'Ana Maria', files: [{ localKey: 'photo' }] });
  expect(isUnsaved(store.read(), 'who')).toBe(false);
});
