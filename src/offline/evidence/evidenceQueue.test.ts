/*
 * Runs the evidence queue from the storing of a photo to the finish of its execution, with an
 * in-memory IndexedDB and a simulated server. A test makes the server misbehave through
 * `server.mishap`, which holds for a single upload, or by wrapping `server.http.get` and `post`.
 * It moves the queue's clock through `state.now` and changes the connection and the user through
 * `state`. Then it wakes the queue and reads the outcome from `server.media`, which lists files in
 * the order of arrival, and from `EvidenceStore`.
 */
import 'fake-indexeddb/auto';
import { AxiosError } from 'axios';
import { expect, test, vi } from 'vitest';
import { EVIDENCE_CONFIRMED_EVENT } from './evidenceEvents';
import type { EvidenceQueueItem } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { ana, createTestSetup, file, photo } from './testQueue';
import { failure } from './testServer';

/**
 * Shared by all tests. They compare exact numbers of uploads and stored items, so each relies on
 * starting with an empty queue and a server without media.
 */
const setup = createTestSetup();

test('doesn’t upload a photo again if the server had received it and only the response was lost', async () => {
  const { server, queue } = setup;
  const confirmed = vi.fn();
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, confirmed);
  const { key } = await setup.queued('1');
  server.mishap = 'lost';
  await queue.wakeEvidenceQueue();
  // For the device, a lost response looks like a failed upload, so the photo must stay in the
  // queue.
  expect(await EvidenceStore.get(key)).toMatchObject({ attempts: 1 });

  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.list()).toEqual([]);
  // The second run must find the file on the server: `uploads` stays at 1, and neither a second
  // file nor a second answer appears.
  expect([server.uploads, server.media.length, server.answers.length]).toEqual([1, 1, 1]);
  expect(confirmed).toHaveBeenCalledOnce();
});

test('uploads photos in the order in which they were selected', async () => {
  const { server, state, queue } = setup;
  state.isOnline = false;
  // The ids aren't in ascending order, so a queue that sorted by id instead of by selection would
  // send 1, 2, 3 and fail the test.
  await Promise.all(['3', '1', '2'].map((id) => queue.enqueueEvidence(photo(id), file)));
  await queue.wakeEvidenceQueue();
  state.isOnline = true;
  await queue.wakeEvidenceQueue();
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(['3', '1', '2']);
});

/** Lets the queue send by itself. Returns how many seconds it paused until the server had all photos. */
async function sendAlone(count: number): Promise<number> {
  const { server, state, queue } = setup;
  // The delays that the queue passes to `setTimeout` show how long it wants to pause.
  const timers = vi.spyOn(globalThis, 'setTimeout');
  let paused = 0;
  while (paused < 3_600_000) {
    await queue.wakeEvidenceQueue();
    // Checked before the next pause is added, so the result is 0 if the first run sends
    // everything.
    if (server.media.length === count) return paused / 1000;
    // Comparing the callback picks the timers for the queue's next run and ignores others, such as
    // the 300 ms between two looks of `waitEvidence`. The last one counts, as it belongs to the
    // latest run.
    const pause = timers.mock.calls.findLast(([then]) => then === queue.wakeEvidenceQueue)?.[1] ?? 0;
    // Moves the simulated clock by the pause, so that the next run finds due what the queue wanted
    // to retry then.
    state.now += pause;
    paused += pause;
  }
  throw new Error(`Within an hour only ${server.media.length} of ${count} arrive.`);
}

const IDS = ['1', '2', '3', '4', '5', '6'];

test('uploads all photos in the order of their selection even if the server fails once', async () => {
  const { server } = setup;
  for (const id of IDS) await setup.queued(id);
  // Hits photo 1 only. The others must not overtake it, although they could be sent during its
  // pause.
  server.mishap = 503;
  await sendAlone(IDS.length);
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(IDS);
});

test('if every third upload fails, retries so soon that six photos lose less than three seconds', async () => {
  const { server } = setup;
  for (const id of IDS) await setup.queued(id);
  const { post } = server.http;
  server.http.post = async (path: string, ...rest: unknown[]) => {
    // `uploads` counts earlier uploads, failed ones included, so the remainder 2 marks the 3rd,
    // 6th and 9th. Six photos take eight uploads here: the 3rd and 6th fail, which leaves two
    // pauses to fit into three seconds.
    if (path === '/midias/upload' && server.uploads % 3 === 2) server.mishap = 503;
    return (await post(path, ...(rest as []))) as never;
  };
  expect(await sendAlone(IDS.length)).toBeLessThan(3);
});

test('retries ever more rarely while the connection is lost, then uploads all photos in order', async () => {
  const { server } = setup;
  for (const id of IDS) await setup.queued(id);
  const { get } = server.http;
  let asked = 0;
  server.http.get = async (path: string) => {
    asked += 1;
    // Reads 1 to 11 fail, and the twelfth is the first to succeed.
    if (asked < 12) throw failure();
    return (await get(path)) as never;
  };
  // With a fixed pause of one second, eleven failures would cost at most 11 seconds, so more than
  // 30 requires longer pauses.
  expect(await sendAlone(IDS.length)).toBeGreaterThan(30);
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(IDS);
});

test('uploads all other photos within 15 seconds if some uploads always fail', async () => {
  const { server } = setup;
  for (const id of IDS) await setup.queued(id);
  const { post } = server.http;
  server.http.post = async (path: string, body: unknown, ...rest: unknown[]) => {
    const id = body instanceof FormData && body.get('client_upload_id');
    // Throws before the server is reached, at every attempt. Requests without such an id, for
    // example those that create answers, still pass.
    if (id === '1' || id === '2' || id === '4') throw failure();
    return (await post(path, body, ...(rest as []))) as never;
  };
  // Only three of the six can arrive. Keeping the order at any price would block them behind photo
  // 1 for ever, so the queue has to let others pass a photo that keeps failing.
  expect(await sendAlone(3)).toBeLessThan(15);
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(['3', '5', '6']);
});

// The first three statuses say nothing against the photo itself, so no refusal may be recorded.
// Status 413 rejects this very file, which counts as its first refusal.
test.each([
  [401, undefined],
  [429, undefined],
  [503, undefined],
  [413, { times: 1, code: 'HTTP_413' }],
])('keeps a photo after status %i, and records the server’s refusal as %j', async (status, refusal) => {
  const { key } = await setup.queued('1');
  setup.server.mishap = status;
  await setup.queue.wakeEvidenceQueue();
  const { refused } = (await EvidenceStore.get(key)) ?? {};
  // Compares just these two fields, as the stored refusal may have more. Without a refusal, the
  // expression stays undefined.
  expect(refused && { times: refused.times, code: refused.code }).toEqual(refusal);
  expect(await (await EvidenceStore.original(key))?.text()).toBe('photo');

  // discarding deletes only refused photos
  await setup.queued('2');
  await setup.queue.waiting.discardEvidence('execution');
  // Photo 2 has never been sent, so it survives in each case: one item is left after 413, two
  // after the other statuses.
  expect(await EvidenceStore.list()).toHaveLength(refusal ? 1 : 2);
});

test('uploads the next photo if the server refuses one, and retries the refused one later', async () => {
  const { server, state, queue } = setup;
  await setup.queued('1');
  await setup.queued('2');
  server.mishap = 413;
  await queue.wakeEvidenceQueue();
  await queue.wakeEvidenceQueue();
  // The second upload was photo 2. Photo 1 must not be sent again in these runs, as its backoff
  // hasn't passed.
  expect([server.uploads, server.media.length]).toEqual([2, 1]);
  state.now += 60 * 60_000;
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(2);
});

test('a refused photo stays in the list of unsent photos during a retry, and finishing waits for it', async () => {
  const { server, queue } = setup;
  await setup.queued('1');
  server.mishap = 413;
  await queue.wakeEvidenceQueue();
  await expect(queue.waitEvidence('execution')).rejects.toThrow('Há evidências com erro');
  const asked = queue.waiting.retryRefused();
  // Started before the retry is awaited, so both overlap. `waitEvidence` throws if `refused.times`
  // isn't zero, so a photo that is being retried must no longer count as refused there.
  const finish = queue.waitEvidence('execution');
  await asked;
  // The entry must not vanish during the retry, and `isOver: false` says that the refusal isn't
  // final.
  expect(await queue.waiting.list()).toMatchObject([{ refusal: { isOver: false } }]);
  await finish;
  expect(server.media).toHaveLength(1);
});

test('finishes an execution without a refused photo if the form no longer asks for it', async () => {
  const { server, queue } = setup;
  await setup.queued('1');
  server.mishap = 413;
  await queue.wakeEvidenceQueue();
  const isLeftOut = ({ refused }: EvidenceQueueItem) => refused !== undefined;
  // The filter leaves nothing to wait for, so this resolves although the photo is still in the
  // queue.
  await queue.waitEvidence('execution', undefined, undefined, isLeftOut);
  const finish = async () => 'finished';
  // Needs the same filter again: it checks the queue anew inside the lock, and would reject with
  // "Novas evidências" for the refused photo by default.
  expect(await queue.finalizeWithEvidence('execution', ana, finish, isLeftOut)).toBe('finished');
});

test('holds back photos of an unstarted execution until the user retries them or starts the execution', async () => {
  const { server, state, queue } = setup;
  server.status = 'PENDENTE';
  const { key } = await setup.queued('1', { awaitsStart: true });
  await setup.queued('2', { awaitsStart: true });
  await queue.wakeEvidenceQueue();
  await queue.wakeEvidenceQueue();
  // Both photos are in one entry, as the list groups them by execution. Each `{}` matches any
  // refusal, but the array must have exactly two.
  expect(await queue.waiting.list()).toMatchObject([{ refused: [{}, {}], refusal: { isOver: false } }]);
  // The photos must be held back before an answer is created, or the unstarted execution would get
  // an empty one.
  expect(server.answers).toEqual([]);

  await queue.retryEvidence(key);
  await queue.wakeEvidenceQueue();
  // The user's retry sends this photo although the server still reports `PENDENTE`. Photo 2 keeps
  // waiting.
  expect(server.media).toHaveLength(1);
  server.status = 'EM_ANDAMENTO';
  // Skips the backoff of photo 2, which nobody has retried by hand.
  state.now += 60 * 60_000;
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(2);
});

test('uploads small files before a large one whose uploads time out', async () => {
  const { server } = setup;
  await setup.queued('large');
  await setup.queued('small');
  let attempts = 0;
  const { post } = server.http;
  server.http.post = async (path: string, body: unknown, request: object) => {
    const isLarge = body instanceof FormData && body.get('client_upload_id') === 'large';
    // `attempts` grows only for the large file, whose first two uploads time out and whose third
    // succeeds.
    if (isLarge && ++attempts < 3) throw new AxiosError('timeout', AxiosError.ETIMEDOUT);
    return (await post(path, body, request)) as never;
  };
  await sendAlone(2);
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(['small', 'large']);
});

/** The server refuses uploads, but no other requests, until the returned function is called. */
function refuseUploads(mishap: 503 | 'page' = 503): () => void {
  const { server } = setup;
  const { post } = server.http;
  server.http.post = async (path: string, ...rest: unknown[]) => {
    // Set anew before each upload, as a mishap is used up by one.
    if (path === '/midias/upload') server.mishap = mishap;
    return (await post(path, ...(rest as []))) as never;
  };
  return () => {
    server.http.post = post;
  };
}

const refusals = [503, 'page'] as const;
test.each(refusals)('if every upload gets the response "%s", retries ever more rarely', async (mishap) => {
  const { server, state, queue } = setup;
  const takeUploads = refuseUploads(mishap);
  // Wakes the queue once every five simulated minutes, so 120 minutes make 24 runs.
  const pass = async (minutes: number) => {
    for (let passed = 0; passed < minutes; passed += 5) {
      state.now += 5 * 60_000;
      await queue.wakeEvidenceQueue();
    }
  };
  for (const id of IDS) await setup.queued(id);
  await pass(120);
  // Sending all six photos in each of the 24 runs would take 144 uploads.
  expect(server.uploads).toBeLessThan(30);
  // A photo added during the outage must not be forgotten: it is the seventh that has to arrive
  // below.
  await setup.queued('new');
  await pass(5);
  takeUploads();
  await pass(60);
  expect(server.media).toHaveLength(IDS.length + 1);
});

test('finishing an execution continues within two minutes after the server accepts photos again', async () => {
  const { queue, advanceTime } = setup;
  const takeUploads = refuseUploads();
  await setup.queued('1');
  // Not awaited, as it keeps looking until the photo is uploaded. A 503 isn't recorded as a
  // refusal, so it doesn't end the wait.
  const finish = queue.waitEvidence('execution');
  for (let passed = 0; passed < 20 * 60; passed += 10) await advanceTime(10);
  takeUploads();
  // The pauses may have grown during the twenty minutes before, but while a user waits for the
  // finish, the next attempt has to come within these 120 seconds.
  for (let passed = 0; passed < 2 * 60; passed += 10) await advanceTime(10);
  await finish;
});

test('uploads photos while the device’s storage is full, even one that couldn’t be stored', async () => {
  const { server, queue } = setup;
  const { key } = await setup.queued('1');
  const full = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  // Makes every write to IndexedDB fail, while reading and deleting still work.
  const writes = [vi.spyOn(IDBObjectStore.prototype, 'put'), vi.spyOn(IDBObjectStore.prototype, 'add')];
  for (const write of writes) write.mockImplementation(full);
  server.mishap = 413;
  await queue.wakeEvidenceQueue();
  // The refusal can be read back although it couldn't be written to the database. Otherwise the
  // queue would send the photo again at once.
  expect(await EvidenceStore.get(key)).toMatchObject({ refused: { times: 1 } });
  await queue.enqueueEvidence(photo('2'), file);
  await queue.retryEvidence(key);
  await queue.waitEvidence('execution');
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(['2', '1']);

  // This photo can't be sent before its execution exists on the server. Without storage it would
  // be lost with the page, so the user must get an error instead.
  const resting = photo('3', { execution: 'local', awaitsExecution: true });
  await expect(queue.enqueueEvidence(resting, file)).rejects.toThrow('Falha ao guardar');
  // The prototype is shared by all tests, so later ones couldn't store anything without this.
  for (const write of writes) write.mockRestore();
});

test.each(['PAUSADO', 'BLOQUEADO', 'RETRY', 'ENVIANDO'])(
  'uploads a photo that a former version has stored in the state %s',
  async (state) => {
    const { key } = await setup.queued('1');
    // Lies a minute ahead of a clock that this test doesn't move, so the upload succeeds only if
    // the old waiting time is ignored.
    const nextAttempt = setup.state.now + 60_000;
    await EvidenceStore.update(key, { state, nextAttempt, error: 'falhou', attempts: 9 } as object);
    await setup.queue.wakeEvidenceQueue();
    expect(setup.server.media).toHaveLength(1);
  },
);

test('adds a photo to the existing answer if another device has created that answer at the same moment', async () => {
  const { server, state, queue } = setup;
  await setup.queued('1');
  const { get } = server.http;
  server.http.get = async (path: string) => {
    const seen = await get(path);
    // Runs after the list was read: the queue sees no answer and tries to create one, while the
    // server already has the other device's.
    if (path.endsWith('/respostas')) server.answers = [{ id: 'other', pergunta_id: 'question' }];
    return seen as never;
  };
  await queue.wakeEvidenceQueue();
  state.now += 2000;
  await queue.wakeEvidenceQueue();
  expect(server.media).toMatchObject([{ resposta_id: 'other' }]);
});

test('stops uploading photos to a cancelled execution, and shows the user the reason', async () => {
  const { server, queue } = setup;
  await setup.queued('1');
  await setup.queued('2');
  server.status = 'CANCELADA';
  const reads = vi.spyOn(server.http, 'get');
  await queue.wakeEvidenceQueue();
  // One look at the execution must do for both photos, as its cancellation applies to all of its
  // evidence.
  expect(reads).toHaveBeenCalledOnce();
  const sentence = 'Execução não aceita mais evidências. O arquivo foi preservado neste dispositivo.';
  expect(await queue.waiting.list()).toMatchObject([{ refusal: { sentence, isOver: true } }]);
  await expect(queue.waitEvidence('execution')).rejects.toThrow('Há evidências com erro.');
  await queue.waiting.discardEvidence('execution');
  expect(await EvidenceStore.list()).toEqual([]);
});

test('keeps another user’s photos on the device, and uploads them when that user signs in again', async () => {
  const { server, state, queue } = setup;
  const item = await setup.queued('1');
  state.context = { ...ana, user: 'bia' };
  await queue.wakeEvidenceQueue();
  // Must have no effect, as the photo belongs to another user. The upload at the end proves that
  // it is still there.
  await queue.removeEvidence(item);
  expect([server.uploads, await queue.waiting.list()]).toEqual([0, []]);
  state.context = ana;
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(1);
});

test('continues an upload after a token refresh, but aborts it after a Portal switch', async () => {
  const { server, state, queue } = setup;
  const { key } = await setup.queued('1');
  // A promise that never settles keeps the upload running until it is aborted.
  server.mishap = new Promise(() => {});
  const run = queue.wakeEvidenceQueue();
  await vi.waitFor(() => expect(server.uploads).toBe(1));
  // A new object with equal values, as after a token refresh. Contexts must be compared by their
  // fields, not by identity.
  state.context = { ...ana };
  queue.abortObsoleteUpload();
  // If the upload had been aborted, `run` would settle first and win against the 50 ms timer.
  expect(await Promise.race([run, new Promise((resolve) => setTimeout(resolve, 50, 'going on'))])).toBe(
    'going on',
  );

  state.context = { ...ana, tenant: 'other' };
  queue.abortObsoleteUpload();
  await run;
  // An abort by the app isn't a refusal by the server, so the photo must stay ready for its owner.
  expect((await EvidenceStore.get(key))?.refused).toBeUndefined();
  expect(server.media).toEqual([]);
});

test('repeats an upload that was aborted by signing out when the same user signs in again', async () => {
  const { server, state, queue } = setup;
  await setup.queued('1');
  server.mishap = new Promise(() => {});
  const run = queue.wakeEvidenceQueue();
  await vi.waitFor(() => expect(server.uploads).toBe(1));
  state.context = null;
  queue.abortObsoleteUpload();
  await run;

  state.context = ana;
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(1);
});

test('doesn’t finish an execution until a photo that was added at the last moment is uploaded', async () => {
  const { queue } = setup;
  const finish = vi.fn(async () => 'finished');
  // Not awaited, so the finish starts while the photo is being stored. Both take the finalize
  // lock, so the finish checks the queue only after the photo is in it.
  const storing = setup.queued('1');
  await expect(queue.finalizeWithEvidence('execution', ana, finish)).rejects.toThrow('Novas evidências');
  await storing;
  await queue.waitEvidence('execution');
  expect(await queue.finalizeWithEvidence('execution', ana, finish)).toBe('finished');
  // The rejected first attempt must not have sent the finish request.
  expect(finish).toHaveBeenCalledOnce();
});

test('uploads photos of an execution created offline only after the server has created it', async () => {
  const { server, state, queue } = setup;
  const own = { execution: 'local', snapshot: '["form","question"]', awaitsExecution: true } as const;
  await setup.queued('1', own);
  await setup.queued('2', { ...own, type: 'ASSINATURA' });
  await setup.queued('3', { ...own, type: 'ASSINATURA' });
  // Neither a run for the right user nor one for another tenant may send or drop evidence whose
  // execution has no server id yet.
  for (const context of [ana, { ...ana, tenant: 'other' }, ana]) {
    state.context = context;
    await queue.wakeEvidenceQueue();
  }
  const resting = await queue.executionEvidence('local');
  // Signature 3 has replaced signature 2, as both answer the same question.
  expect(resting.map((item) => item.client_upload_id)).toEqual(['1', '3']);

  const lost = await setup.queued('4', { ...own, question: 'deleted since' });
  expect(await queue.createdExecutionEvidence.moveToServerExecution('local', 'execution')).toEqual([
    'deleted since',
  ]);
  // A repeated move, for example after an interruption, must not duplicate anything: the server
  // gets exactly two files.
  await queue.createdExecutionEvidence.moveToServerExecution('local', 'execution');
  await queue.waitEvidence('execution');
  expect(server.media).toMatchObject([
    { execucao_id: 'execution', tipo: 'FOTO', client_upload_id: '1' },
    { execucao_id: 'execution', tipo: 'ASSINATURA', client_upload_id: '3' },
  ]);
  // The photo without a question stays on the device instead of being deleted silently.
  expect((await EvidenceStore.list()).map(({ key }) => key)).toEqual([lost.key]);
});

test('doesn’t load the form again at each attempt to upload a photo whose question was deleted', async () => {
  const { server, state, queue } = setup;
  const { createdExecutionEvidence } = queue;
  await setup.queued('1', { question: 'deleted since', snapshot: '["version","deleted since"]' });
  await queue.wakeEvidenceQueue();
  // Spied only now, so that reads of the first run don't count.
  const reads = vi.spyOn(server.http, 'get');
  for (let run = 0; run < 3; run += 1) {
    expect(await createdExecutionEvidence.moveToServerExecution('local', 'execution')).toEqual([
      'deleted since',
    ]);
  }
  // The execution is still listed as waiting, so it isn't finished without this photo.
  expect([...(await createdExecutionEvidence.listWaitingExecutions())]).toEqual(['local']);
  expect(reads).not.toHaveBeenCalled();
  state.now += 60 * 60_000;
  await createdExecutionEvidence.moveToServerExecution('local', 'execution');
  // After an hour the form is read once more, as the question may be back by then.
  expect(reads).toHaveBeenCalledOnce();
});
