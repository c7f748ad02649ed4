/*
 * Checks in three settings that saving a photo queues it without the text typed for its question,
 * and that the execution is begun once if it was created on the phone, but not otherwise.
 */
import { expect, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { RunnerDeps } from '../opened/runnerDeps';
import { testRunner } from '../testRunner';

const stall = question('stall', { exige_foto: true });
const photo = { id: 'photo', kind: 'FOTO', file: new File(['photo'], 'foto.jpg') } as const;

test.each([
  ['in a browser', {}, {}],
  ['on a phone with an outbox', {}, { identity: {} }],
  ['for an execution created on the phone', { _offline_created: true }, { identity: {} }],
])('queues a photo for upload, but not the unsaved text of its question, %s', async (_, execution, deps) => {
  const begun = vi.fn(async () => {});
  // Saving an answer would succeed here, so an unwanted save would show up in the answers instead
  // of being hidden by an error.
  const created = { beginExecutionOffline: begun, saveAnswerOffline: async () => ({ id: 'answer' }) };
  const changes = { ...deps, created } as unknown as RunnerDeps;
  const { runner, queue, type } = testRunner([section('s', [stall])], execution, changes);
  type('stall', 'Em ordem');
  await runner.media.saveFiles(stall, [photo]);
  expect(queue.get('photo')?.answer.valor_texto).toBeNull();
  expect(runner.store.getState().answers).toEqual({});
  expect(begun).toHaveBeenCalledTimes('_offline_created' in execution ? 1 : 0);
});
