/*
 * Runs the real coordinator and store against a server that refuses every request, and checks how
 * often the queue sends each execution again. The shared setup prepares and answers the
 * executions, and records the id of each request before it throws. The tests then alternate
 * between changing the phone's state and running syncs on a simulated clock, so each expectation
 * depends on the backoff left by the steps before it.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, onTestFinished, test, vi } from 'vitest';
import { planExecutionPreparation } from '../store/preparing/preparationPlan';
import { bindingOf, buildDelivery, identity, openPhone, sampleQuestions, shortForm, uuid } from '../testWork';
import { createLocalFirstRunnerCoordinator } from './coordinator';
import type { LocalFirstDeps } from './localWork';

const EXECUTIONS = Array.from({ length: 15 }, (_, place) => uuid(100 + place));

/** Begins all `EXECUTIONS` on a phone whose server refuses every request with this status. */
async function beginRefusedWork(status = 422) {
  // Backoff is measured with `Date.now`, so only `Date` is faked; promises and real timers in the
  // store keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { phone, store, vaultSession, records } = await openPhone();
  const requests: string[] = [];
  const deps: Partial<LocalFirstDeps> = {
    supported: () => true,
    connected: () => true,
    vaultSession: () => vaultSession,
    changed() {},
    phone,
    async sendDbFirst(executionId) {
      requests.push(executionId);
      throw new AxiosError('no', undefined, undefined, null, { status, data: {} } as AxiosResponse);
    },
  };
  const { filling, queue } = createLocalFirstRunnerCoordinator(deps as LocalFirstDeps);
  const answer = (id: string, valor_texto: string) =>
    filling.save(identity, id, { pergunta_id: sampleQuestions.text.id, valor_texto });
  for (const id of EXECUTIONS) {
    const place = { ...identity, ...(await bindingOf(id, shortForm)) };
    await store.prepare(
      id,
      await planExecutionPreparation(place, await buildDelivery({ id, snapshot: shortForm })),
    );
    // The saved answer leaves an unsent draft, so each execution has something to send.
    await answer(id, 'Ana');
  }
  return {
    answer,
    finish: (id: string) => store.finalize(id),
    damage: (id: string) => records(id, (tx) => tx.put(tx.keys.head, { kind: 'something else' })),
    askAgain: () => queue.resetBackoff(identity),
    /** Returns the requests that are sent if a sync runs every three minutes. */
    async requestsWithin(minutes: number) {
      requests.length = 0;
      // The clock moves after each sync: 3 minutes mean one sync, 15 mean five (at 0, 3, 6, 9 and
      // 12), and a day means 480.
      for (let passed = 0; passed < minutes; passed += 3) {
        await queue.sync(identity);
        vi.advanceTimersByTime(3 * 60_000);
      }
      return requests.splice(0);
    },
  };
}

const DAY = 24 * 60;

test('retries refused answers with backoff, but at once if the worker changes them or asks for a retry', async () => {
  const { answer, askAgain, requestsWithin } = await beginRefusedWork();
  expect(await requestsWithin(3)).toEqual(EXECUTIONS);
  // Without backoff, 480 syncs of 15 drafts would send 7200 requests.
  expect((await requestsWithin(DAY)).length).toBeLessThan(150);
  await answer(uuid(103), 'Bia');
  expect(await requestsWithin(3)).toEqual([uuid(103)]);
  await askAgain();
  expect((await requestsWithin(3)).sort()).toEqual(EXECUTIONS);
});

test('retries a refused finished execution with backoff, but at once after another one is finished', async () => {
  const { finish, damage, requestsWithin } = await beginRefusedWork();
  const [first = '', second = '', third = ''] = EXECUTIONS;
  await finish(first);
  const requests = await requestsWithin(DAY);
  expect(requests.filter((id) => id === first).length).toBeLessThan(30);
  // The refused finish at the head of the queue must not stop the drafts of the others.
  expect(new Set(requests)).toEqual(new Set(EXECUTIONS));
  await finish(second);
  const next = await requestsWithin(3);
  expect(next).toContain(first);
  // The first execution is sent again and refused again, which blocks the second in the same sync.
  expect(next).not.toContain(second);
  // Damaged records are skipped, so the second execution now heads the queue and builds up its own
  // backoff.
  await damage(first);
  await requestsWithin(DAY);
  await finish(third);
  expect(await requestsWithin(3)).toContain(second);
});

test('after a day with status 500, still retries each unsent execution within 15 minutes', async () => {
  const { finish, requestsWithin } = await beginRefusedWork(500);
  await finish(uuid(100));
  await requestsWithin(DAY);
  expect(new Set(await requestsWithin(15))).toEqual(new Set(EXECUTIONS));
});
