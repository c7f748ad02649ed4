/*
 * Checks how evidence that its user removed is kept off the server, whether the removal comes
 * before, during or after the upload. The tests set `server.mishap` before they wake the queue,
 * and let a delayed upload through with `arrive`. Time passes only in steps that the tests take
 * themselves. A removal outlives its evidence as a record in the same database, and `waitEvidence`
 * and `finalizeWithEvidence` must settle it before the execution is closed.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import type { MediaItem } from '../../form/records/executionRecords';
import type { NewEvidence } from './evidenceActions';
import type { EvidenceQueueItem } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { ana, createTestSetup, file, photo } from './testQueue';
import { failure } from './testServer';

const setup = createTestSetup();

const idsAtServer = () => setup.server.media.map((sent) => sent.client_upload_id);

/** The server has received the upload, but stores it only when `arrive` is called. */
async function startLateUpload(id: string, changes?: Partial<NewEvidence>): Promise<EvidenceQueueItem> {
  const { server, queue } = setup;
  const item = await setup.queued(id, changes);
  server.mishap = 'late';
  // Not awaited, as the test has to go on in the middle of the upload. Once `arrive` is set, the
  // request has reached the server, although `media` doesn't list the file yet.
  void queue.wakeEvidenceQueue();
  await vi.waitFor(() => expect(server.arrive).not.toBeNull());
  return item;
}

test('a photo removed during its upload is deleted on the server, even if it arrives there later', async () => {
  const { server, queue } = setup;
  await queue.removeEvidence(await startLateUpload('1'));
  expect(await queue.executionEvidence('execution')).toEqual([]);
  await setup.advanceTime(5);
  // There is nothing to delete on the server yet. The removal must outlast this pass, or the file
  // that arrives next would stay there.
  await queue.wakeEvidenceQueue();
  server.arrive?.();
  // a new tab, as after a restart of the app
  const finish = setup.openTab().waitEvidence('execution');
  await setup.advanceTime(5);
  await finish;
  // The removal record has to disappear together with the file, or later finishes would go on
  // dealing with it.
  expect([server.media, await EvidenceStore.listItemsAndRemovals()]).toEqual([
    [],
    { items: [], removals: [] },
  ]);
});

test.each(['FOTO', 'ASSINATURA'] as const)(
  'finishing an execution waits 20 seconds at most after evidence (%s) was removed during its upload',
  async (type) => {
    const { server, state, queue } = setup;
    const begin = state.now;
    await queue.removeEvidence(await startLateUpload('1', { type }));
    await queue.enqueueEvidence(photo('2', { type }), file);
    const finish = queue.waitEvidence('execution').then(() => (state.now - begin) / 1000);
    // Steps of one second let the `then` above read the clock close to the end of the wait: one
    // that ends after 12 seconds gives about 12, although the loop runs on to 20.
    for (let second = 0; second < 20; second += 1) await setup.advanceTime(1);
    expect(await finish).toBeLessThanOrEqual(20);
    server.arrive?.();
    // The removed file arrives after the wait has ended. `finalizeWithEvidence` looks for such
    // late arrivals before it calls the request, so the request sees only '2'.
    expect(await queue.finalizeWithEvidence('execution', ana, async () => idsAtServer())).toEqual(['2']);
  },
);

test('checks for at least 90 seconds whether a removed photo still arrives on the server', async () => {
  const { state, queue } = setup;
  const begin = state.now;
  await queue.removeEvidence(await startLateUpload('1'));
  // `arrive` is never called here, so the removal can end only by giving up. The measured time may
  // be too long by up to one step of 3 seconds.
  while ((await queue.listExecutionRemovals('execution')).length > 0) await setup.advanceTime(3);
  expect((state.now - begin) / 1000).toBeGreaterThanOrEqual(90);
});

// In the 'replaced' case nothing is removed by hand: queuing the newer signature must be enough to
// get rid of the older one.
test.each([
  ['cleared', (item: EvidenceQueueItem) => setup.queue.removeEvidence(item)],
  ['replaced', async () => {}],
])('keeps only the newest signature on the server if an older, %s one arrives late', async (_, act) => {
  const { server, queue } = setup;
  await act(await startLateUpload('old', { type: 'ASSINATURA' }));
  await setup.queued('new', { type: 'ASSINATURA' });
  await setup.advanceTime(5);
  await queue.wakeEvidenceQueue();
  // The new signature is held back as long as the old one may still arrive; otherwise the old one
  // could reach the server last.
  expect(idsAtServer()).toEqual([]);
  server.arrive?.();
  await setup.advanceTime(30);
  await queue.waitEvidence('execution');
  expect(idsAtServer()).toEqual(['new']);
});

test('deletes a cleared signature from the server, but not the newer one that replaces it', async () => {
  const { server, queue } = setup;
  await queue.removeSentSignature('execution', 'question', 'answer');
  // This signature has no `client_upload_id`, so it can't be recognised by one. If it were left on
  // the server, the last check would get `[undefined, 'new']`.
  server.media.push({ id: 'sent', tipo: 'ASSINATURA', resposta_id: 'answer' });
  await setup.queued('new', { type: 'ASSINATURA' });
  await setup.advanceTime(20);
  await queue.waitEvidence('execution');
  expect(idsAtServer()).toEqual(['new']);
});

test('deletes a removed photo from the server even if another tab is uploading or has just uploaded it', async () => {
  const { server, queue, openTab } = setup;
  // The elements are evaluated in order, so the first tab is already uploading when the second one
  // opens.
  const [sending, other] = [await startLateUpload('1'), openTab()];
  await other.removeEvidence(sending);
  expect(await queue.executionEvidence('execution')).toEqual([]);
  server.arrive?.();
  await setup.advanceTime(5);
  await queue.waitEvidence('execution');
  const item = await setup.queued('2');
  await queue.waitEvidence('execution');
  expect(idsAtServer()).toEqual(['2']);
  // `waitEvidence` has returned, so the item is no longer queued and `discardEvidence` would find
  // no row. The removal has to be made from the old copy in `item`.
  await other.removeEvidence(item);
  await queue.waitEvidence('execution');
  expect(idsAtServer()).toEqual([]);
});

test('a photo taken before its execution existed on the server can be deleted there after its upload', async () => {
  const { server, queue } = setup;
  await setup.queued('1', { execution: 'on the phone', awaitsExecution: true });
  await queue.createdExecutionEvidence.moveToServerExecution('on the phone', 'execution');
  // Read after the move, so that `item` names the server's execution instead of 'on the phone'.
  const [item] = await queue.executionEvidence('execution');
  await queue.waitEvidence('execution');
  // The spy starts after the upload, so the request that it records belongs to the removal.
  const asked = vi.spyOn(server.http, 'get');
  await queue.removeEvidence(item ?? expect.fail());
  await queue.waitEvidence('execution');
  expect(asked).toHaveBeenCalledWith('/execucoes/execution/midias', expect.anything());
  expect(idsAtServer()).toEqual([]);
});

test('stops trying to delete a removed photo from the server if its execution is closed', async () => {
  const { server, state, queue } = setup;
  const item = await setup.queued('1');
  // The server keeps the file although the upload fails, so the removal can't be dropped as if
  // nothing had been sent.
  server.mishap = 'lost';
  await queue.wakeEvidenceQueue();
  state.isOnline = false;
  await queue.removeEvidence(item);
  await expect(queue.waitEvidence('execution')).rejects.toThrow('Sem conexão');
  state.isOnline = true;
  // Another user's session must leave ana's removal alone, even though it is online and wakes the
  // queue.
  state.context = { ...ana, user: 'bia' };
  await queue.wakeEvidenceQueue();
  expect(idsAtServer()).toEqual(['1']);

  state.context = ana;
  vi.spyOn(server.http, 'delete').mockRejectedValue(failure(409, 'EXECUTION_NOT_OPEN'));
  await queue.wakeEvidenceQueue();
  // The file stays, as the closed execution accepts no deletion, but the removal is dropped
  // instead of being retried for ever.
  expect([idsAtServer(), await EvidenceStore.listItemsAndRemovals()]).toEqual([
    ['1'],
    { items: [], removals: [] },
  ]);
});

test('if the server fails to delete a removed photo, retries at the latest when the execution is finished', async () => {
  const { server, state, queue } = setup;
  const refusal = failure(500, 'INTERNAL_ERROR', 'Tente mais tarde.');
  const refuse = vi.spyOn(server.http, 'delete');
  for (const [id, times] of [
    ['1', 1],
    ['2', 1],
    ['3', 2],
  ] as const) {
    // Each prepared refusal is used up by one delete request, after which the spy calls the
    // original method again. Photos 1 and 2 therefore fail once and go at the retry, while photo 3
    // fails at the retry too.
    for (let time = 0; time < times; time += 1) refuse.mockRejectedValueOnce(refusal);
    const item = await setup.queued(id);
    server.mishap = 'lost';
    await queue.wakeEvidenceQueue();
    await queue.removeEvidence(item);
    await queue.wakeEvidenceQueue();
    expect(idsAtServer()).toEqual([id]);
    if (id === '1') {
      // After an hour the backoff of one refusal is over, so waking the queue is enough. For photo
      // 2 no time passes, and `waitEvidence` has to reset the backoff itself.
      state.now += 60 * 60_000;
      await queue.wakeEvidenceQueue();
    } else if (id === '2') await queue.waitEvidence('execution');
    else
      await expect(queue.waitEvidence('execution')).rejects.toThrow('aparece de novo no formulário. Tente');
  }
  // The warning about photo 3 has dropped its removal, so this wait succeeds and the photo remains
  // on the server.
  await queue.waitEvidence('execution');
  expect(idsAtServer()).toEqual(['3']);
});

test('finishes an execution after one warning if the server refuses to delete a photo', async () => {
  const { server, queue } = setup;
  const item = await setup.queued('1');
  server.mishap = 'lost';
  await queue.wakeEvidenceQueue();
  vi.spyOn(server.http, 'delete').mockRejectedValue(failure(403, 'FORBIDDEN', 'Peça ao gestor.'));
  await queue.removeEvidence(item);
  await setup.advanceTime(60);
  await expect(queue.waitEvidence('execution')).rejects.toThrow('aparece de novo no formulário. Peça');
  // The first wait deleted the removal when it reported the refusal, so neither this wait nor the
  // finish meets it again.
  await queue.waitEvidence('execution');
  expect(await queue.finalizeWithEvidence('execution', ana, async () => idsAtServer())).toEqual(['1']);
});

test('shows each photo only once during its upload, and never after its removal', async () => {
  const { server, queue } = setup;
  const read = async () => [...server.media] as unknown as MediaItem[];
  const shown = async () => (await queue.readMediaNotInQueue(read)).map((media) => media.client_upload_id);
  const item = await startLateUpload('1');
  server.arrive?.();
  // The server already has the photo, but its item is still queued. Listing both would show it
  // twice.
  expect([idsAtServer(), await shown()]).toEqual([['1'], []]);
  await queue.removeEvidence(item);
  expect([idsAtServer(), await shown()]).toEqual([['1'], []]);
  await setup.advanceTime(5);
  await queue.waitEvidence('execution');

  // The first read returns an empty list, but photo 2 is uploaded and leaves the queue before that
  // list is handed back. It would be missing from both sources unless the server's list is read
  // again; the second read skips the upload.
  const late = queue.readMediaNotInQueue(async () => {
    const media = await read();
    if (media.length === 0) {
      await queue.enqueueEvidence(photo('2'), file);
      await queue.waitEvidence('execution');
    }
    return media;
  });
  expect(await late).toMatchObject([{ client_upload_id: '2' }]);
});

test('deletes a discarded photo from the server even if the full device could never store it', async () => {
  const { server, queue } = setup;
  const add = vi.spyOn(IDBObjectStore.prototype, 'add').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  server.mishap = 'lost';
  await expect(queue.enqueueEvidence(photo('1'), file)).rejects.toThrow('failed');
  // Needed before the removal, as `addRemoval` also writes with `add`.
  add.mockRestore();
  expect(idsAtServer()).toEqual(['1']);
  // No item was ever queued, so the upload id is all that identifies the file.
  await queue.removeUnqueuedEvidence('1');
  await queue.wakeEvidenceQueue();
  expect(idsAtServer()).toEqual([]);
});
