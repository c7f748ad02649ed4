/** Prepares one execution to be filled without a connection. The steps depend on how its answers will be sent. */
import { isAcceptedByServer } from '../../../form/localFirstState';
import type { OfflineProtocol } from '../../../form/offlineEligibility';
import type { ExecutionStructure, RoutineRow } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { ExecutionProgress } from '../../localFirst/records/progress';
import type { ExecutionPreparation } from '../../localFirst/runner/preparation';
import type { OfflineOutboxCoordinator } from '../../outbox/outboxFacade';
import type { freeze } from '../../transports/executionTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { PreparationByQuestion } from '../preparation/preparationByQuestion';
import type { createStart2OutboxLayer } from '../start2/startOutboxLayer';
import { isAutomaticPreparationEligible } from './preparationRuns';
import type { AutomaticPreparationEntry } from './preparationStatus';
import {
  fetchListedExecution,
  prepareExecutionForSingleAnswerUploads,
} from './prepareExecutionForSingleAnswerUploads';
import { fitsPendingShortTextContract } from './shortTextContract';

export interface ExecutionDeps {
  phone: Pick<
    OfflineOutboxCoordinator,
    | 'readRunnerStructure'
    | 'verifyRunnerOfflineReady'
    | 'getOperationsForExecution'
    | 'cacheRunnerStructure'
    | 'blockRunnerStructure'
    | 'hasCurrentExecutionCopy'
    | 'getActiveGrant'
  >;
  /** Progress of executions that are filled on the phone and sent as a whole. */
  progress(identity: OfflineIdentity, executionId: string): Promise<ExecutionProgress | undefined>;
  copies: Pick<ExecutionPreparation, 'updateExecutionCopyAfterServerChange'>;
  /** Null in builds that only send single answers. */
  preparationByQuestion: Pick<PreparationByQuestion, 'prepare'> | null;
  /** Null in builds that can't start executions offline. */
  starts: Pick<
    ReturnType<typeof createStart2OutboxLayer>,
    'ownsStart2Execution' | 'prepareStart2Execution'
  > | null;
  server: {
    structure(executionId: string): Promise<ExecutionStructure>;
    freeze: typeof freeze;
    prepareQuestion(executionId: string, questionId: string, request: QuestionRequest): Promise<unknown>;
  };
  isOffline(): boolean;
}

export interface QuestionRequest {
  grant: string;
  protocol: OfflineProtocol;
  pendingStart: boolean;
}

export interface PreparationContext {
  deps: ExecutionDeps;
  identity: OfflineIdentity;
  row: RoutineRow;
  /** Throws if the worker has changed or the connection is lost. Must be called after each `await`. */
  assertCurrent(): void;
}

/** If the phone already has the execution, updates its copy. */
export async function prepareExecutionForOffline(
  deps: ExecutionDeps,
  identity: OfflineIdentity,
  row: RoutineRow,
  isCurrent: () => boolean = () => true,
): Promise<AutomaticPreparationEntry> {
  const { phone, preparationByQuestion: whole, starts } = deps;
  const { id, status } = row;
  const assertCurrent = () => {
    if (!isCurrent() || deps.isOffline()) throwCoded('OFFLINE_CONTEXT_CHANGED');
  };
  assertCurrent();
  const preparing = { deps, identity, row, assertCurrent };
  if (await starts?.ownsStart2Execution(identity, id, 'unlock')) {
    await phone.verifyRunnerOfflineReady(identity, id);
    return { state: 'ready' };
  }
  const kept = await updateCopyOnPhone(preparing);
  if (kept) return kept;
  if (!isAutomaticPreparationEligible(row)) {
    await phone.blockRunnerStructure(identity, id);
    return { state: 'incompatible', reason: 'Estado ou ação sem contrato offline.' };
  }
  if (status === 'PENDENTE' && whole) {
    const operations = await phone.getOperationsForExecution(identity, id);
    if (operations.length === 0) {
      await whole.prepare(identity, id);
      return { state: 'ready' };
    }
  } else if (status === 'PENDENTE' && starts) {
    if (!fitsPendingShortTextContract(await fetchListedExecution(preparing), row)) {
      await starts.prepareStart2Execution(identity, id);
      return { state: 'ready' };
    }
  }
  return prepareExecutionForSingleAnswerUploads(preparing);
}

/** Compares a copy that was begun or finished with the server's execution. Null if the execution must be prepared. */
async function updateCopyOnPhone(preparing: PreparationContext): Promise<AutomaticPreparationEntry | null> {
  const { deps, identity, row } = preparing;
  const copy = await deps.progress(identity, row.id);
  if (!copy) return null;
  if (!isAcceptedByServer(copy) && !['EM_PREENCHIMENTO_LOCAL', 'CONFLITO'].includes(copy.state)) {
    return { state: 'pending', reason: 'Execução local finalizada ou em recuperação; pacote preservado.' };
  }
  if (row.status === 'PENDENTE') return null;
  const requestedAt = performance.now();
  const structure = await fetchListedExecution(preparing);
  const outcome = await deps.copies.updateExecutionCopyAfterServerChange(identity, structure, requestedAt);
  if (outcome === 'GONE') return null;
  return outcome === 'STAYS' ? { state: 'ready' } : { state: 'pending', reason: outcome.conflict };
}
