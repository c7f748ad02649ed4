/*
 * Replays lists of actions through `batchPlanReducer`, from an empty batch dated 2030-01-15, and
 * checks the plan, the request built from it and the server result it keeps. The order of actions
 * matters: choosing a form, a mode or a common executor clears the targets, so scenarios add their
 * targets after these. The later groups cover what stays selected after a creation that succeeded
 * only in part, and how main responsibles fill the gaps in executors per target.
 */
import { describe, expect, it } from 'vitest';
import { type BatchResult, batchResult } from '../../../../form/records/planningRecords';
import { parse } from '../../../../text/data/schema';
import { targetWith } from '../../targetSelection/testTargets';
import {
  type Batch,
  type BatchAction,
  batchPlanReducer,
  buildBatchRequest,
  countBatchTargets,
  createEmptyBatch,
  mapTargetsToMainResponsibles,
} from './batchPlan';

const [a, b, c] = [targetWith({ id: 'a' }), targetWith({ id: 'b' }), targetWith({ id: 'c' })];
/**
 * Stands for 250 filter results of which one, `b`, was deselected.
 */
const capture = { filters: { cidades: 'Santos' }, excludedIds: ['b'], total: 250 };
const chosen = (...targets: (typeof a)[]): BatchAction => ({ type: 'targetsChosen', targets, capture: null });

/**
 * `reduce` also passes an index and the array, which the reducer ignores as it takes two
 * parameters.
 */
const batchAfter = (...actions: BatchAction[]): Batch =>
  actions.reduce(batchPlanReducer, createEmptyBatch('2030-01-15'));

/**
 * Leaves out the targets, so that each test can add single ones or a filter. The executor has to
 * follow the mode, because `modeChosen` empties `executorId`.
 */
const FOR_ONE: BatchAction[] = [
  { type: 'formChosen', formId: 'f1' },
  { type: 'scheduled', schedule: { scheduledTime: '08:30' } },
  { type: 'modeChosen', executorMode: 'EXECUTOR_SELECIONADO' },
  { type: 'executorChosen', executorId: 'e1' },
];
/**
 * Targets are chosen as `b`, `a` on purpose, so that the request test can see them sorted. Their
 * executors come afterwards, as choosing targets drops the executors of ids that aren't among
 * them.
 */
const FOR_EACH: BatchAction[] = [
  { type: 'formChosen', formId: 'f1' },
  { type: 'modeChosen', executorMode: 'EXECUTOR_POR_ALVO' },
  chosen(b, a),
  { type: 'targetExecutorChosen', id: 'a', executorId: 'e1' },
  { type: 'targetExecutorChosen', id: 'b', executorId: 'e2' },
];

describe('a changed batch loses choices that may no longer fit', () => {
  // The third column holds what else to expect: a new form resets the mode but keeps the time, a
  // new mode empties the executor, and a new executor keeps the form.
  it.each<[string, BatchAction, object]>([
    ['another form', { type: 'formChosen', formId: 'f2' }, { executorMode: '', scheduledTime: '08:30' }],
    ['another mode', { type: 'modeChosen', executorMode: 'EXECUTOR_POR_ALVO' }, { executorId: '' }],
    ['another user', { type: 'executorChosen', executorId: 'e2' }, { formId: 'f1' }],
  ])('choosing %s for a batch of executions clears its targets', (_what, action, rest) => {
    const { plan } = batchAfter(...FOR_ONE, { type: 'targetsChosen', targets: [], capture }, action);
    expect(plan).toMatchObject({ ...rest, targets: [], capture: null });
  });

  // Both rows end with the same map: `a` is gone along with its `e1`, `b` keeps `e2`, and `c`, new
  // in the first row, has no executor yet.
  it.each<[string, BatchAction]>([
    ['another choice of targets', chosen(b, c)],
    ['the removal of a target', { type: 'targetRemoved', id: 'a' }],
  ])('keeps assigned users only for targets that are still selected after %s', (_what, action) => {
    expect(batchAfter(...FOR_EACH, action).plan.executorByTarget).toEqual({ b: 'e2' });
  });
});

describe('the request that creates a batch', () => {
  it('creates a batch of executions from a filter if all of its results are selected', () => {
    const { plan } = batchAfter(...FOR_ONE, { type: 'targetsChosen', targets: [], capture });
    // 250 results minus 1 excluded id.
    expect(countBatchTargets(plan)).toBe(249);
    // A count from the server is taken as it is, without subtracting the excluded id again.
    expect(countBatchTargets(plan, 248)).toBe(248);
    // `toEqual` also fails on additional defined keys, so this proves that `executores_por_alvo`
    // is left out when one executor does everything.
    expect(buildBatchRequest(plan)).toEqual({
      formulario_id: 'f1',
      executor_modo: 'EXECUTOR_SELECIONADO',
      executor_id: 'e1',
      data_programada_data: '2030-01-15',
      data_programada_hora: '08:30',
      alvo_ids: [],
      selecao_alvos_modo: 'FILTRO_ATUAL',
      filtros_alvos: capture.filters,
      alvo_ids_excluidos: ['b'],
    });
  });

  it('sends a batch of executions with one assigned user for each target, sorted by target', () => {
    expect(buildBatchRequest(batchAfter(...FOR_EACH).plan)).toMatchObject({
      alvo_ids: ['a', 'b'],
      executores_por_alvo: [
        { alvo_id: 'a', executor_id: 'e1' },
        { alvo_id: 'b', executor_id: 'e2' },
      ],
    });
  });
});

describe('a batch that was created only in part', () => {
  // The failed id is `B` while the target's id is `b`, as ids are compared regardless of case.
  const result = parse(batchResult, {
    total_criados: 2,
    total_falhas: 1,
    falhas: [{ alvo_id: 'B', erro_mensagem: 'Este local está inativo.' }],
  }) as BatchResult;
  const partly = batchAfter(...FOR_ONE, chosen(a, b, c), { type: 'partlyCreated', result });

  it('if only some executions of a batch are created, only the failed targets stay selected', () => {
    expect(partly).toMatchObject({ result, plan: { targets: [b] } });
    // A filter selection has no single targets to keep, and its capture is dropped, so nothing
    // stays selected.
    const ofFilter = batchAfter(
      ...FOR_ONE,
      { type: 'targetsChosen', targets: [], capture },
      { type: 'partlyCreated', result },
    );
    expect(countBatchTargets(ofFilter.plan)).toBe(0);
  });

  // Without names, any target may already have its execution, so none is kept for another attempt.
  // With `total_criados` at 0, sending all of them again can't duplicate anything.
  it.each([
    ['none if the server doesn’t name them', { falhas: [] }, []],
    ['all if nothing was created', { total_criados: 0, falhas: [] }, [a, b]],
  ])('after a batch failed in part, keeps these targets selected: %s', (_, response, left) => {
    const { plan } = batchAfter(...FOR_ONE, chosen(a, b), {
      type: 'partlyCreated',
      result: { ...result, ...response },
    });
    expect(plan.targets).toEqual(left);
  });

  // Entering 08:30 again changes no value, so the reducer returns the same batch, with its result.
  // 09:00 is a real change and resets the result to null.
  it.each<[string, string, object | null]>([
    ['the same time is entered', '08:30', result],
    ['another time is entered', '09:00', null],
  ])('shows the result of a batch until the user changes the batch: %s', (_what, scheduledTime, shown) => {
    const schedule = { scheduledTime, isTimeUnreadable: false };
    expect(batchPlanReducer(partly, { type: 'scheduled', schedule }).result).toEqual(shown);
  });
});

it('assigns each execution of a batch to its target’s main responsible user, if possible', () => {
  const of = (id: string, usuario_id: string) =>
    targetWith({
      id,
      responsaveis: [{ usuario_id, papel: 'PRINCIPAL', nome: usuario_id, codigo_identificacao: null }],
    });
  const batch = batchAfter(chosen(of('a', 'e1'), of('b', 'e1'), of('c', 'e3'), targetWith({ id: 'd' })), {
    type: 'targetExecutorChosen',
    id: 'a',
    executorId: 'e2',
  });
  // Contains only `b`: `a` already has an executor, `e3` isn't offered for `c`, and `d` yields no
  // responsible who is offered.
  const executors = mapTargetsToMainResponsibles(batch.plan, new Set(['e1', 'e2']));
  // Merging keeps `e2` for `a`, although its main responsible is `e1`. `c` and `d`, still without
  // executor, move to the top, and the stable sort keeps the order within both groups.
  const { plan } = batchPlanReducer(batch, { type: 'principalsChosen', executors });
  expect(plan.executorByTarget).toEqual({ a: 'e2', b: 'e1' });
  expect(plan.targets.map(({ id }) => id)).toEqual(['c', 'd', 'a', 'b']);
});
