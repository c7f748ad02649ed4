/*
 * Follows signatures from the pad to the server or the upload queue, with a test runner whose
 * `server.connection` each test can break, delay or restore. The outcome is read from three
 * places: `queue` for waiting uploads, `server.signatures` for those that arrived, and `told` for
 * notices. Several tests hold a request open, so that a later stroke, a clearing or leaving the
 * form happens in the middle of an upload.
 */
import { AxiosError } from 'axios';
import { expect, test, vi } from 'vitest';
import { assertOfflineAnswerPayload } from '../../../form/answerChecks';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { EvidenceRemoval } from '../../../offline/evidence/removalRecords';
import { saveAllUnsavedEntries } from '../finishing/saveAllUnsavedEntries';
import type { RunnerDeps } from '../opened/runnerDeps';
import { getSaveProgress } from '../state/runnerFacts';
import { testRunner } from '../testRunner';

const pad = question('manager', { tipo_pergunta_codigo: 'ASSINATURA' });
const form = [section('s', [pad])];
/**
 * The name becomes the content of the file, so tests can tell which version of a signature
 * arrived.
 */
const drawn = (name: string) => new File([name], 'assinatura.png', { type: 'image/png' });

test('clearing a signature while offline removes it from the upload queue', async () => {
  const { runner, queue } = testRunner(form, {}, { isOffline: () => true });
  // A photo of the same question, which must survive: `removeSignature` picks only queued items of
  // type 'ASSINATURA', so the queue goes from two items to one.
  queue.set('photo', { key: 'photo', question: pad.id, type: 'FOTO' } as EvidenceQueueItem);
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect(queue.size).toBe(2);
  expect(await runner.signatures.clearSignature(pad)).toBe(true);
  expect([...queue.keys()]).toEqual(['photo']);
});

test('after a network error, queues a signature for upload, and its next version behind it', async () => {
  const { runner, server, queue } = testRunner(form);
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  await runner.signatures.saveSignature(pad, drawn('M.'));
  await saveAllUnsavedEntries(runner, form);

  // The connection works again, yet the new version must wait behind the queued one. If it were
  // sent directly, the older one could arrive after it.
  server.connection = async () => {};
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([queue.size, server.signatures.size]).toEqual([2, 0]);
});

test('after a network error, queues a signature, but retries the comment beside it separately', async () => {
  const remarked = { ...pad, permite_observacao: true };
  const { runner, server, queue } = testRunner([section('s', [remarked])]);
  const { store } = runner;
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  store.dispatch({ type: 'draftEdited', questionId: pad.id, changes: { observation: 'Com pressa' } });
  await runner.signatures.saveSignature(remarked, drawn('M. Souza'));
  // The queued answer carries no comment. The comment remains a failed save of its own, under the
  // plain question id, and is retried from there.
  expect([...queue.values()]).toMatchObject([{ answer: { observacao: null } }]);
  expect([...store.getState().saves.failures.keys()]).toEqual([pad.id]);
});

// `waiting` is the expected length of the upload queue, and `stored` the number of signatures on
// the server.
test.each([
  { permite_observacao: true, goes: 'with a comment', waiting: 1, stored: 0 },
  { permite_observacao: false, goes: 'at once without one', waiting: 0, stored: 1 },
])('uploads a signature only after its comment: $goes', async ({ permite_observacao, waiting, stored }) => {
  const asked = { ...pad, permite_observacao };
  const outbox = {
    getOperationsForExecution: async () => [],
    getPreparation: async () => ({ response_id: null }),
    async saveAnswerOffline(_: unknown, { payload }: { payload: AnswerPayload }) {
      // Applies the real payload check within the stub, so an answer that doesn't fit the question
      // makes the save fail.
      assertOfflineAnswerPayload(asked, payload);
      return { payload, response_id: null, state: 'PENDING' };
    },
    // Never settles, so a comment saved offline stays pending for the whole test and its signature
    // has to wait.
    sync: () => new Promise(() => {}),
  };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, queue, told } = testRunner([section('s', [asked])], {}, deps);
  await runner.signatures.saveSignature(asked, drawn('M. Souza'));
  expect([queue.size, server.signatures.size, told]).toEqual([waiting, stored, []]);
});

test('shows no error for the failed upload of a signature if a later version of it was uploaded', async () => {
  const { runner, server, told } = testRunner(form);
  // Does nothing until the first connection attempt replaces it with the function that rejects
  // that attempt.
  let refuse = (_: Error) => {};
  server.connection = vi
    .fn(async () => {})
    .mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)));
  const first = runner.signatures.saveSignature(pad, drawn('M.'));
  // Without this wait, `refuse` could still be the empty function, and the first save would never
  // end.
  await vi.waitFor(() => expect(server.connection).toHaveBeenCalled());
  // Replaces the first signature in `unsaved` before that one fails. The first save then finds
  // that it is no longer the latest and is held back without a notice, after which the second one
  // runs.
  const second = runner.signatures.saveSignature(pad, drawn('M. Souza'));
  refuse(new Error('busy'));
  await Promise.all([first, second]);
  expect([...server.signatures.values()]).toEqual(['M. Souza']);
  expect([told, getSaveProgress(runner.store.getState())]).toEqual([[], 'saved']);
});

test('on leaving the form, waits for the pending upload of a signature instead of repeating it', async () => {
  const { runner, server } = testRunner(form);
  let respond = () => {};
  const line = vi
    .fn(async () => {})
    .mockImplementationOnce(() => new Promise<void>((resolve) => (respond = resolve)));
  server.connection = line;
  void runner.signatures.saveSignature(pad, drawn('M. Souza'));
  await vi.waitFor(() => expect(line).toHaveBeenCalled());
  // Starts while the upload is still open and the signature still counts as unsaved. A repeated
  // save would show up as extra requests.
  const left = saveAllUnsavedEntries(runner, form);
  respond();
  await left;
  expect([...server.signatures.values()]).toEqual(['M. Souza']);
  // one request for the answer, and one for its signature
  expect(line).toHaveBeenCalledTimes(2);
});

test('queues a new signature while the removal of the previous one is pending', async () => {
  const { runner, server, queue } = testRunner(form);
  // Stands for a removal that the server has yet to carry out, so the new signature must go to the
  // queue: one waiting, none uploaded.
  const removal = { evidence: { question: pad.id } } as EvidenceRemoval;
  runner.deps.evidence.executionRemovals = async () => [removal];
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([queue.size, server.signatures.size]).toEqual([1, 0]);
});

test('remembers that a signature was cleared during its upload, and does not upload it again', async () => {
  const { runner, server } = testRunner(form);
  let refuse = (_: Error) => {};
  // Only the upload itself is held open, not the connection, so the answer is saved first and its
  // id is known when the pad is cleared.
  const upload = vi.spyOn(runner.deps.server, 'uploadSignature');
  upload.mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)));
  const remembered: string[][] = [];
  runner.deps.evidence.removeSentSignature = async (...place) => void remembered.push(place);
  const kept = runner.signatures.saveSignature(pad, drawn('M.'));
  await vi.waitFor(() => expect(server.answers.size).toBe(1));
  // Gives the save one more turn of the event loop to get from the saved answer to the upload.
  await new Promise((resolve) => setTimeout(resolve));
  const cleared = runner.signatures.clearSignature(pad);
  // Checked without awaiting anything, as the clearing must be recorded at once and not after the
  // open upload, behind which the removal itself is queued.
  expect(remembered).toEqual([['execution', 'manager', 'answer of manager']]);
  refuse(new Error('busy'));
  await Promise.all([kept, cleared]);
  // Clearing took the signature out of `unsaved`, so nothing is left to retry and the count stays
  // at one.
  await saveAllUnsavedEntries(runner, form);
  expect(upload).toHaveBeenCalledTimes(1);
});

test('if the upload of a signature gets no response, queues it and counts one upload attempt', async () => {
  const { runner, queue } = testRunner(form);
  // Only the upload fails, after the answer was saved. The queued item therefore already has the
  // answer id, and the failed request counts as its first attempt.
  runner.deps.server.uploadSignature = () => Promise.reject(new AxiosError('Network Error'));
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([...queue.values()]).toMatchObject([{ attempts: 1, resposta_id: 'answer of manager' }]);
});
