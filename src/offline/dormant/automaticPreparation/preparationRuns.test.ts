/*
 * Runs the scheduler against a fake phone and server, and checks the statuses that it returns,
 * publishes and stores. The fakes share a few variables that are reset before each test: changing
 * the connection or the context key inside a fake step simulates an event in the middle of a run.
 * Tests replace single fakes before they start a run, and read the outcome from the recorded
 * lists.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RoutineRow } from '../../../form/records/executionRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { type PreparationDeps, PreparationScheduler } from './preparationRuns';
import type { AutomaticPreparationEntry, AutomaticPreparationStatus } from './preparationStatus';

// The factory may refer to a variable that is declared further down, as it is read only when the
// function is called.
vi.mock(import('../../vault/offlineAvailability'), () => ({ offlineNetworkUnavailable: () => isOffline }));

const identity = { serverId: 's', usuarioId: 'u', empresaId: 'p', canOperateExecutions: true };
const pending = (id: string): RoutineRow =>
  ({ id, status: 'PENDENTE', acao_disponivel: 'INICIAR' }) as RoutineRow;
const finished = (id: string): RoutineRow => ({
  ...pending(id),
  status: 'FINALIZADA',
  acao_disponivel: null,
});

let isOffline: boolean;
let contextKey: string;
let published: AutomaticPreparationStatus[];
let stored: AutomaticPreparationStatus[];
let deps: PreparationDeps;
let runs: PreparationScheduler;

beforeEach(() => {
  isOffline = false;
  contextKey = 'ana';
  published = [];
  stored = [];
  deps = {
    // Going offline takes away the worker but not the context key, so a lost connection can be
    // told apart from a change of login.
    worker: () => (isOffline ? null : { key: contextKey, identity }),
    contextKey: () => contextKey,
    isOffline: () => isOffline,
    fetchRoutine: vi.fn(async () => [pending('1'), pending('2')]),
    listPreparedExecutionIds: async () => [],
    prepare: vi.fn(async () => ({ state: 'ready' as const })),
    status: () => published.findLast((status) => status.contextKey === contextKey) ?? null,
    publish: (status) => published.push(status),
    store: async (status) => void stored.push(status),
  };
  // A scheduler reuses the result of its earlier runs, so each test needs a new one.
  runs = new PreparationScheduler(deps);
});

test('counts each of the worker’s executions once, as prepared for offline work, pending or failed', async () => {
  // Six rows but five ids, as 1 comes twice: all six count as consulted, while 1 is prepared once.
  deps.fetchRoutine = async () => [
    finished('1'),
    pending('2'),
    pending('3'),
    pending('1'),
    pending('4'),
    finished('5'),
  ];
  deps.listPreparedExecutionIds = async () => ['2'];
  const states: Record<string, AutomaticPreparationEntry['state']> = { 4: 'pending', 5: 'incompatible' };
  deps.prepare = async (_, { id }) => {
    // 2 is already on the phone and must not be prepared again: if it were, there would be two
    // errors and only one prepared execution.
    if (id === '2' || id === '3') throw new CodedError('OFFLINE_PREPARATION_MISMATCH');
    return { state: states[id] ?? 'ready' };
  };
  const status = await runs.prepareRoutineIfDue();
  // Prepared are 1 and 2, pending is 4, and 3 failed: 2 + 1 + 1 gives the four eligible ones. 5 is
  // counted apart as incompatible.
  expect(status).toMatchObject({
    phase: 'incomplete',
    consulted: 6,
    eligible: 4,
    prepared: 2,
    pending: 1,
    errors: 1,
    incompatible: 1,
    entries: { 3: { state: 'error', reason: 'OFFLINE_PREPARATION_MISMATCH' } },
  });
  expect(published[0]).toMatchObject({ phase: 'running', consulted: 0 });
  expect(stored).toEqual([status]);
});

test('reports the offline preparation as incomplete if the worker has more than 250 executions', async () => {
  deps.fetchRoutine = async () => Array.from({ length: 260 }, (_, index) => pending(String(index)));
  expect(await runs.prepareRoutineIfDue()).toMatchObject({
    phase: 'incomplete',
    consulted: 260,
    prepared: 250,
    reason: expect.stringContaining('mais de 250 execuções'),
  });
});

test('reports which executions are prepared while others still wait', async () => {
  deps.fetchRoutine = async () => Array.from({ length: 12 }, (_, index) => pending(String(index)));
  await runs.prepareRoutineIfDue();
  // Twelve executions are stored twice: after the first ten, with two pending, and at the end.
  expect(stored).toMatchObject([{ phase: 'running', prepared: 10, pending: 2 }, { prepared: 12 }]);
});

test('simultaneous calls prepare the worker’s executions only once, and later calls reuse the result', async () => {
  const [first, second] = await Promise.all([
    runs.prepareRoutineIfDue(),
    runs.prepareRoutineIfDue({ force: true }),
  ]);
  // Even a forced call joins the run that is under way and gets the same object.
  expect(second).toBe(first);
  expect(await runs.prepareRoutineIfDue({ items: [pending('2')] })).toBe(first);
  expect(deps.fetchRoutine).toHaveBeenCalledTimes(1);
  // 3 was prepared before as well, but a list of two differs from the last one asked for.
  expect(await runs.prepareRoutineIfDue({ items: [pending('2'), pending('3')] })).toMatchObject({
    prepared: 2,
  });
  await runs.prepareRoutineIfDue({ force: true });
  // Only the first and the last run load the routine; the one in between uses the rows it was
  // given.
  expect(deps.fetchRoutine).toHaveBeenCalledTimes(2);
});

test('an execution doesn’t count as prepared for offline work if the connection was lost midway', async () => {
  deps.prepare = async () => {
    // The connection drops before the result is returned, so even a "ready" doesn't count and both
    // executions stay pending.
    isOffline = true;
    return { state: 'ready' };
  };
  const status = await runs.prepareRoutineIfDue();
  expect(status).toMatchObject({
    phase: 'incomplete',
    prepared: 0,
    pending: 2,
    reason: 'Conexão interrompida; preparação será retomada.',
  });
  expect(stored).toEqual([status]);
});

test.each<[string, 'fetchRoutine' | 'prepare' | 'store']>([
  ['the routine is loading', 'fetchRoutine'],
  ['an execution is being prepared', 'prepare'],
  ['the result is being stored', 'store'],
])('reports no result of the offline preparation if another worker signs in while %s', async (_, step) => {
  let heard = 0;
  deps[step] = async () => {
    contextKey = 'rui';
    // Remembers how much was published up to the switch, as nothing may be added after it.
    heard = published.length;
    throw new CodedError('OFFLINE_CONTEXT_CHANGED');
  };
  expect(await runs.prepareRoutineIfDue()).toBeNull();
  expect(published).toHaveLength(heard);
});
