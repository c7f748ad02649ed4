/*
 * Tests how server rows, executions created on this phone and local progress are split between the
 * open list and the send queue. Small builders fill in only the fields that matter here and cast
 * the rest, and `compose` calls the real function with empty sources unless a test replaces them.
 * Many cases compare both lists, as an execution may belong in one, both or neither.
 */
import { expect, test } from 'vitest';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import type { LocalExecutionProgress } from '../../../../offline/routine/localProgress';
import { buildOpenAndQueuedExecutions } from './openRows';
import type { LocalQueueEntry } from './routineRows';

/**
 * By default a row is open and not started, so a test that expects it to be missing must give the
 * reason in `marks` or in another source.
 */
const row = (id: string, marks: Partial<RoutineRow> = {}) =>
  ({ id, status: 'PENDENTE', acao_disponivel: 'INICIAR', ...marks }) as RoutineRow;

/**
 * Progress counts as started by default, which also protects the row from being hidden as a
 * duplicate.
 */
const view = (progress: Partial<LocalExecutionProgress>) => ({
  progress: { started: true, confirmedStart: false, pendingAnswers: true, conflict: false, ...progress },
});

const queued = (id: string, state: LocalQueueEntry['state']) => ({ id, state }) as LocalQueueEntry;

/**
 * The executor is the same as the default `userId` in `compose`, so that the execution is visible
 * in the scope 'PROPRIAS'.
 */
const created = (localId: string, localStatus: OfflineCreatedExecution['localStatus']) =>
  ({
    localId,
    localStatus,
    syncState: 'CREATED_LOCAL',
    serverExecutionId: null,
    executor_id: 'joao',
  }) as OfflineCreatedExecution;

/**
 * Sources are replaced as a whole, not merged: a test that passes `local` must give all four of
 * its fields.
 */
const compose = (sources: Partial<Parameters<typeof buildOpenAndQueuedExecutions>[0]>) =>
  buildOpenAndQueuedExecutions({
    rows: [],
    created: [],
    evidence: [],
    local: { waiting: [], refusedAnswers: [], retained: [], views: {} },
    scope: 'PROPRIAS',
    userId: 'joao',
    ...sources,
  });
const ids = (entries: { id: string }[]) => entries.map(({ id }) => id);

test('lists a finished execution in the send queue, not among the open ones, until the server has it', () => {
  // 'confirmed' and 'processed' are expected in neither list, and 'old' shows that a processed
  // entry is dropped from the queue even if it is still among the waiting ones.
  const { openRows, queueRows } = compose({
    rows: ['begun', 'finished', 'confirmed', 'processed', 'untouched'].map((id) => row(id)),
    local: {
      waiting: [queued('finished', 'FINALIZADA_LOCALMENTE'), queued('old', 'PROCESSADA_SERVIDOR')],
      refusedAnswers: [],
      retained: [],
      views: {
        begun: view({ localFirstState: 'EM_PREENCHIMENTO_LOCAL' }),
        finished: view({ localFirstState: 'FINALIZADA_LOCALMENTE' }),
        confirmed: view({ localFirstState: 'CONFIRMADA_SERVIDOR' }),
        processed: view({ localFirstState: 'PROCESSADA_SERVIDOR', localFirstServerStatus: 'FINALIZADA' }),
      },
    },
  });
  // The server's row for 'begun' still says PENDENTE and INICIAR; the new values come from the
  // progress on this phone.
  expect(openRows).toMatchObject([
    { id: 'begun', status: 'EM_ANDAMENTO', acao_disponivel: 'CONTINUAR' },
    { id: 'untouched', status: 'PENDENTE', acao_disponivel: 'INICIAR' },
  ]);
  expect(ids(queueRows)).toEqual(['finished']);
});

test('lists executions created on this phone first among the open ones, but last in the send queue', () => {
  // 'taken' is closed by its conflict, but its retained entry keeps it in the queue.
  const { openRows, queueRows } = compose({
    rows: [row('listed'), row('taken', { _work_package_conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' })],
    created: [created('new', 'PENDENTE'), created('done', 'FINALIZADA_LOCALMENTE')],
    local: {
      waiting: [queued('sent', 'SINCRONIZANDO')],
      refusedAnswers: [],
      retained: [queued('taken', 'CONFLITO')],
      views: {},
    },
  });
  expect(ids(openRows)).toEqual(['new', 'listed']);
  // The expected order is waiting, retained, then created.
  expect(queueRows).toMatchObject([
    { id: 'sent' },
    { id: 'taken', state: 'CONFLITO' },
    { id: 'done', state: 'FINALIZADA_LOCALMENTE' },
  ]);
});

test('lists an execution created on this phone only once, even if the server’s response was lost', () => {
  // The phone's record and the server's rows share form, target and day, which makes the rows
  // possible duplicates of it.
  const plan = { formulario_id: 'visit', alvo_id: 'shop', data_programada_data: '2026-03-02' };
  const planned = (id: string, marks = {}) => row(id, { ...plan, usuario_id: 'joao', ...marks });
  // The phone got no answer to its creation request, so it has no server id to compare and the
  // duplicate must be found by its data.
  const sent = {
    ...created('here', 'FINALIZADA_LOCALMENTE'),
    ...plan,
    createdAt: '2026-03-02T11:00:00Z',
    isCreationUnanswered: true,
  };
  // Only 'created here' should be taken for the duplicate. The others differ by an earlier
  // creation, a lower number, work begun on this phone, a set hour or another user. The zeros in
  // '000010' matter: compared as text, it would come before '9'.
  const rows = [
    planned('planned last week', { numero_execucao: '8', created_at: '2026-02-25T11:00:00Z' }),
    planned('planned before', { numero_execucao: '9' }),
    planned('created here', { numero_execucao: '000010' }),
    planned('begun', { numero_execucao: '11' }),
    planned('later that day', { numero_execucao: '12', data_programada_hora: '16:00' }),
    planned('for Bia', { numero_execucao: '13', usuario_id: 'bia' }),
  ];
  const local = {
    waiting: [],
    refusedAnswers: [],
    retained: [],
    views: { begun: view({ localFirstState: 'EM_PREENCHIMENTO_LOCAL' }) },
  };
  const others = ['planned last week', 'planned before', 'begun', 'later that day', 'for Bia'];
  // The local execution is finished, so it isn't open itself, but it still hides its duplicate.
  expect(ids(compose({ rows, local, created: [sent] }).openRows)).toEqual(others);
  // With a known server id, the local row replaces exactly that row and comes first.
  const known = { ...created('here', 'EM_ANDAMENTO'), serverExecutionId: 'created here' };
  expect(ids(compose({ rows, local, created: [known] }).openRows)).toEqual(['here', ...others]);
  // Once synced, the local row gives way to the server's, so the list equals the server's rows.
  const synced = { ...known, syncState: 'SYNCED' as const };
  expect(ids(compose({ rows, local, created: [synced] }).openRows)).toEqual(ids(rows));
  // the request that creates the execution was lost, so the server doesn't list it
  const unsent = compose({ rows: rows.slice(0, 1), local, created: [sent] });
  // This row was created five days before the phone's execution, so it must stay even though it is
  // the only one left.
  expect(ids(unsent.openRows)).toEqual(['planned last week']);
  // Without a pending answer, equal data alone must not hide a row.
  const refused = { ...sent, isCreationUnanswered: false };
  expect(ids(compose({ rows, local, created: [refused] }).openRows)).toContain('created here');
});

test('doesn’t list an execution as open after it was cancelled, refused or assigned to others', () => {
  // Each row is closed for a different reason: a conflict in the server's row, a local conflict,
  // and a cancellation that only the local progress knows.
  const waiting = row('waiting', { _work_package_conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' });
  const { openRows, queueRows } = compose({
    rows: [waiting, row('refused'), row('cancelled')],
    local: {
      waiting: [queued('waiting', 'ERRO_RECUPERAVEL')],
      refusedAnswers: [],
      retained: [],
      views: {
        refused: view({ localFirstState: 'CONFLITO' }),
        cancelled: view({ localFirstState: 'PROCESSADA_SERVIDOR', localFirstServerStatus: 'CANCELADA' }),
      },
    },
  });
  expect(openRows).toEqual([]);
  // Progress alone adds nothing to the queue, so 'refused' and 'cancelled' are in neither list.
  expect(queueRows).toEqual([queued('waiting', 'ERRO_RECUPERAVEL')]);
});

test('lists an execution with a refused answer both as open and in the send queue', () => {
  // `queued` sets only id and state, so `execution` is undefined here; it is passed on just to
  // complete the type.
  const { execution } = queued('refused', 'CONFLITO');
  const refused = { id: 'refused', isOver: false, sentence: 'Escolha outra opção.', execution };
  const { openRows, queueRows } = compose({
    rows: [row('refused')],
    local: { waiting: [], retained: [], refusedAnswers: [refused], views: {} },
  });
  // The row is listed twice because the answer isn't over, so the worker can still correct it.
  expect([openRows, queueRows]).toMatchObject([[{ id: 'refused' }], [{ refusal: 'Escolha outra opção.' }]]);
});

test('hides an execution that no longer accepts answers, unless it was sent back for correction', () => {
  // Both answers are over, so only the row's status can explain the different results.
  const late = ['over', 'corrected'].map((id) => {
    const { execution } = queued(id, 'CONFLITO');
    return { id, isOver: true, sentence: 'A execução não aceita respostas.', execution };
  });
  const { openRows, queueRows } = compose({
    rows: [row('over'), row('corrected', { status: 'CORRECAO_SOLICITADA' })],
    local: { waiting: [], retained: [], refusedAnswers: late, views: {} },
  });
  expect([ids(openRows), ids(queueRows)]).toEqual([['corrected'], ['over', 'corrected']]);
});
