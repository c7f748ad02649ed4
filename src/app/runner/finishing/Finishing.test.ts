/*
 * Checks what a cancellation leaves behind: whether the form closes, what the worker is told, and
 * which requests go out. `left` collects the pages that the runner leaves to, and `told` the
 * messages to the worker. The cases cover a lost response, a worker who stops waiting, and
 * executions created on the phone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RunnerDeps } from '../opened/runnerDeps';
import { testRunner } from '../testRunner';

beforeEach(() => void vi.stubGlobal('sessionStorage', { removeItem: () => {} }));

// The request fails in both cases, so the status read afterwards decides. `CANCELADA` counts as
// success and leaves the form once; `EM_ANDAMENTO` passes the failure on, which gives one message.
test.each([
  { status: 'CANCELADA', becomes: 'cancelled' },
  { status: 'EM_ANDAMENTO', becomes: 'left open' },
])('an unanswered cancellation closes the form only if it worked ($status)', async ({ status, becomes }) => {
  const server = {
    cancel: () => Promise.reject(new Error('Sem linha')),
    structure: async () => ({ execution: { status } }),
  };
  const { runner, left, told } = testRunner([], {}, { server } as unknown as RunnerDeps);
  await runner.finishing.cancelExecution('Loja fechada');
  expect([left.length, told.length]).toEqual(becomes === 'cancelled' ? [1, 0] : [0, 1]);
});

test('keeps the form open if the worker stops waiting for a cancellation that succeeds later', async () => {
  let respond = () => {};
  const responded = new Promise<void>((resolve) => {
    respond = resolve;
  });
  const cancel = vi.fn((..._: unknown[]) => responded);
  const { runner, deps, left, told } = testRunner([], {}, { server: { cancel } } as unknown as RunnerDeps);
  const endedElsewhere = vi.fn();
  deps.cache.endedElsewhere = endedElsewhere;
  const cancelled = runner.finishing.cancelExecution('Loja fechada');
  // The request must be in flight before the worker stops waiting, as the test is about a response
  // that comes too late.
  await vi.waitFor(() => expect(cancel).toHaveBeenCalled());
  runner.actions.stopWaitingForConnection();
  await cancelled;
  expect(runner.store.getState().action).toBeNull();
  // aborted, so that a delayed request can't cancel the execution once the connection is back
  expect(cancel.mock.lastCall?.[2]).toMatchObject({ aborted: true });

  // The fake ignores the abort and succeeds anyway. The code then reports `endedElsewhere` instead
  // of leaving the page.
  respond();
  await vi.waitFor(() => expect(endedElsewhere).toHaveBeenCalled());
  expect([left, told]).toEqual([[], []]);
});

test('keeps the form open if the worker stops waiting to cancel an execution created on this phone', async () => {
  // Never settles, so `cancelled` can only resolve because the abort ends the wait.
  const cancelExecution = vi.fn((..._: unknown[]) => new Promise<null>(() => {}));
  const { runner, left, told } = testRunner([], { _offline_created: true }, {
    identity: {},
    created: { cancelExecution },
  } as unknown as RunnerDeps);
  const cancelled = runner.finishing.cancelExecution('Loja fechada');
  await vi.waitFor(() => expect(cancelExecution).toHaveBeenCalled());
  runner.actions.stopWaitingForConnection();
  await cancelled;
  expect(cancelExecution.mock.lastCall?.[2]).toMatchObject({ aborted: true });
  expect([runner.store.getState().action, left, told]).toEqual([null, [], []]);
});

// The phone cancels first and returns the server's id, if there is one. With null the server isn't
// asked at all. With `known` it cancels that id, and the phone then forgets its own id
// `execution`, as the two differ.
test.each([
  ['not sent yet', null, []],
  ['already sent', 'known', ['cancel known', 'forget execution']],
])('cancels an execution on the server only if it was sent there: %s', async (_, serverId, expected) => {
  const asked: string[] = [];
  const { runner, left } = testRunner([], { _offline_created: true }, {
    identity: {},
    server: { cancel: async (id: string) => void asked.push(`cancel ${id}`) },
    created: {
      cancelExecution: async () => serverId,
      forgetCancelledExecution: async (_owner: unknown, id: string) => void asked.push(`forget ${id}`),
    },
    reconcileCancelled: async () => {},
  } as unknown as RunnerDeps);
  await runner.finishing.cancelExecution('Loja fechada');
  expect(asked).toEqual(expected);
  // Without a server id there is no result page to open, so the worker returns to the routine.
  expect(left).toEqual([expect.stringContaining(serverId ?? '/minha-rotina')]);
});
