import { beforeEach, expect, test, vi } from 'vitest';
import type { RunnerWorld } from '../opened/runnerWorld';
import { testRunner } from '../testRunner';

beforeEach(() => void vi.stubGlobal('sessionStorage', { removeItem: () => {} }));

test.each([
  { status: 'CANCELADA', becomes: 'cancelled' },
  { status: 'EM_ANDAMENTO', becomes: 'left open' },
])('a cancellation without an answer: found $status, it counts as $becomes', async ({ status, becomes }) => {
  const server = {
    cancel: () => Promise.reject(new Error('Sem linha')),
    structure: async () => ({ execution: { status } }),
  };
  const { runner, left, told } = testRunner([], {}, { server } as unknown as RunnerWorld);
  await runner.finishing.cancel('Loja fechada');
  expect([left.length, told.length]).toEqual(becomes === 'cancelled' ? [1, 0] : [0, 1]);
});
