/*
 * Checks how answers and photos waiting on the phone are merged into the state of an opened
 * execution, and which answer wins when the outbox, the loaded form and later server data differ.
 * The first test goes through a store, the second calls the reducer directly to control the time
 * of loading.
 */
import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import { testRunner } from '../testRunner';
import { runnerReducer } from './runnerReducer';
import { createRunnerState } from './runnerState';
import { isDraftUnsaved } from './unsavedDrafts';

test('shows an unsent answer from the outbox together with an unsent photo of its question', () => {
  const known = { id: 'answer', pergunta_id: 'who', valor_texto: 'Ana' };
  const { runner } = testRunner([section('s', [question('who')])], { respostas: [known] });
  const { store } = runner;
  const photo = { question: 'who', type: 'FOTO', key: 'photo', client_upload_id: 'p' };
  store.dispatch({ type: 'queueRead', items: [photo as EvidenceQueueItem] });
  const waiting = { question_id: 'who', state: 'PENDING', payload: { ...known, valor_texto: 'Ana Maria' } };
  store.dispatch({ type: 'operationsRead', operations: [waiting as unknown as OfflineAnswerOperation] });

  const { drafts } = store.getState();
  // The answer replaces the text of the draft but keeps its files, so the photo read before it
  // survives.
  expect(drafts.who).toMatchObject({ text: 'Ana Maria', files: [{ localKey: 'photo' }] });
  expect(isDraftUnsaved(store.getState(), 'who')).toBe(false);
});

test('shows an answer that was sent while the form was being loaded, until a newer one arrives', () => {
  const { opened } = testRunner([section('s', [question('who'), question('what')])]);
  // the phone's clock is five minutes ahead
  const asked = createRunnerState({ ...opened, askedAt: '10:05' }, { hasOutbox: true, pageIndex: 0 });
  // `updated_at` is the phone's time and `taken_at` the server's, five minutes behind it.
  const taken = (question_id: string, updated_at: string, taken_at: string) => ({
    ...{ question_id, updated_at, taken_at, state: 'CONFIRMED' },
    payload: { pergunta_id: question_id, valor_texto: 'Ana' },
  });
  // the second answer was sent long before the form was requested, and the server has lost it since
  const operations = [taken('who', '10:06', '10:01'), taken('what', '09:05', '09:00')] as never;
  // Loading was requested at 10:05 by the phone's clock: 10:06 is later, so that answer is shown,
  // while 09:05 is earlier and skipped as already known.
  const read = runnerReducer(asked, { type: 'operationsRead', operations });
  expect(read.drafts).toMatchObject({ who: { text: 'Ana' }, what: { text: '' } });

  // Later than the 10:01 that the server gave the first answer, but earlier than the phone's
  // 10:06, which would make this one look old.
  const later = { id: 'answer', pergunta_id: 'who', valor_texto: 'Bia', updated_at: '10:02' };
  const after = runnerReducer(read, { type: 'answersRead', answers: [later] });
  expect(after.drafts.who?.text).toBe('Bia');
});
