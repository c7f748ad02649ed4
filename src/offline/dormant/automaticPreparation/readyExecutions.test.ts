/*
 * Checks which executions listReadyExecutionIds picks from local progress. The answers stub
 * returns no ids, so the result rests on progress and server status alone.
 */
import { expect, test } from 'vitest';
import type { ExecutionProgress } from '../../localFirst/records/progress';
import type { ExecutionReading } from '../../localFirst/runner/reading';
import { identity } from '../../localFirst/testWork';
import type { AnswerOutbox } from '../../outbox/answerOutbox';
import { listReadyExecutionIds } from './readyExecutions';

test('an execution can be continued offline if it was begun on this phone, even without its images', async () => {
  // Each key serves as both the execution's id and the description of its case.
  const copies: Record<string, [statusOnServer: string, progress: Partial<ExecutionProgress>]> = {
    prepared: ['PENDENTE', {}],
    'prepared, without images': ['PENDENTE', { illustrationsReady: false }],
    begun: ['EM_ANDAMENTO', { started: true, illustrationsReady: false }],
    'begun in a browser': ['EM_ANDAMENTO', {}],
    'sent back for correction': ['CORRECAO_SOLICITADA', { started: true }],
    finished: ['EM_ANDAMENTO', { started: true, state: 'AGUARDANDO_SINCRONIZACAO' }],
  };
  // The case's own progress is spread last, so it overrides the defaults of an unstarted copy with
  // images.
  const held = Object.entries(copies).map(([id, [, progress]]) => [
    id,
    { state: 'EM_PREENCHIMENTO_LOCAL', started: false, illustrationsReady: true, ...progress },
  ]);
  const stores = {
    reading: { batchProgress: async () => Object.fromEntries(held) } as unknown as ExecutionReading,
    answers: { listReadyExecutionIds: async () => [] } as unknown as AnswerOutbox,
  };
  const statuses = Object.fromEntries(Object.entries(copies).map(([id, [status]]) => [id, status]));
  const ready = await listReadyExecutionIds(stores, identity, Object.keys(copies), statuses);
  // Missing images rule out an execution only until it is begun. The last two were started too,
  // but one fails by its server status, the other by its local state.
  expect(ready).toEqual(['prepared', 'begun']);
});
