/*
 * Fills an execution that is still `PENDENTE` but may start offline, and checks that its first
 * answer lands in the outbox instead of on the server. Afterwards, an availability of
 * `unavailable` must end editing.
 */
import { expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { question, section } from '../../../../form/testForm';
import type { RunnerDeps } from '../../opened/runnerDeps';
import { isEditable } from '../../state/runnerFacts';
import { testRunner } from '../../testRunner';

vi.mock(import('../../../../boot/buildSettings'), async (importOriginal) => ({
  ...(await importOriginal()),
  START2_ENABLED: true as never,
}));

test('adds answers to the outbox before an execution has started, until the phone’s copy is blocked', async () => {
  stubBrowser();
  const outbox = {
    getOperationsForExecution: async () => [],
    // “Bia” differs from the empty form, which would normally make the revision outdated; with an
    // offline start that comparison is skipped.
    getPreparation: async () => ({ response_id: null, answer: { pergunta_id: 'who', valor_texto: 'Bia' } }),
    saveAnswerOffline: async (_: unknown, { payload }: { payload: object }) => ({
      payload,
      state: 'PENDING',
    }),
    sync: async () => {},
  };
  const execution = { status: 'PENDENTE' as const, _start2: true };
  // `prefersPhone` makes `isWorkingOffline` true, so a missing revision would be an error here
  // rather than a reason to send directly.
  const changes = { identity: {}, outbox, prefersPhone: () => true } as unknown as RunnerDeps;
  const { runner, deps, server, type } = testRunner([section('s', [question('who')])], execution, changes);
  type('who', 'Ana');
  expect(await runner.saving.saveAnswer('who')).toMatchObject({
    valor_texto: 'Ana',
    _outbox_state: 'PENDING',
  });
  expect(server.texts()).toEqual({});

  const canEdit = () => isEditable(runner.store.getState(), deps.rights);
  expect(canEdit()).toBe(true);
  const availability = { state: 'unavailable' as const, reason: 'Há conflito com o servidor.' };
  runner.store.dispatch({ type: 'availabilityChanged', availability });
  expect(canEdit()).toBe(false);
});
