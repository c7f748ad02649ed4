/**
 * Prepares executions whose answers are sent one by one. For each question, the server returns the revision that the
 * next answer must refer to.
 */
import { isOfflineStartEligible, offlineProtocolFor } from '../../../form/offlineEligibility';
import type { ExecutionStructure, RoutineRow } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import {
  prepareExecutionForOfflineAnswers,
  type RunnerStructureLoader,
} from '../../runnerReadiness/openFlow';
import type { AutomaticPreparationEntry } from './preparationStatus';
import type { PreparationContext } from './prepareExecution';
import { fitsPendingShortTextContract } from './shortTextContract';

export async function prepareExecutionForSingleAnswerUploads(
  preparing: PreparationContext,
): Promise<AutomaticPreparationEntry> {
  const { deps, identity, row, assertCurrent } = preparing;
  assertCurrent();
  const operations = await deps.phone.getOperationsForExecution(identity, row.id);
  if (operations.some(({ state }) => state === 'CONFLICT')) {
    return { state: 'pending', reason: 'Conflito local preservado; preparação suspensa.' };
  }
  if (operations.some(({ state }) => state !== 'CONFIRMED')) {
    return { state: 'pending', reason: 'Resposta local aguardando confirmação.' };
  }

  const structure = await fetchExecutionStructure(preparing);
  const { id, status } = structure.execution;
  if (id !== row.id || status !== row.status) throwCoded('OFFLINE_CONTEXT_MISMATCH');
  const incompatibility = findIncompatibilityReason(structure, row);
  if (incompatibility) return { state: 'incompatible', reason: incompatibility };
  const prepared = status === 'PENDENTE' ? await freezeFormOnServer(preparing, structure) : structure;
  await prepareExecutionForOfflineAnswers(createExecutionLoader(preparing), prepared);
  assertCurrent();
  await deps.phone.verifyRunnerOfflineReady(identity, id);
  return { state: 'ready' };
}

function findIncompatibilityReason(structure: ExecutionStructure, row: RoutineRow): string | null {
  const { status } = structure.execution;
  if (status === 'PENDENTE') {
    return fitsPendingShortTextContract(structure, row)
      ? null
      : 'Formulário fora do contrato offline TEXTO_CURTO único.';
  }
  return status === 'EM_ANDAMENTO' && offlineProtocolFor(structure)
    ? null
    : 'Formulário fora do contrato offline Protocolo 1.';
}

async function fetchExecutionStructure({
  deps,
  row,
  assertCurrent,
}: PreparationContext): Promise<ExecutionStructure> {
  const structure = await deps.server.structure(row.id);
  assertCurrent();
  return structure;
}

/**
 * Asks the server to freeze the form. Despite its name, `startExecution` doesn't start the execution: the first answer
 * does.
 */
async function freezeFormOnServer(
  preparing: PreparationContext,
  structure: ExecutionStructure,
): Promise<ExecutionStructure> {
  if (isOfflineStartEligible(structure)) return structure;
  const { deps, row, assertCurrent } = preparing;
  const body = await deps.buildStartPayload(structure.execution);
  assertCurrent();
  await deps.server.startExecution(row.id, body);
  assertCurrent();
  const frozen = await fetchExecutionStructure(preparing);
  const isReady = frozen.execution.id === row.id && isOfflineStartEligible(frozen);
  return isReady ? frozen : throwCoded('OFFLINE_PREPARATION_MISMATCH');
}

function createExecutionLoader({
  deps,
  identity,
  row,
  assertCurrent,
}: PreparationContext): RunnerStructureLoader {
  const { phone, server } = deps;
  const { id } = row;
  return {
    id,
    allowPendingPreparation: row.status === 'PENDENTE',
    getOnline: () => server.structure(id),
    local: {
      read: async () => (await phone.readRunnerStructure(identity, id)) as ExecutionStructure,
      async cache(structure, preparations) {
        assertCurrent();
        await phone.cacheRunnerStructure(identity, structure, preparations);
      },
      block: () => phone.blockRunnerStructure(identity, id),
      verify: () => phone.verifyRunnerOfflineReady(identity, id),
      async prepare(questionId, protocol, pendingStart) {
        const grant = await phone.getActiveGrant(identity);
        if (!grant) return throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
        assertCurrent();
        return server.prepareQuestion(id, questionId, { grant, protocol, pendingStart });
      },
    },
  };
}
