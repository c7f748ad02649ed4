/*
 * Interrupts a phone at chosen points of its syncing and checks that neither the phone nor the
 * server loses anything. Before each test a worker gets work, signs in and downloads it. The tests
 * then put a function into the shared `moment`, which the phone calls with the name of each step,
 * such as "before POST" or "after commitTransaction", and there they cut the line, kill the app or
 * start something that competes with the sync.
 */
import { beforeEach, expect, test } from 'vitest';
import { SampleRandom } from '../../../standins/backend/sample/random';
import { startTestServer } from '../../../standins/backend/testing/testServer';
import { stubBrowser } from '../../client/testBrowser';
import { questionTypeOf } from '../../form/formItems';
import type { FormQuestion } from '../../form/formRecords';
import { meetCrew } from './crew';
import { DayClock } from './dayClock';
import { Killed } from './mishaps';
import { PhoneInUse } from './phoneInUse';
import type { Worker } from './worker';

let phone: PhoneInUse;
let worker: Worker;
let moment: (name: string) => unknown;

beforeEach(async () => {
  stubBrowser();
  moment = () => {};
  const clock = new DayClock(new SampleRandom('a quiet clock'));
  const server = clock.atDistance(await startTestServer());
  // Looks `moment` up at each call, so a test can swap it halfway, and waits for it, so the step
  // is held up until an async one is done.
  phone = new PhoneInUse(server, clock, async (name) => {
    await moment(name);
  });
  const [joao] = await meetCrew(server, new SampleRandom('a quiet day'));
  if (!joao) throw new Error('Nobody works today.');
  worker = joao;
  await worker.office.handOut(worker.identity.usuarioId, 3);
  await phone.signIn(worker.email, worker.office.portal.nome);
  await phone.app.packages.sync(worker.identity);
});

const takesPhotos = (question: FormQuestion) => questionTypeOf(question) === 'FOTO';

/** Fills in the first execution of the list. */
async function answer() {
  const { items } = await phone.app.packages.readRoutine(worker.identity);
  const page = await worker.lookAt(phone.app, items[0]?.id ?? '');
  if (!page) throw new Error('There is nothing to fill in.');
  await worker.remark(phone, page);
  return page;
}

test('one sync repeats a draft whose receipt got lost, and sends what has changed since', async () => {
  await answer();
  moment = (name) => {
    // By now the server has answered, so only the phone misses out: it can't know that its draft
    // was stored.
    if (/after POST .*db-first/.test(name)) phone.line.isConnected = false;
  };
  await phone.app.runner.queue.sync(worker.identity);
  // Must go before the second sync, or its first matching POST would cut the line again.
  moment = () => {};
  phone.line.isConnected = true;
  const page = await answer();
  await phone.app.runner.queue.sync(worker.identity);
  expect(phone.postmarks.repeated).toBe(1);
  expect(await worker.office.held(page.executionId)).toBe(page.content);
});

test('a photo is stored while a draft of the same execution is on its way', async () => {
  // enough to have one of each form
  await worker.office.handOut(worker.identity.usuarioId, 12);
  // The sync in beforeEach ran before these were handed out, so the phone doesn't have them yet.
  await phone.app.packages.sync(worker.identity);
  const ids = [...worker.office.portal.execucoes.keys()];
  const pages = await Promise.all(ids.map((id) => worker.lookAt(phone.app, id)));
  const page = pages.find((each) => each?.questions.some(takesPhotos));
  const question = page?.questions.find(takesPhotos);
  if (!page || !question) throw new Error('Nobody asks for a photo today.');
  await worker.attach(phone, page, question);

  const sending = phone.app.runner.queue;
  let wasSending = false;
  moment = async (name) => {
    if (!/before POST .*db-first/.test(name)) return;
    // Cleared before attaching, so that a later POST doesn't attach yet another photo.
    moment = () => {};
    await worker.attach(phone, page, question);
    // Read while the POST is still held back: true shows that the photo was stored without waiting
    // for the sync to end.
    wasSending = sending.hasActiveSync(worker.identity);
  };
  await phone.during(() => sending.sync(worker.identity));
  expect(wasSending).toBe(true);
  expect(await worker.office.held(page.executionId)).toBe(page.content);
});

test('a list from before the server took an execution does not take it from the phone', async () => {
  phone.line.isConnected = false;
  const page = await answer();
  const { executionId } = page;
  await worker.finish(phone, page);
  phone.line.isConnected = true;

  const { preparation, queue, reading } = phone.app.runner;
  // Taken before the sync, which makes the list older than the server's receipt.
  const requestedAt = performance.now();
  let hasAnswered = false;
  let older: Promise<void> | undefined;
  moment = (name) => {
    if (/after POST .*db-first/.test(name)) hasAnswered = true;
    // while the phone stores the receipt
    if (hasAnswered && name === 'before commitTransaction') {
      // Starts at the first commit after the answer and only once. It isn't returned, so the
      // commit goes on beside it instead of waiting for it.
      older ??= preparation.makeRoomForReopened(worker.identity, executionId, requestedAt);
      // Keeps the rejection from counting as unhandled until the test gets to it; `older` itself
      // still rejects.
      older.catch(() => {});
    }
  };
  await queue.sync(worker.identity);
  await expect(older).rejects.toThrow('WORK_PACKAGE_CHANGED_RESTART');
  expect((await reading.read(worker.identity, executionId))?.structure.execution.status).toBe('FINALIZADA');
});

test('wherever a download is cut off, the list of the day can still be read', async () => {
  const ids = [...worker.office.portal.execucoes.keys()];
  let isWhole = false;
  // Each round lets one more commit through before the kill, until a download ends by itself. If
  // it takes four commits, the fifth round counts down from 5 to 1 and nothing is killed.
  for (let commits = 1; !isWhole; commits += 1) {
    // whatever is moved comes in a new version
    await worker.office.move(ids);
    let left = commits;
    moment = (name) => {
      if (name === 'after commitTransaction' && --left === 0) phone.kill();
    };
    isWhole = await phone
      .during(() => phone.app.packages.sync(worker.identity))
      .then(
        () => true,
        (failure) => {
          // Only the intended kill leads to another round; any other failure ends the test.
          if (failure instanceof Killed) return false;
          throw failure;
        },
      );
    moment = () => {};
    await phone.app.guard.period(worker.identity).transaction('unlock', async () => {});
    const { items } = await phone.app.packages.readRoutine(worker.identity);
    // Sorted on both sides because the order doesn't matter here, while a missing or doubled
    // execution still fails.
    expect(items.map(({ id }) => id).sort()).toEqual(ids.sort());
  }
});
