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

/**
 * Goes from cheap local checks to steps that change something: unsent answers first, then the
 * server's structure, the freeze, the copy on the phone and its verification. Obstacles found in
 * answers or form are returned as entries, while a changed worker, a lost connection or a mismatch
 * throws.
 */
export async function prepareExecutionForSingleAnswerUploads(
  preparing: PreparationContext,
): Promise<AutomaticPreparationEntry> {
  const { deps, identity, row, assertCurrent } = preparing;
  assertCurrent();
  const operations = await deps.phone.getOperationsForExecution(identity, row.id);
  // Conflicts are tested first, since CONFLICT also differs from CONFIRMED and would otherwise be
  // reported as an answer awaiting confirmation.
  if (operations.some(({ state }) => state === 'CONFLICT')) {
    return { state: 'pending', reason: 'Conflito local preservado; preparação suspensa.' };
  }
  if (operations.some(({ state }) => state !== 'CONFIRMED')) {
    return { state: 'pending', reason: 'Resposta local aguardando confirmação.' };
  }

  const structure = await fetchListedExecution(preparing);
  const incompatibility = findIncompatibilityReason(structure, row);
  if (incompatibility) return { state: 'incompatible', reason: incompatibility };
  // An execution in progress is used as fetched; only a pending one may need the freeze.
  const prepared = row.status === 'PENDENTE' ? await freezeFormOnServer(preparing, structure) : structure;
  await prepareExecutionForOfflineAnswers(createExecutionLoader(preparing), prepared);
  assertCurrent();
  // A rejection here reaches the caller, so ready is returned only after the stored copy has
  // passed this check.
  await deps.phone.verifyRunnerOfflineReady(identity, row.id);
  return { state: 'ready' };
}

/**
 * Null means that the form fits. A pending form with two questions gets the short text reason; a
 * status other than the two handled here gets the Protocolo 1 reason.
 */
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

/** Throws if the execution has changed its status since the list was loaded. */
export async function fetchListedExecution({
  deps,
  row,
  assertCurrent,
}: PreparationContext): Promise<ExecutionStructure> {
  const structure = await deps.server.structure(row.id);
  assertCurrent();
  const { id, status } = structure.execution;
  // If the list said PENDENTE but the execution has since been started, the server reports
  // EM_ANDAMENTO and this throws, so the steps chosen for the old status don't go on.
  return id === row.id && status === row.status ? structure : throwCoded('OFFLINE_CONTEXT_MISMATCH');
}

/**
 * Returns an eligible structure without calling the server, so a repeated preparation doesn't
 * freeze again.
 */
async function freezeFormOnServer(
  preparing: PreparationContext,
  structure: ExecutionStructure,
): Promise<ExecutionStructure> {
  if (isOfflineStartEligible(structure)) return structure;
  const { deps, row, assertCurrent } = preparing;
  await deps.server.freeze(row.id);
  assertCurrent();
  // The structure passed in predates the freeze, so it is fetched again. The earlier contract
  // check only assumed a snapshot date and took the position mode from the row; this one tests the
  // real snapshot.
  const frozen = await fetchListedExecution(preparing);
  return isOfflineStartEligible(frozen) ? frozen : throwCoded('OFFLINE_PREPARATION_MISMATCH');
}

/**
 * Binds the phone and server calls to one worker and one execution, so the open flow needs to pass
 * only questions and structures.
 */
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
      holds: (structure) => phone.hasCurrentExecutionCopy(identity, structure),
      read: async () => (await phone.readRunnerStructure(identity, id)) as ExecutionStructure,
      async cache(...received) {
        // Checked right before the write, so a structure that arrives after a change of worker
        // isn't stored.
        assertCurrent();
        await phone.cacheRunnerStructure(identity, ...received);
      },
      block: () => phone.blockRunnerStructure(identity, id),
      verify: () => phone.verifyRunnerOfflineReady(identity, id),
      async prepare(questionId, protocol, pendingStart) {
        const grant = await phone.getActiveGrant(identity);
        // Without a grant, no question is requested from the server. The check below follows the
        // wait for the grant, during which the worker may have changed.
        if (!grant) return throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
        assertCurrent();
        return server.prepareQuestion(id, questionId, { grant, protocol, pendingStart });
      },
    },
  };
}
