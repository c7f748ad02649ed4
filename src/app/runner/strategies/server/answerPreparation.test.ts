/*
 * Runs `resolveAnswerPreparation` with a reader that returns a fixed result, and checks its three
 * outcomes: through the outbox, directly to the server, or refused.
 */
import { expect, test } from 'vitest';
import type { OutboxPreparation } from '../../../../offline/outbox/outboxRecords';
import { resolveAnswerPreparation } from './answerPreparation';

const identity = { serverId: 's', usuarioId: 'u', empresaId: 'e', canOperateExecutions: true };
const preparation: OutboxPreparation = {
  protocol: 1,
  execution_id: 'x',
  question_id: 'q',
  base_revision: 'b',
  response_id: null,
  cached_at: '',
};

test('sends an answer directly if its question can’t be answered offline and no older one is queued', async () => {
  const resolve = (found: OutboxPreparation | null, mustBeLocal: boolean, isWaiting: boolean) =>
    resolveAnswerPreparation(async () => found, identity, 'x', 'q', mustBeLocal, isWaiting);
  const refusal = { code: 'OFFLINE_PREPARATION_MISSING', fatal: true };

  expect(await resolve(preparation, false, false)).toEqual({ mode: 'LOCAL', preparation });
  // Without a known revision, the two flags decide. Either one is enough to refuse, so the
  // refusals below set one at a time.
  expect(await resolve(null, false, false)).toEqual({ mode: 'ONLINE', preparation: null });
  await expect(resolve(null, true, false)).rejects.toMatchObject(refusal);
  await expect(resolve(null, false, true)).rejects.toMatchObject(refusal);
});
