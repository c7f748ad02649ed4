/*
 * Follows one queued photo through two readings of the queue, first waiting and then gone, to
 * check that it moves from the draft to the question's saved media.
 */
import { expect, test } from 'vitest';
import type { MediaItem } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { groupMediaByQuestion } from '../state/questionMedia';
import { testRunner } from '../testRunner';
import { showQueuedEvidence } from './showQueuedEvidence';

test('shows a photo as saved, not as unsent, after another tab has uploaded it', async () => {
  const { runner, server } = testRunner([section('s', [question('q', { tipo_pergunta_codigo: 'FOTO' })])]);
  const waiting = { key: 'k', question: 'q', client_upload_id: 'upload', type: 'FOTO' };
  await showQueuedEvidence(runner, [waiting as EvidenceQueueItem]);
  expect(runner.store.getState().drafts.q?.files).toMatchObject([{ id: 'upload', kind: 'FOTO' }]);

  // Shares the upload id with the queued item, by which the two are matched; without resposta_id
  // nothing would be confirmed.
  const sent = { id: 'media', tipo: 'FOTO', resposta_id: 'answer', client_upload_id: 'upload' };
  server.media = [sent as MediaItem];
  // With k missing from the empty list, the photo counts as gone and the server's media are read
  // again.
  await showQueuedEvidence(runner, []);
  const state = runner.store.getState();
  expect(state.drafts.q?.files).toEqual([]);
  expect(groupMediaByQuestion(state, server.media).get('q')?.photos).toHaveLength(1);
});
