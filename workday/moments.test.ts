/*
 * Plays through single moments of a working day at which something goes wrong, such as a lost
 * response, a killed app, a change in a browser or a damaged record, and checks what the phone and
 * the server hold afterwards. Each test starts with a new server, phone and pair of workers, the
 * first of whom is signed in and has downloaded executions. Tests step into a running sync through
 * the shared `onCall` hook, which receives the names of calls such as "after commitTransaction".
 * The connection is a switch that helpers turn off and on again, so that a test decides when the
 * queue can be sent.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../src/client/testBrowser';
import { isMediaQuestion } from '../src/form/questionTypes';
import type { FormQuestion } from '../src/form/records/formRecords';
import { bindingFromGrant } from '../src/offline/localFirst/binding';
import { StoreTransaction } from '../src/offline/localFirst/store/transaction';
import { OUTBOX_QUEUE_KEY } from '../src/offline/outbox/outboxRecords';
import { pickOwnerIds } from '../src/offline/vault/transactions/offlineScope';
import { SampleRandom } from '../standins/backend/sample/random';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { startTestServer, type TestServer } from '../standins/backend/testing/testServer';
import { AppKilled } from './expectedFailures';
import { createWorkers } from './people/createWorkers';
import { type NotebookPage, serialiseContent } from './people/notebook';
import type { Worker } from './people/worker';
import { SharedPhone } from './phone/sharedPhone';
import { SimulatedClock } from './simulatedClock';

let server: TestServer;
let phone: SharedPhone;
let worker: Worker;
let colleague: Worker;
/**
 * Tests replace this function while the phone is in use. It may return a promise, which the
 * callback in `beforeEach` awaits, so a handler can do work in the middle of a call.
 */
let onCall: (name: string) => unknown;

beforeEach(async () => {
  stubBrowser();
  // disables the intervals of killed apps, which would report that they hang
  vi.stubGlobal('setInterval', () => 0);
  // Some tests leave their handler in place, which would otherwise act during the setup of the
  // next test.
  onCall = () => {};
  // Fixed seeds give each test the same delays and the same workers, so a failure can be repeated.
  const clock = new SimulatedClock(new SampleRandom('a quiet clock'));
  server = clock.withLatency(await startTestServer({ isSparing: true }));
  // Looks up `onCall` anew for each call. Passing the function itself would tie the phone to the
  // empty one set above.
  phone = new SharedPhone(server, clock, async (name) => {
    await onCall(name);
  });
  const [joao, luana] = await createWorkers(server, new SampleRandom('a quiet day'));
  if (!joao || !luana) throw new Error('Nobody works today.');
  [worker, colleague] = [joao, luana];
  // The executions must exist before the download below, as most helpers take theirs from the
  // phone's routine.
  await worker.planner.ensureOpenExecutions(worker.identity.usuarioId, 3);
  await phone.signIn(worker.email, worker.planner.portal.nome);
  await phone.app.packages.sync(worker.identity);
});

/** Enters a final observation in the first execution of the routine. */
async function answer() {
  // Takes the first item each time, so a second call returns to the same execution as long as it
  // stays first in the list. Several tests rely on this to add newer answers to an earlier one.
  const { items } = await phone.app.packages.readRoutine(worker.identity);
  // There is no page if the execution can't be filled, for example because it is locked by a
  // conflict. The error then stops the test here instead of letting it pass without an answer.
  const page = await worker.openAndVerify(phone.app, items[0]?.id ?? '');
  if (!page) throw new Error('There is nothing to fill in.');
  await worker.saveFinalObservation(phone, page);
  return page;
}

/**
 * Uses the form of the page to serialise, so that the result can be compared with `page.content`
 * as a string.
 */
const onServer = async ({ form, executionId }: NotebookPage) =>
  serialiseContent(form, await worker.planner.readServerContent(executionId));

/**
 * The execution is finished without a connection and so waits in the send queue. The connection is
 * back on return, and the test chooses the moment of the sync.
 */
async function finishOffline() {
  phone.connection.isConnected = false;
  const page = await answer();
  await worker.finish(phone, page);
  phone.connection.isConnected = true;
  return page;
}

/**
 * Unlike `finishOffline`, this opens an execution through the worker's random choice, to get a
 * second one into the queue behind the first.
 */
async function finishNextOffline() {
  phone.connection.isConnected = false;
  const page = (await worker.openRandomExecution(phone)) ?? expect.fail();
  await worker.saveFinalObservation(phone, page);
  await worker.finish(phone, page);
  phone.connection.isConnected = true;
  return page;
}

/** Disconnects the phone after the server has accepted an upload, but before the response arrives. */
async function loseResponse() {
  // The name begins with "after", so the server has already stored the upload when the connection
  // goes. The phone can't tell this from an upload that never arrived.
  onCall = (name) => {
    if (/after POST .*db-first/.test(name)) phone.connection.isConnected = false;
  };
  // The sync has to cope with the lost response by itself: if it rejected, the calling test would
  // fail here.
  await phone.app.runner.queue.sync(worker.identity);
  // Otherwise the next upload would cut the connection again.
  onCall = () => {};
  phone.connection.isConnected = true;
}

/** Kills the app after so many transactions of a download. Returns true if the download had ended before. */
async function downloadUntil(commits: number): Promise<boolean> {
  // Counts down to the kill: with `commits` at 2, the first commit leaves 1 and the second leaves
  // 0, which kills the app. Further commits go below 0 and do nothing. If the download has only
  // one commit, the kill never comes and the result is true.
  let left = commits;
  onCall = (name) => {
    if (name === 'after commitTransaction' && --left === 0) phone.killApp();
  };
  const isWhole = await phone
    .runInApp(() => phone.app.packages.sync(worker.identity))
    .then(
      () => true,
      (failure) => {
        // Only the kill counts as an interrupted download; other failures still fail the test.
        if (failure instanceof AppKilled) return false;
        throw failure;
      },
    );
  onCall = () => {};
  // An empty transaction unlocks the vault of the app now in use, so that the caller can read from
  // it. `phone.app` is read again here, as the app from before the kill is of no use.
  await phone.app.guard.vaultSession(worker.identity).transaction('unlock', async () => {});
  return isWhole;
}

// The refusal is set up without a count and affects only the first upload; the second sync gets
// through.
test('the send queue shows why the server refused a finished execution, until a retry succeeds', async () => {
  const page = await finishOffline();
  const { queue, reading } = phone.app.runner;
  const { interference } = server.backend;
  interference.refuse('POST /execucoes/*/sincronizacao-local/db-first', 422, 'VALIDATION_ERROR');
  await queue.sync(worker.identity);
  const [waiting] = await reading.pendingFinished(worker.identity);
  // The text must contain a space, so a sentence is expected: the bare code VALIDATION_ERROR
  // wouldn't match.
  expect(waiting).toMatchObject({ id: page.executionId, refusal: expect.stringContaining(' ') });
  // Without this, the refused execution could still be waiting for its next attempt when the
  // second sync runs.
  await queue.resetBackoff(worker.identity);
  await queue.sync(worker.identity);
  expect(await reading.pendingFinished(worker.identity)).toEqual([]);
});

test('after a lost response, the next sync repeats the upload and also sends newer answers', async () => {
  await answer();
  await loseResponse();
  const page = await answer();
  await phone.app.runner.queue.sync(worker.identity);
  // The upload with the lost response is repeated once. That the server then holds `page.content`
  // shows that the answers entered since were sent as well, and not taken for part of the repeat.
  expect(phone.retryVerifier.retryCount).toBe(1);
  expect(await onServer(page)).toBe(page.content);
});

test('an execution finished offline is sent completely although the response to an earlier upload got lost', async () => {
  await answer();
  await loseResponse();
  // The queue now has two things to settle: an upload whose outcome the phone doesn't know, and
  // the finished version of the same execution.
  const page = await finishOffline();
  await phone.app.runner.queue.sync(worker.identity);
  expect(phone.retryVerifier.retryCount).toBe(1);
  expect(await onServer(page)).toBe(page.content);
  expect(worker.planner.execution(page.executionId).record.status).toBe('FINALIZADA');
});

test('a worker can finish an execution while the phone is still sending its earlier answers', async () => {
  const page = await answer();
  // Acts just before the upload leaves, when the phone has already chosen what to send. The
  // handler removes itself first, so that a later upload doesn't finish the execution a second
  // time.
  onCall = async (name) => {
    if (!/before POST .*db-first/.test(name)) return;
    onCall = () => {};
    await worker.finish(phone, page);
  };
  await phone.runInApp(() => phone.app.runner.queue.sync(worker.identity));
  // the app starts the next sync by itself
  const status = () => worker.planner.execution(page.executionId).record.status;
  // The test has no promise for the sync that follows, so it asks for the status repeatedly until
  // the execution has arrived.
  await expect.poll(status, { timeout: 20_000 }).toBe('FINALIZADA');
  expect(await onServer(page)).toBe(page.content);
});

test.each(['FOTO', 'ASSINATURA'])(
  'a sync also sends an attachment (%s) that the worker adds while the sync is running',
  async (type) => {
    const takesIt = (question: FormQuestion) => question.tipo_pergunta_codigo === type;
    // enough executions to have one of each form
    await worker.planner.ensureOpenExecutions(worker.identity.usuarioId, 12);
    await phone.app.packages.sync(worker.identity);
    const ids = [...worker.planner.portal.execucoes.keys()];
    // Which form an execution has is up to the sample data, so all are opened, and the first page
    // with a question of the wanted type is used. Executions that can't be filled give null and
    // are passed over.
    const pages = await Promise.all(ids.map((id) => worker.openAndVerify(phone.app, id)));
    const page = pages.find((each) => each?.questions.some(takesIt));
    const question = page?.questions.find(takesIt);
    if (!page || !question) throw new Error('Nobody asks for it today.');
    // Answers a question without an attachment first: there has to be something to upload, or the
    // handler below would never be called.
    await worker.answer(
      phone,
      page,
      page.questions.find((other) => !isMediaQuestion(other)),
      true,
    );

    const sending = phone.app.runner.queue;
    let wasSending = false;
    onCall = async (name) => {
      if (!/before POST .*db-first/.test(name)) return;
      onCall = () => {};
      await worker.attachMedia(phone, page, question);
      // Has to be read at this moment, as the sync has ended by the time of the expectations. It
      // proves that the attachment was added during the sync and not after it.
      wasSending = sending.hasActiveSync(worker.identity);
    };
    await phone.runInApp(() => sending.sync(worker.identity));
    expect(wasSending).toBe(true);
    expect(await onServer(page)).toBe(page.content);
  },
);

test('an outdated list from the server doesn’t remove an execution that the phone has just sent', async () => {
  const { executionId } = await finishOffline();
  const { preparation, queue, reading } = phone.app.runner;
  // Stands for the time at which the outdated list was requested: after the execution was
  // finished, but before its upload.
  const requestedAt = performance.now();
  let hasResponded = false;
  let older: Promise<void> | undefined;
  onCall = (name) => {
    // Commits also happen before the upload. The flag makes the handler wait for the first one
    // after the server's response.
    if (/after POST .*db-first/.test(name)) hasResponded = true;
    // while the phone stores the receipt
    if (hasResponded && name === 'before commitTransaction') {
      // Starts the removal only once, even if more commits follow, and doesn't wait for it, so
      // that it competes with the storing of the receipt.
      older ??= preparation.removeReopenedExecutionCopy(worker.identity, executionId, requestedAt);
      // Keeps the early rejection from being reported as unhandled. `older` itself still rejects,
      // which is expected below.
      older.catch(() => {});
    }
  };
  await queue.sync(worker.identity);
  await expect(older).rejects.toThrow('WORK_PACKAGE_CHANGED_RESTART');
  // a download that began before the upload has to start again, too
  await expect(
    preparation.removeExecutionCopyUnlessBegun(worker.identity, executionId, requestedAt),
  ).rejects.toThrow('WORK_PACKAGE_CHANGED_RESTART');
  expect((await reading.read(worker.identity, executionId))?.structure.execution.status).toBe('FINALIZADA');
});

test('the phone restarts the download of executions if it uploads one of them at the same time', async () => {
  const { packages, runner } = phone.app;
  await answer();
  await runner.queue.sync(worker.identity);
  await finishOffline();
  // Runs a complete upload between the server's answer to the download and the moment the phone
  // stores it, so the downloaded package is out of date at once.
  onCall = async (name) => {
    if (!/after POST .*pacote/.test(name)) return;
    onCall = () => {};
    await runner.queue.sync(worker.identity);
  };
  // The first call is made useless by the upload, and the second brings the current state.
  expect(await packages.sync(worker.identity)).toMatchObject({ complete: true, calls: 2 });
});

test('a worker can correct an execution that was sent back, even if the response to its upload got lost', async () => {
  const { packages, runner } = phone.app;
  const { executionId } = await finishOffline();
  await loseResponse();
  // Changes the server's record directly, as if a reviewer had sent the execution back. The phone
  // still doesn't know that its upload was accepted.
  worker.planner.execution(executionId).record.status = 'CORRECAO_SOLICITADA';
  await packages.sync(worker.identity);
  await runner.queue.sync(worker.identity);
  let commits = 1;
  // Kills the download after one commit, then after two, and so on, until one runs to its end.
  // Each attempt continues from what the previous kill left in the vault.
  while (!(await downloadUntil(commits))) commits += 1;

  // The app is taken from the phone again: `packages` and `runner` above belong to the one from
  // before the kills.
  const { app } = phone;
  const { items } = await app.packages.readRoutine(worker.identity);
  const listed = items.find(({ id }) => id === executionId);
  expect(listed).toMatchObject({ status: 'CORRECAO_SOLICITADA', conflict: null });
  // The phone must have let go of its finished version, so that the correction starts from the
  // server's.
  expect(await app.runner.reading.owns(worker.identity, executionId)).toBe(false);
});

test('a finished execution stays in the send queue if the response to its upload got lost', async () => {
  const { packages, runner } = phone.app;
  const { executionId } = await finishOffline();
  await loseResponse();
  await packages.sync(worker.identity);
  const queue = await runner.reading.pendingFinished(worker.identity);
  // The download shows the execution as finished on the server, but the phone has no receipt for
  // its own upload. It therefore keeps the entry in a state that allows a retry.
  expect(queue).toMatchObject([{ id: executionId, state: 'ERRO_RECUPERAVEL' }]);
  await runner.queue.sync(worker.identity);
  const { items } = await packages.readRoutine(worker.identity);
  expect(items.find(({ id }) => id === executionId)).toMatchObject({ conflict: null });
});

test('a worker who discarded the phone’s answers can still correct the execution if a reviewer asks for it', async () => {
  const { packages, runner } = phone.app;
  const { executionId } = await finishOffline();
  // the execution was finished in a browser meanwhile
  const { record } = worker.planner.execution(executionId);
  record.status = 'AGUARDANDO_REVISAO';
  // The upload meets an execution that has already ended, which leaves the conflict that the
  // worker then discards.
  await runner.queue.sync(worker.identity);
  await worker.discardEndedExecutions(phone);
  // The phone first learns that the execution awaits review, and only with the next download that
  // it was sent back.
  await packages.sync(worker.identity);
  record.status = 'CORRECAO_SOLICITADA';
  await packages.sync(worker.identity);

  const { items } = await packages.readRoutine(worker.identity);
  expect(items.find(({ id }) => id === executionId)).toMatchObject({ conflict: null });
});

test('an execution that was started on the phone and finished in a browser can be corrected on the phone', async () => {
  const { packages, runner } = phone.app;
  const { executionId } = await answer();
  await runner.queue.sync(worker.identity);
  const { record } = worker.planner.execution(executionId);
  record.status = 'AGUARDANDO_REVISAO';
  await packages.sync(worker.identity);
  // All answers had been sent before the execution was finished in the browser, so there is
  // nothing to keep and no conflict to show.
  expect(await runner.reading.retainedConflicts(worker.identity)).toEqual([]);

  record.status = 'CORRECAO_SOLICITADA';
  await packages.sync(worker.identity);
  const { items } = await packages.readRoutine(worker.identity);
  expect(items.find(({ id }) => id === executionId)).toMatchObject({ conflict: null });
  expect(await runner.reading.owns(worker.identity, executionId)).toBe(false);
});

test('unsent answers are kept if the execution is assigned to a colleague and then back to the worker', async () => {
  const { packages, runner } = phone.app;
  const { executionId } = await answer();
  await runner.queue.sync(worker.identity);
  phone.connection.isConnected = false;
  // These answers stay unsent, while the earlier ones are already on the server.
  const page = await answer();
  phone.connection.isConnected = true;
  const { record } = worker.planner.execution(executionId);
  // The phone syncs after each change, so it sees the execution leave the worker and come back.
  for (const usuario_id of ['somebody else', worker.identity.usuarioId]) {
    record.usuario_id = usuario_id;
    await packages.sync(worker.identity);
  }
  await runner.queue.sync(worker.identity);
  // Makes sure that both calls answered the same execution; otherwise the comparison below would
  // prove nothing.
  expect(page.executionId).toBe(executionId);
  expect(await onServer(page)).toBe(page.content);
});

test('the next sync downloads an execution again if the phone has locked or removed its copy', async () => {
  const { packages, runner } = phone.app;
  const before = (await packages.readRoutine(worker.identity)).items;
  // The first two items of the routine lose their copies in different ways: one gets locked, and
  // the other is removed.
  const [refused = '', answeredOnline = ''] = before.map(({ id }) => id);
  await runner.filling.block(worker.identity, refused, 'LOCALFIRST_ACCESS_CHANGED');
  await runner.preparation.retirePristine(worker.identity, answeredOnline);
  await packages.sync(worker.identity);

  const { items } = await packages.readRoutine(worker.identity);
  // Both lists are sorted, as the new download may change the order.
  expect(items.map(({ id }) => id).sort()).toEqual(before.map(({ id }) => id).sort());
  expect(items.every(({ operational, conflict }) => operational === 'READY' && !conflict)).toBe(true);
});

test('if some executions can’t be prepared for offline use, the phone still downloads the others', async () => {
  const { identity, planner } = worker;
  const before = new Set(planner.portal.execucoes.keys());
  await planner.ensureOpenExecutions(identity.usuarioId, 6);
  // Picks from the executions added just now, which the phone hasn't downloaded yet. One gets an
  // entry in the old send queue, another a form that doesn't fit, and the rest must be unaffected.
  const [odd = '', mixedUp = '', ...others] = [...planner.portal.execucoes.keys()].filter(
    (id) => !before.has(id),
  );
  // Pretends that the older outbox still has an operation for this execution, so it mustn't be
  // prepared in the new store as well.
  const sentByItself = { ...pickOwnerIds(identity), operations: [{ execution_id: odd }] };
  await phone.app.guard
    .vaultSession(identity)
    .transaction('unlock', (vault) => vault.put(OUTBOX_QUEUE_KEY, sentByItself));

  const { record } = planner.execution(mixedUp);
  // Gives the frozen form another id, so that it no longer matches the rest of the execution.
  changeFrozenForm(record, ({ formulario }) => {
    formulario.id = identity.usuarioId;
  });

  await phone.app.packages.sync(identity);
  const { items } = await phone.app.packages.readRoutine(identity);
  const reasons = new Map(items.map((item) => [item.id, item.eligibility_code]));
  // Each execution must show its own reason, which also proves that both are still listed.
  expect(reasons.get(odd)).toBe('LOCALFIRST_LEGACY_OUTBOX_PRESENT');
  expect(reasons.get(mixedUp)).toBe('START2_SNAPSHOT_MISMATCH');
  for (const id of others) expect(await worker.openAndVerify(phone.app, id)).not.toBeNull();
});

test('the worker’s list of executions stays complete if the app is killed at any point of a download', async () => {
  const ids = [...worker.planner.portal.execucoes.keys()];
  let isWhole = false;
  // Each round lets the download get one commit further before the kill, so every point between
  // two transactions is tried until a download ends undisturbed.
  for (let commits = 1; !isWhole; commits += 1) {
    // moving an execution creates a new version, which is downloaded again
    await worker.planner.moveExecutions(ids);
    isWhole = await downloadUntil(commits);
    const { items } = await phone.app.packages.readRoutine(worker.identity);
    expect(items.map(({ id }) => id).sort()).toEqual(ids.sort());
  }
});

test('an execution that was sent back can be corrected even if its upload is repeated during a download', async () => {
  const { identity, planner } = worker;
  const { packages, runner } = phone.app;
  let isWhole = false;
  for (let commits = 1; !isWhole; commits += 1) {
    // Each round uses up one execution, so the supply is refilled first.
    await planner.ensureOpenExecutions(identity.usuarioId, 3);
    await packages.sync(identity);
    const { executionId } = await finishOffline();
    await loseResponse();
    const { record } = planner.execution(executionId);
    record.status = 'CORRECAO_SOLICITADA';
    let receipt: Promise<unknown> | undefined;
    let left = commits;
    onCall = (name) => {
      // Starts the repeated upload after the chosen commit without waiting for it, so that it
      // overlaps with the rest of the download.
      if (name === 'after commitTransaction' && --left === 0) receipt = runner.queue.sync(identity);
    };
    await packages.sync(identity);
    // If the download had fewer commits than this round asked for, the upload never started, and
    // all moments have been tried.
    isWhole = receipt === undefined;
    // In the last round, the upload is still outstanding and runs after the download instead.
    await (receipt ?? runner.queue.sync(identity));
    await packages.sync(identity);
    const { items } = await packages.readRoutine(identity);
    expect(items.find(({ id }) => id === executionId)).toMatchObject({ conflict: null });
    expect(await runner.reading.owns(identity, executionId)).toBe(false);
    // keeps this execution out of the next round
    record.status = 'FINALIZADA';
  }
});

/**
 * Gives the id of the execution that `answer` will open, so that a test can change it beforehand.
 */
const firstOfTheDay = async () => {
  const { items } = await phone.app.packages.readRoutine(worker.identity);
  return items[0]?.id ?? '';
};

const answerAtDesk = (id: string) => worker.browser.answer(id);

/** Locks an execution that was begun in a browser, as earlier versions of the program did. */
async function lockOut(id: string) {
  const conflict = 'WORK_PACKAGE_STATUS_CHANGED';
  const { packages, runner } = phone.app;
  await answerAtDesk(id);
  // The phone must have learnt of the browser's answer before the lock is set, or this download
  // could come after it and undo it.
  await packages.sync(worker.identity);
  // The lock is recorded in two places, with the execution's data and in the list of executions,
  // and both must agree.
  await runner.preparation.markPackageConflict(worker.identity, id, conflict);
  await packages.store.recordExecutionEnd(worker.identity, id, { retired: false, conflict });
}

const refuse = (id: string) =>
  phone.app.runner.filling.block(worker.identity, id, 'LOCALFIRST_ACCESS_CHANGED');

type Act = (id: string) => Promise<unknown>;

// `before` happens ahead of the worker's first answer on the phone, and `after` follows it. In
// each case a single download must be enough to make the execution fillable again.
test.each<[string, { before?: Act; after?: Act }]>([
  ['an answer in a browser', { before: answerAtDesk }],
  ['an answer in a browser that the phone learns of later', { after: answerAtDesk }],
  ['a lock by an earlier version of the app', { after: lockOut }],
  ['a refusal by the server that lasted a moment', { after: refuse }],
])('a worker can still fill an execution on the phone after this event: %s', async (_, { before, after }) => {
  const { packages, runner } = phone.app;
  const { identity, planner } = worker;
  const id = await firstOfTheDay();
  await before?.(id);
  await answer();
  await after?.(id);
  await packages.sync(identity);
  const page = await answer();
  await runner.queue.sync(identity);
  expect(page.executionId).toBe(id);
  // The server may hold answers from the browser as well as from the phone, so the browser's are
  // passed along instead of expecting exactly the page's content.
  expect(page.matchesServer(await planner.readServerContent(id), planner.browserAnswers.get(id))).toBe(true);
});

test.each([
  ['only started on the phone', false, false],
  ['finished on the phone while offline', false, true],
  ['finished on the phone after its first answers were sent', true, true],
])(
  'the phone keeps its answers to an execution that was finished in a browser until they are discarded (%s)',
  async (_, isDrafted, isFinished) => {
    const { packages, runner } = phone.app;
    const { identity, browser } = worker;
    const id = await firstOfTheDay();
    await answer();
    if (isDrafted) await runner.queue.sync(identity);
    // Both ways enter answers once more, so even in the case with an earlier sync the phone has
    // something unsent when the browser finishes the execution.
    await (isFinished ? finishOffline() : answer());
    await browser.finish(id);
    // Noted before the phone syncs, to show at the end that neither the sync nor the discarding
    // changed the server's content.
    const atDesk = await worker.planner.readServerContent(id);
    await packages.sync(identity);
    await runner.queue.sync(identity);

    const { reading, discards } = runner;
    // A finished execution is kept in the send queue and a started one among the conflicts.
    // Joining both lists lets one expectation cover all three cases, and it also fails if an
    // execution appears in both.
    const kept = [
      ...(await reading.pendingFinished(identity)),
      ...(await reading.retainedConflicts(identity)),
    ];
    expect(kept).toMatchObject([{ id, state: 'CONFLITO', conflictCode: 'LOCALFIRST_EXECUTION_FINALIZED' }]);
    // also fails if the phone no longer shows what was entered
    expect(await worker.openAndVerify(phone.app, id)).toBeNull();

    // Only this explicit step may remove the answers; the syncs above had to leave them alone.
    await discards.discardConfirmedCancelled(identity, id);
    expect(await reading.pendingWorkCount(identity)).toBe(0);
    expect(await reading.read(identity, id)).toBeNull();
    expect(await worker.planner.readServerContent(id)).toEqual(atDesk);
  },
);

test('the phone sends the next finished execution although the previous one was also finished in a browser', async () => {
  const { packages, runner } = phone.app;
  const { identity } = worker;
  const { executionId } = await answer();
  await runner.queue.sync(identity);
  await finishOffline();
  const next = await finishNextOffline();
  // The browser finishes the first execution while both are waiting in the queue, so the first
  // upload meets a conflict before the second has its turn.
  await worker.browser.finish(executionId);
  await runner.queue.sync(identity);
  expect(await onServer(next)).toBe(next.content);
  await packages.sync(identity);
  expect(await runner.reading.pendingFinished(identity)).toEqual([]);
  // The first execution leaves the send queue but must stay visible, as its answers were not
  // accepted.
  expect(await runner.reading.retainedConflicts(identity)).toMatchObject([{ id: executionId }]);
});

/** Overwrites a record in the vault; `packet` is the finished execution that is ready to be sent. */
async function damage(executionId: string, record: 'head' | 'packet' | 'prepared' | 'workItem') {
  const { identity } = worker;
  await phone.app.guard.vaultSession(identity).transaction('unlock', async (vault, unlock) => {
    // The keys are built in the same way as the program builds them, so the damaged record lies
    // exactly where the program will look for it.
    const place = bindingFromGrant(identity, unlock, executionId);
    const { keys } = await StoreTransaction.createForBinding(vault, unlock, place);
    // The vault can still return the record, but its content has none of the fields that the
    // program expects.
    await vault.put(keys[record], { kind: 'something else' });
  });
}

test.each(['head', 'packet', 'prepared'] as const)(
  'the phone still sends and downloads other executions if the record “%s” of a finished one is damaged',
  async (record) => {
    const { packages, runner } = phone.app;
    const { identity, planner } = worker;
    const { executionId } = await finishOffline();
    const next = (await worker.openRandomExecution(phone)) ?? expect.fail();
    await worker.saveFinalObservation(phone, next);
    await worker.finish(phone, next);
    await damage(executionId, record);
    await runner.queue.sync(identity);
    expect(await onServer(next)).toBe(next.content);
    // Of two finished executions, one was sent. The damaged one must still be counted, as the
    // worker's answers in it have not reached the server.
    expect(await runner.reading.pendingWorkCount(identity)).toBe(1);
    expect(await runner.reading.countRefusedExecutions(identity)).toBe(1);

    // Gives the damaged execution a new version, so the download has to deal with it instead of
    // skipping it as unchanged.
    await planner.moveExecutions([executionId]);
    await planner.ensureOpenExecutions(identity.usuarioId, 1);
    expect(await packages.sync(identity)).toMatchObject({ complete: true });
  },
);

test.each(['head', 'prepared'] as const)(
  'the phone downloads a damaged execution again only if the worker hasn’t started it (damaged record: %s)',
  async (record) => {
    const { packages, runner } = phone.app;
    const { identity, planner } = worker;
    const { executionId: begun } = await answer();
    const { items } = await packages.readRoutine(identity);
    // The test needs one execution with answers and one without: the first holds work that can't
    // be replaced, while the second can simply be fetched again.
    const untouched = items.find(({ id }) => id !== begun)?.id ?? expect.fail();
    for (const id of [begun, untouched]) await damage(id, record);
    await runner.queue.sync(identity);
    // damaged work doesn't delay an update of the app
    expect(await runner.reading.countRefusedExecutions(identity)).toBe(1);
    // Proves that the damage took effect; otherwise the successful opening after the sync would
    // show nothing.
    await expect(runner.reading.read(identity, untouched)).rejects.toThrow(/_INVALID$/);
    await planner.moveExecutions([begun]);
    expect(await packages.sync(identity)).toMatchObject({ complete: true });
    expect(await worker.openAndVerify(phone.app, untouched)).not.toBeNull();
    // Checked twice: after a download with a new version of the begun execution, and after it has
    // gone to a colleague. Neither may hide the worker's damaged answers.
    const expectInView = async () => {
      expect(await runner.reading.retainedConflicts(identity)).toMatchObject([{ id: begun }]);
      expect(await runner.reading.pendingWorkCount(identity)).toBe(1);
    };
    await expectInView();
    planner.execution(begun).record.usuario_id = colleague.identity.usuarioId;
    expect(await packages.sync(identity)).toMatchObject({ complete: true });
    await expectInView();
  },
);

test('a damaged entry hides only its own execution from the worker’s list, until the next sync restores it', async () => {
  const { packages } = phone.app;
  const { identity } = worker;
  const { executionId } = await answer();
  const listed = async () => (await packages.readRoutine(identity)).items.map(({ id }) => id);
  const before = await listed();
  await damage(executionId, 'workItem');
  // The others keep their order, and the damaged entry must not make reading the whole list fail.
  expect(await listed()).toEqual(before.filter((id) => id !== executionId));
  await packages.sync(identity);
  expect(await listed()).toEqual(before);
});

/** Removes permissions. The vault knows at once; the app uses the old ones until the server refuses a request. */
async function takeRights(codes: RegExp) {
  const { perfis, nome } = worker.planner.portal;
  // Filters all profiles of the portal, so it doesn't matter which of them the worker has.
  for (const profile of perfis.values()) {
    profile.permissoes = profile.permissoes.filter((code) => !codes.test(code));
  }
  await phone.signIn(worker.email, nome);
  const { guard } = phone.app;
  await guard.validate(true);
  await guard.vaultSession(worker.identity).transaction('unlock', async () => {});
}

test('a worker who loses the permission to fill executions still sees those with unsent answers', async () => {
  const { identity, planner } = worker;
  await finishOffline();
  const begun = (await worker.openRandomExecution(phone)) ?? expect.fail();
  await worker.saveFinalObservation(phone, begun);
  // The pattern matches this one permission only, so the worker can still see executions.
  await takeRights(/^EXECUCOES_RESPONDER$/);
  const { packages, runner } = phone.app;
  // Leaves the worker only the executions that have a page in the notebook, one finished and one
  // begun. This is why the counts below are 2.
  for (const { record } of planner.portal.execucoes.values()) {
    if (!worker.notebook.has(record.id)) record.usuario_id = colleague.identity.usuarioId;
  }
  expect(await packages.sync(identity)).toMatchObject({ complete: true });
  expect((await packages.readRoutine(identity)).items).toHaveLength(2);
  expect(await runner.reading.pendingWorkCount(identity)).toBe(2);
  expect(await runner.reading.countRefusedExecutions(identity)).toBe(2);
});

test('the phone reports no unsent work for a worker who has lost all permissions for executions', async () => {
  const { identity } = worker;
  await finishOffline();
  // Takes all permissions whose code starts with either word, in contrast to the previous test,
  // which takes a single one.
  await takeRights(/^(EXECUCOES|ATIVIDADES)_/);
  // Read after `takeRights`, which signs in again and may have put another app in place.
  const { queue, reading } = phone.app.runner;
  expect(await queue.sync(identity)).toMatchObject({ total: 0, suspended: false });
  expect(await reading.pendingWorkCount(identity)).toBe(0);
  expect(await reading.countRefusedExecutions(identity)).toBe(0);
});

test.each([
  ['with a sync in between', true],
  ['without a sync in between', false],
])(
  'a finished execution that was reassigned is sent after it is assigned to its worker again (%s)',
  async (_, isSeen) => {
    const { packages, runner } = phone.app;
    const { identity, planner } = worker;
    const { executionId } = await finishOffline();
    const { record } = planner.execution(executionId);
    record.usuario_id = colleague.identity.usuarioId;
    // The server has the execution under the colleague's name at this moment, so the upload can't
    // succeed and the phone has to keep it.
    await runner.queue.sync(identity);
    // Only in the first case does the phone also download the list while the execution belongs to
    // somebody else.
    if (isSeen) await packages.sync(identity);
    record.usuario_id = identity.usuarioId;
    await packages.sync(identity);
    await runner.queue.sync(identity);
    expect(record.status).toBe('FINALIZADA');
  },
);

test.each([
  ['new target', 'cancelled it', 'CANCELADA'],
  ['new target', 'undone the change', 'FINALIZADA'],
  ['new worker', 'cancelled it', 'CANCELADA'],
])(
  'an unsent execution that a planner changed (%s) blocks the next one until the planner has %s',
  async (change, mend, status) => {
    const { packages, runner } = phone.app;
    const { identity, planner } = worker;
    const { executionId } = await finishOffline();
    const next = await finishNextOffline();
    const { record } = planner.execution(executionId);
    // The record is changed in place, so a copy is needed: a mere reference would change along
    // with it, and there would be nothing to restore.
    const before = structuredClone(record);
    if (change === 'new target') await planner.moveExecutions([executionId]);
    else record.usuario_id = colleague.identity.usuarioId;
    // Several rounds show that the block lasts, and later that it goes away without any action by
    // the worker.
    const syncOften = async () => {
      for (let run = 0; run < 4; run += 1) {
        await runner.queue.sync(identity);
        await packages.sync(identity);
      }
    };
    await syncOften();
    // The second execution has nothing wrong with it, but must wait behind the first.
    expect(planner.execution(next.executionId).record.status).toBe('PENDENTE');

    if (mend === 'cancelled it') await planner.cancel(executionId);
    else Object.assign(record, before);
    // A cancelled execution stays CANCELADA and merely makes way for the next, whereas an undone
    // change lets the first one be sent as well.
    await syncOften();
    expect(planner.execution(next.executionId).record.status).toBe('FINALIZADA');
    expect(record.status).toBe(status);
  },
);

test('an execution that the server refused is sent only once more, even if the phone syncs several times', async () => {
  const { packages, runner } = phone.app;
  const { identity, planner } = worker;
  await finishOffline();
  let sent = 0;
  // Counts uploads as they leave the phone, so refused ones are included.
  onCall = (name) => {
    if (/before POST .*db-first/.test(name)) sent += 1;
  };
  // The count of 99 is far more than the syncs below can use up, so no upload is ever accepted.
  server.backend.interference.refuse(
    'POST /execucoes/*/sincronizacao-local/db-first',
    422,
    'VALIDATION_ERROR',
    99,
  );
  const tries = async () => {
    const before = sent;
    for (let run = 0; run < 4; run += 1) {
      await runner.queue.sync(identity);
      await packages.sync(identity);
    }
    return sent - before;
  };
  // The first upload and a single repeat, although the queue is synced four times.
  expect(await tries()).toBe(2);
  // New executions change the downloaded list, which must not be a reason to send the refused one
  // again.
  await planner.ensureOpenExecutions(identity.usuarioId, 4);
  expect(await tries()).toBe(0);
});

test('a worker’s unsent executions are sent at the next sign-in, even if a colleague has used the phone since', async () => {
  const finished = await finishOffline();
  const begun = (await worker.openRandomExecution(phone)) ?? expect.fail();
  await worker.saveFinalObservation(phone, begun);
  phone.signOut();
  // Signs in, downloads and sends, in the same way for both workers, so only the identity decides
  // whose executions leave the phone.
  const work = async ({ email, planner, identity }: Worker) => {
    await phone.signIn(email, planner.portal.nome);
    await planner.ensureOpenExecutions(identity.usuarioId, 3);
    await phone.app.packages.sync(identity);
    await phone.app.runner.queue.sync(identity);
  };
  await work(colleague);
  await colleague.finish(phone, (await colleague.openRandomExecution(phone)) ?? expect.fail());
  phone.signOut();
  // The colleague's sync ran with a connection, yet it must not have sent the other worker's
  // execution.
  expect(worker.planner.execution(finished.executionId).record.status).toBe('PENDENTE');

  await work(worker);
  for (const page of [finished, begun]) expect(await onServer(page)).toBe(page.content);
  // The execution must be recorded under the name of the worker who filled it in, not of the
  // colleague who used the phone in between.
  expect(worker.planner.execution(finished.executionId).record).toMatchObject({
    status: 'FINALIZADA',
    executor_real_usuario_id: worker.identity.usuarioId,
  });
});
