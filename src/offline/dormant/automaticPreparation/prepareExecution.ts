/** Prepares one execution to be filled without a connection. The steps depend on how its answers will be sent. */
import type { OfflineProtocol } from '../../../form/offlineEligibility';
import type {
  ExecutionStructure,
  GeolocationCapture,
  RoutineRow,
} from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { ExecutionReading } from '../../localFirst/runner/reading';
import type { OfflineOutboxCoordinator } from '../../outbox/outboxFacade';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { PreparationByQuestion } from '../preparation/preparationByQuestion';
import type { createStart2OutboxLayer } from '../start2/startOutboxLayer';
import type { AutomaticPreparationEntry } from './preparationStatus';
import { prepareExecutionForSingleAnswerUploads } from './prepareExecutionForSingleAnswerUploads';
import { fitsPendingShortTextContract } from './shortTextContract';

export type BuildStartPayload = (
  execution: ExecutionStructure['execution'],
) => Promise<Partial<GeolocationCapture>>;

export interface ExecutionDeps {
  phone: Pick<
    OfflineOutboxCoordinator,
    | 'readRunnerStructure'
    | 'verifyRunnerOfflineReady'
    | 'getOperationsForExecution'
    | 'cacheRunnerStructure'
    | 'blockRunnerStructure'
    | 'getActiveGrant'
  >;
  /** Tells which executions are filled on the phone and sent as a whole. */
  local: Pick<ExecutionReading, 'owns'>;
  /** Null in builds that only send single answers. */
  preparationByQuestion: Pick<PreparationByQuestion, 'prepare'> | null;
  /** Null in builds that can't start executions offline. */
  starts: Pick<
    ReturnType<typeof createStart2OutboxLayer>,
    'ownsStart2Execution' | 'prepareStart2Execution'
  > | null;
  server: {
    structure(executionId: string): Promise<ExecutionStructure>;
    startExecution(executionId: string, body: object): Promise<void>;
    prepareQuestion(executionId: string, questionId: string, request: QuestionRequest): Promise<unknown>;
  };
  buildStartPayload: BuildStartPayload;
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

export async function prepareExecutionForOffline(
  deps: ExecutionDeps,
  identity: OfflineIdentity,
  row: RoutineRow,
  isCurrent: () => boolean = () => true,
): Promise<AutomaticPreparationEntry> {
  const { phone, local, preparationByQuestion: whole, starts, server } = deps;
  const { id, status } = row;
  const assertCurrent = () => {
    if (!isCurrent() || deps.isOffline()) throwCoded('OFFLINE_CONTEXT_CHANGED');
  };
  assertCurrent();
  if (await starts?.ownsStart2Execution(identity, id, 'unlock'))
    return verifyOfflineReadiness(phone, identity, id);
  if (await local.owns(identity, id)) {
    const { execution } = await phone.readRunnerStructure(identity, id);
    const isOpen =
      '_localfirst_state' in execution && execution._localfirst_state === 'EM_PREENCHIMENTO_LOCAL';
    return isOpen
      ? verifyOfflineReadiness(phone, identity, id)
      : { state: 'pending', reason: 'Execução local finalizada ou em recuperação; pacote preservado.' };
  }
  if (status === 'PENDENTE' && whole) {
    const operations = await phone.getOperationsForExecution(identity, id);
    if (operations.length === 0) {
      await whole.prepare(identity, id);
      return { state: 'ready' };
    }
  } else if (status === 'PENDENTE' && starts) {
    const structure = await server.structure(id);
    assertCurrent();
    if (!fitsPendingShortTextContract(structure, row)) {
      await starts.prepareStart2Execution(identity, id);
      return { state: 'ready' };
    }
  }
  return prepareExecutionForSingleAnswerUploads({ deps, identity, row, assertCurrent });
}

async function verifyOfflineReadiness(
  phone: ExecutionDeps['phone'],
  identity: OfflineIdentity,
  executionId: string,
): Promise<AutomaticPreparationEntry> {
  await phone.verifyRunnerOfflineReady(identity, executionId);
  return { state: 'ready' };
}
