/*
 * Tests which executions created on the phone appear in the worker's list and in the send queue,
 * and what an execution's answers in the outbox tell about its progress. The functions only filter
 * and summarize, so the tests pass plain objects with just the members that are read.
 */
import { expect, test } from 'vitest';
import { summarizeOutboxProgress } from './localProgress';
import { filterCreatedExecutionsForSendQueue, visibleOfflineCreatedExecutions } from './localWork';

const REFUSED = { questionId: 'gone', title: 'Assunto', sentence: 'Não existe mais.', isFinal: true };

test('lists an execution created on the phone until the server has it completely', () => {
  const created = { syncState: 'CREATED_LOCAL', executor_id: 'ana', localStatus: 'PENDENTE' } as const;
  const finished = { ...created, localStatus: 'FINALIZADA_LOCALMENTE' } as const;
  // Each row differs from the others in what decides its place: the executor, the local status,
  // the sync state or refused answers. The name tells the case and has no influence.
  const executions = [
    { ...created, name: 'mine' },
    { ...finished, name: 'mine, finished' },
    { ...finished, name: "Bia's, finished", executor_id: 'bia' },
    { ...finished, name: 'sent', syncState: 'SYNCED' as const },
    { ...finished, name: 'on its way', syncState: 'SERVER_CREATED' as const },
    { ...created, name: 'refused', syncState: 'ERROR' as const, executor_id: 'bia' },
    { ...finished, name: 'sent in part', syncState: 'SYNCED' as const, refusedAnswers: [REFUSED] },
  ];
  const namesOf = (rows: typeof executions) => rows.map(({ name }) => name);
  expect(namesOf(visibleOfflineCreatedExecutions(executions, 'PROPRIAS', 'ana'))).toEqual([
    'mine',
    'mine, finished',
    'on its way',
  ]);
  // Without a user id no execution counts as the worker's own, so the list is empty instead of
  // showing everyone's.
  expect(visibleOfflineCreatedExecutions(executions, 'PROPRIAS', null)).toEqual([]);
  // The queue ignores the executor. It leaves out "mine", which is unfinished, but keeps
  // "refused", which is unfinished too, and "sent in part", although that one is already synced.
  expect(namesOf(filterCreatedExecutionsForSendQueue(executions))).toEqual([
    'mine, finished',
    "Bia's, finished",
    'on its way',
    'refused',
    'sent in part',
  ]);
});

test('finds out from an execution’s answers whether it was started on this phone and confirmed', () => {
  const start = { protocol: 1, pending_start: true, base_revision: 'a'.repeat(64) };
  const confirmed = {
    ...start,
    state: 'CONFIRMED' as const,
    offline_receipt: { execution_status: 'EM_ANDAMENTO' },
  };
  const nothing = { started: false, confirmedStart: false, pendingAnswers: false, conflict: false };
  expect(summarizeOutboxProgress([])).toEqual(nothing);
  expect(summarizeOutboxProgress([{ ...start, state: 'SENDING' }])).toEqual({
    ...nothing,
    started: true,
    pendingAnswers: true,
  });
  // Capital letters don't pass as a SHA-256 digest here, so this answer doesn't count as a start,
  // while its state still makes it a conflict.
  expect(summarizeOutboxProgress([{ ...start, base_revision: 'A'.repeat(64), state: 'CONFLICT' }])).toEqual({
    ...nothing,
    conflict: true,
  });
  expect(summarizeOutboxProgress([confirmed])).toEqual({ ...nothing, started: true, confirmedStart: true });
});
