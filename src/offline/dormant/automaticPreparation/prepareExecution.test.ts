/*
 * Runs prepareExecutionForOffline against stubs that keep their state in variables of this module.
 * The structure that the server stub returns is set by serve, and freezing swaps it for a frozen
 * one. Ids of cached copies go into kept, which the readiness check reads. Everything is rebuilt
 * before each test, so a test can replace single stubs without affecting the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ExecutionStructure, RoutineRow } from '../../../form/records/executionRecords';
import { type ExecutionDeps, prepareExecutionForOffline } from './prepareExecution';

const identity = { serverId: 's', usuarioId: 'u', empresaId: 'p', canOperateExecutions: true };
const pending = {
  id: '1',
  status: 'PENDENTE',
  acao_disponivel: 'INICIAR',
  geolocalizacao_modo_efetivo: 'EXIGE_FINALIZACAO',
} as RoutineRow;
/**
 * Status and action change together, because isAutomaticPreparationEligible accepts only matching
 * pairs: EM_ANDAMENTO with INICIAR would end as incompatible.
 */
const started: RoutineRow = { ...pending, status: 'EM_ANDAMENTO', acao_disponivel: 'CONTINUAR' };

const shortText = { id: 'q', tipo_pergunta_codigo: 'TEXTO_CURTO' };
const formOf = (...questions: object[]) => [{ id: 's', nome: 'Geral', questions }];

let structure: ExecutionStructure;
let deps: ExecutionDeps;
let kept: string[];

/**
 * Without isFrozen, the execution has neither a snapshot nor its creation time, but the sections
 * are there in both cases.
 */
function serve(row: RoutineRow, secoes: object[], isFrozen: boolean): void {
  const formulario_snapshot = { formulario: {}, secoes };
  const snapshot = isFrozen ? { formulario_snapshot, snapshot_criado_em: '2026-03-02T08:00:00Z' } : {};
  const execution = { id: row.id, status: row.status, ...snapshot };
  structure = { execution, sections: secoes } as unknown as ExecutionStructure;
}

/** Simulates a build that sends answers one by one. */
beforeEach(() => {
  kept = [];
  serve(pending, formOf(shortText), false);
  const phone: Partial<ExecutionDeps['phone']> = {
    getOperationsForExecution: async () => [],
    getActiveGrant: async () => 'grant',
    hasCurrentExecutionCopy: async () => false,
    cacheRunnerStructure: async (_, { execution }) => void kept.push(execution.id),
    // Rejects unless the copy was cached before, so a result of ready proves that caching came
    // first.
    verifyRunnerOfflineReady: async (_, id) => {
      if (!kept.includes(id)) throw new Error('OFFLINE_STRUCTURE_UNAVAILABLE');
    },
  };
  deps = {
    phone: phone as ExecutionDeps['phone'],
    // Without local progress, updateCopyOnPhone returns null and the row goes on to the upload
    // checks.
    progress: async () => undefined,
    copies: { updateExecutionCopyAfterServerChange: async () => 'GONE' },
    preparationByQuestion: null,
    starts: null,
    server: {
      structure: vi.fn(async () => structure),
      freeze: vi.fn(async () => serve(pending, formOf(shortText), true)),
      prepareQuestion: async (execution_id, question_id, { protocol, pendingStart }) => ({
        protocol,
        pending_start: pendingStart,
        execution_id,
        question_id,
        base_revision: 'a'.repeat(64),
        respostas: [],
      }),
    },
    isOffline: () => false,
  };
});

// The form arrives unfrozen, so it has to be frozen once and fetched again before it is cached.
test('prepares an execution for an offline start if its form has only one question, for a short text', async () => {
  expect(await prepareExecutionForOffline(deps, identity, pending)).toEqual({ state: 'ready' });
  expect(deps.server.freeze).toHaveBeenCalledTimes(1);
  expect(kept).toEqual(['1']);
});

test.each<[string, RoutineRow, object[], string]>([
  ['two questions', pending, formOf(shortText, { ...shortText, id: 'r' }), 'TEXTO_CURTO único'],
  [
    'a required start position',
    { ...pending, geolocalizacao_modo_efetivo: 'EXIGE_INICIO_E_FINALIZACAO' },
    formOf(shortText),
    'TEXTO_CURTO único',
  ],
  [
    'a question of an unknown type',
    started,
    formOf({ id: 'q', tipo_pergunta_codigo: 'NOVO' }),
    'Protocolo 1',
  ],
])('doesn’t prepare an execution to be filled offline if the form has %s', async (_, row, form, contract) => {
  // Compares by reference: only the last case is served frozen, while the copy of pending with
  // another position mode stays unfrozen.
  serve(row, form, row === started);
  expect(await prepareExecutionForOffline(deps, identity, row)).toEqual({
    state: 'incompatible',
    reason: `Formulário fora do contrato offline ${contract}.`,
  });
  // Incompatible forms are turned down before the freeze, so the server's execution stays
  // unchanged.
  expect(deps.server.freeze).not.toHaveBeenCalled();
});

test.each([
  ['CONFLICT', 'Conflito local preservado; preparação suspensa.'],
  ['PENDING', 'Resposta local aguardando confirmação.'],
])('prepares no execution for offline work if an answer has the state %s', async (state, reason) => {
  deps.phone.getOperationsForExecution = async () => [{ state }] as never;
  const entry = await prepareExecutionForOffline(deps, identity, started);
  expect(entry).toEqual({ state: 'pending', reason });
  // Local answers are checked before the structure is requested, so an unconfirmed one ends the
  // preparation without that request.
  expect(deps.server.structure).not.toHaveBeenCalled();
});
