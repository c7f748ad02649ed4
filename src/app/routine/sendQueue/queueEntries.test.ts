/*
 * Checks how the send queue is put together from its five sources, and what can be done with its
 * entries. Small factories make partial records, `buildSendQueue` merges them, and the results are
 * compared by id, state, text, or whether an entry can be discarded or retried. The ids describe
 * the role that each record plays in its test.
 */
import { expect, test } from 'vitest';
import type { LocalFirstState } from '../../../form/localFirstState';
import { CREATED_CANCELLED } from '../../../offline/creation/createdRefusals';
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import type { WaitingEvidence } from '../../../offline/evidence/waitingEvidence';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { buildQueueEntryTexts } from './buildQueueEntryTexts';
import {
  buildSendQueue,
  isQueueEntryDiscardable,
  isQueueEntryRetriable,
  listUnexplainedConflictIds,
} from './queueEntries';

/**
 * Masculine on purpose of the expected texts below, which say "enviado" and "do chamado".
 */
const WORDS = { Execution: 'Chamado', execution: 'chamado' } as PortalWords;

/**
 * Sets no save strategy, refusal or file flag, so only state and conflict code can influence the
 * checks on such an entry.
 */
function entry(id: string, state: LocalFirstState, conflictCode?: string): LocalQueueEntry {
  const execution = { id, numero_execucao: '12', formulario_nome: 'Abertura', alvo_nome: 'Loja 1' };
  return { id, state, conflictCode, workItem: null, execution };
}

/**
 * Counts as finished on the phone unless a test passes another `localStatus`, such as
 * `EM_ANDAMENTO`.
 */
const created = (localId: string, syncState: string, localStatus = 'FINALIZADA_LOCALMENTE') =>
  ({ localId, syncState, localStatus, numeroExecucao: null, executor_id: 'ana' }) as OfflineCreatedExecution;

/** Photos that the server refuses, or that only wait if `refusal` is null. */
const photos = (executionId: string, refusal: { sentence: string; isOver: boolean } | null) =>
  ({ executionId, refusal, items: [{ executionNames: { numero_execucao: 15 } }] }) as WaitingEvidence;

/**
 * `isOver` decides the outcome: true leads to `CONFLITO`, false to `ERRO_RECUPERAVEL`, which can
 * be retried.
 */
const answers = (id: string, isOver: boolean) => ({
  id,
  isOver,
  sentence: 'Escolha outra opção.',
  execution: entry(id, 'CONFLITO').execution,
});

test('lists all work that the server hasn’t accepted, each execution once, in the order of sending', () => {
  const entries = buildSendQueue({
    waiting: [
      entry('sending', 'SINCRONIZANDO'),
      entry('sent', 'PROCESSADA_SERVIDOR'),
      // cancelled on the server between the two reads, so `retained` has it, too
      entry('cancelled', 'SINCRONIZANDO'),
    ],
    retained: [
      entry('cancelled', 'CONFLITO', 'LOCALFIRST_EXECUTION_CANCELLED'),
      entry('removed', 'CONFLITO', 'WORK_PACKAGE_ASSIGNMENT_REMOVED'),
    ],
    refusedAnswers: [answers('over', true), answers('open', false)],
    evidence: [],
    created: [
      created('new', 'CREATED_LOCAL'),
      created('unfinished', 'CREATED_LOCAL', 'EM_ANDAMENTO'),
      created('arrived', 'SYNCED'),
      created('conflict', 'CONFLICT'),
      created('error', 'ERROR'),
      { ...created('ended', 'CONFLICT', 'EM_ANDAMENTO'), errorCode: CREATED_CANCELLED },
    ],
  });
  // `sent` and `arrived` are missing because the server has them, and `unfinished` because it is
  // still being filled in. `ended` is also in progress, but its cancellation code brings it in.
  // `cancelled` appears once, with the state from `retained`.
  expect(entries.map(({ id, state }) => [id, state])).toEqual([
    ['sending', 'SINCRONIZANDO'],
    ['cancelled', 'CONFLITO'],
    ['removed', 'CONFLITO'],
    ['over', 'CONFLITO'],
    ['open', 'ERRO_RECUPERAVEL'],
    ['new', 'FINALIZADA_LOCALMENTE'],
    ['conflict', 'CONFLITO'],
    ['error', 'ERRO_RECUPERAVEL'],
    ['ended', 'CONFLITO'],
  ]);
  // `conflict` and `error` qualify as executions created here that are past
  // `FINALIZADA_LOCALMENTE`; `new` is still in that state. `open` has neither a final refusal nor
  // refused files.
  expect(entries.filter(isQueueEntryDiscardable).map(({ id }) => id)).toEqual([
    'cancelled',
    'over',
    'conflict',
    'error',
    'ended',
  ]);
  expect(entries.filter(isQueueEntryRetriable).map(({ id }) => id)).toEqual(['open', 'conflict', 'error']);
  // `cancelled` is a conflict too, but its code already gives the reason, so the server needn't be
  // asked.
  expect(listUnexplainedConflictIds(entries)).toEqual(['removed']);
});

test('explains why an execution can’t be sent, and which others have to wait for it', () => {
  // The first blocker is `given away`, at index 2: `damaged` comes earlier but is skipped when
  // sending. So `not behind it` at index 1 waits for nothing, and `behind` at index 3 waits for
  // `given away`. `cancelled` comes later still, but is blocked itself and isn't marked.
  const entries = buildSendQueue({
    waiting: [
      entry('damaged', 'CONFLITO', 'LOCALFIRST_HEAD_INVALID'),
      entry('not behind it', 'AGUARDANDO_SINCRONIZACAO'),
      entry('given away', 'CONFLITO', 'LOCALFIRST_PREPARATION_INVALIDATED'),
      entry('behind', 'AGUARDANDO_SINCRONIZACAO'),
      entry('cancelled', 'CONFLITO', 'LOCALFIRST_EXECUTION_CANCELLED'),
    ],
    refusedAnswers: [],
    evidence: [],
    retained: [entry('begun for another place', 'CONFLITO', 'WORK_PACKAGE_LOCAL_CONFLICT')],
    created: [created('on its own way', 'CREATED_LOCAL')],
  });
  // `cancelled` gives null because it can be discarded. `begun for another place` gets the same
  // text as `given away`, as its code is mapped to the one for a planner's change. The number 12
  // is padded to 000012.
  expect(entries.map((each) => buildQueueEntryTexts(each, WORDS).reason)).toEqual([
    expect.stringMatching(/^Não foi possível verificar/),
    null,
    expect.stringMatching(/^A preparação foi substituída no servidor\..* cancelando o chamado\.$/),
    'Será enviado depois do chamado 000012, que está com o envio bloqueado.',
    null,
    expect.stringMatching(/^A preparação foi substituída no servidor\./),
    null,
  ]);
});

test('shows one entry for all refused answers and photos of an execution', () => {
  const noPlace = { sentence: 'A pergunta não existe mais.', isOver: false };
  const cancelled = { sentence: 'O chamado foi cancelado.', isOver: true };
  // `downloaded` already has an entry from `waiting`, and `of created` is the server id of
  // `created`, so their photos add none. `on its way` has no refusal and is left out as well.
  const entries = buildSendQueue({
    waiting: [entry('downloaded', 'CONFLITO')],
    retained: [],
    refusedAnswers: [answers('both', false)],
    evidence: [
      photos('both', noPlace),
      photos('cancelled', cancelled),
      photos('on its way', null),
      photos('downloaded', noPlace),
      photos('of created', noPlace),
    ],
    created: [{ ...created('created', 'ERROR'), serverExecutionId: 'of created' }],
  });
  expect(entries.map(({ id }) => id)).toEqual(['downloaded', 'both', 'cancelled', 'created']);
  const [, both, over] = entries as [LocalQueueEntry, LocalQueueEntry, LocalQueueEntry];
  // The title uses the number 15 from the photos, although the answers carry 12. The two refusals
  // are joined by a line break, answers first.
  expect(buildQueueEntryTexts(both, WORDS)).toMatchObject({
    title: 'Chamado 000015',
    reason: 'Escolha outra opção.\nA pergunta não existe mais.',
  });
  // Refused photos make both entries discardable, even though `both` could still be accepted. Only
  // the refusal that is over rules out a retry.
  expect([both, over].map(isQueueEntryDiscardable)).toEqual([true, true]);
  expect([both, over].map(isQueueEntryRetriable)).toEqual([true, false]);
});

// A conflict alone isn't enough: the code must stand for an execution that has ended. Without a
// code, or with a changed status in the work package, the work is kept.
test.each([
  ['CONFLITO', 'LOCALFIRST_EXECUTION_CANCELLED', true],
  ['CONFLITO', 'LOCALFIRST_EXECUTION_FINALIZED', true],
  ['CONFLITO', 'WORK_PACKAGE_STATUS_CHANGED', false],
  ['CONFLITO', undefined, false],
  ['ERRO_RECUPERAVEL', undefined, false],
] as const)('unsent work in the state %s (%s) can be discarded (expected: %s)', (state, code, expected) => {
  expect(isQueueEntryDiscardable(entry('one', state, code))).toBe(expected);
});
