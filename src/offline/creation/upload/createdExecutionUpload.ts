/**
 * Uploads one created execution: creates and starts it, sends answers and evidence, and finishes it. Each step is
 * idempotent, as the app may end or a response get lost at any time.
 */
import { normaliseError } from '../../../client/errors';
import { hasResponseData } from '../../../client/responses';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import type { ExecutionRecord } from '../../../form/records/executionRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { EXECUTION_GONE, type Refusal } from '../../refusals';
import type { VaultSession } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { CREATED_CANCELLED, CREATED_GONE, NO_REFUSAL, sentDateIfComplete } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { CreatedExecutionState, CreatedStep, OfflineCreatedExecution } from '../creationRecords';
import type { CreationRequests } from '../creationRequests';
import { type CreationVault, withCreationVault } from '../creationVault';
import { moveFilesToServerExecution } from './answerResults';
import { sendAnswers } from './answersUpload';
import { areAllAnswersSent } from './sentWork';

const isFinishedOrCancelled = ({ status }: Pick<ExecutionRecord, 'status'>) =>
  status !== 'PENDENTE' && status !== 'EM_ANDAMENTO';
const isConflictResponse = (failure: unknown) => normaliseError(failure).status === 409;

export class CreatedExecutionUpload {
  /** The present step or, after a failure, the one that failed. */
  step: CreatedStep = 'creation';
  /** The execution's id on the server, if it can be finished only after its evidence has arrived. */
  awaitsEvidenceOf: string | null = null;
  hasChangedRefusals = false;
  private isCancelled = false;

  constructor(
    private readonly deps: CreationDeps,
    private readonly identity: OfflineIdentity,
    private readonly vaultSession: VaultSession,
    readonly entry: OfflineCreatedExecution,
  ) {}

  /** Returns the `errorCode` for an execution that was ended on the server; null if it may still be sent. */
  errorCodeOfEndedExecution({ code }: Refusal): string | null {
    if (this.isCancelled) return CREATED_CANCELLED;
    return code === EXECUTION_GONE ? CREATED_GONE : null;
  }

  /** Returns false if the worker still has something to do, or evidence must still arrive. */
  async uploadExecution(): Promise<boolean> {
    const { localId, serverExecutionId } = this.entry;
    const executionId = serverExecutionId ?? (await this.createExecutionOnServer());
    this.step = 'start';
    const state = await this.withVault((vault) => vault.readExecutionState(localId));
    const isDone = state.localStatus === 'PENDENTE' || (await this.sendAnswersAndFinish(executionId, state));
    return this.withVault(async (vault) => {
      const { refusedAnswers = [] } = await vault.getExecution(localId);
      this.hasChangedRefusals =
        JSON.stringify(refusedAnswers) !== JSON.stringify(this.entry.refusedAnswers ?? []);
      return storeUploadResult(vault, state, isDone, this.awaitsEvidenceOf !== null);
    });
  }

  private async sendAnswersAndFinish(executionId: string, state: CreatedExecutionState): Promise<boolean> {
    const execution = await this.startExecutionOnServer(executionId);
    this.step = 'answers';
    const isSent = isFinishedOrCancelled(execution) && (await areAllAnswersSent(state));
    const refusal = isSent ? null : await sendAnswers(this, execution, state);
    const isFinished = state.localStatus === 'FINALIZADA_LOCALMENTE';
    // after the answers, as a photo would create a missing answer; only after the worker has finished, as the open form
    // finds its photos by the local id
    if (isFinished)
      await moveFilesToServerExecution(this.deps, this.identity, this.entry.localId, executionId);
    // a finished execution takes no more answers, so the finish waits for those that may still be accepted
    if (refusal) throw refusal;
    return isFinished ? this.finishExecutionOnServer(execution, state) : isFinishedOrCancelled(execution);
  }

  private async createExecutionOnServer(): Promise<string> {
    const { entry } = this;
    if (!entry.isCreationUnanswered) {
      await this.withVault((vault) =>
        vault.updateExecution(entry.localId, () => ({ isCreationUnanswered: true })),
      );
      this.deps.changed(this.identity);
    }
    const { id: serverExecutionId, numero_execucao } = await this.callServerAsWorker((server) =>
      server.create({
        formulario_id: entry.formulario_id,
        alvo_id: entry.alvo_id,
        executor_id: entry.executor_id,
        data_programada_data: entry.data_programada_data,
        data_programada_hora: entry.data_programada_hora,
        chave_idempotencia: entry.clientRequestId,
      }),
    );
    await this.withVault((vault) =>
      vault.updateExecution(entry.localId, ({ numeroExecucao }) => ({
        serverExecutionId,
        isCreationUnanswered: false,
        numeroExecucao: String(numero_execucao) || numeroExecucao,
        ...NO_REFUSAL,
        syncState: 'SERVER_CREATED',
      })),
    );
    // updates lists, which can now recognise the server's row by its id, while the answers are still being sent
    this.deps.changed(this.identity);
    return serverExecutionId;
  }

  private async startExecutionOnServer(executionId: string): Promise<ExecutionRecord> {
    // thrown if `start` succeeds, but the execution was cancelled after an earlier start
    let refusal: unknown = new CodedError(CREATED_CANCELLED);
    try {
      await this.callServerAsWorker((server) => server.start(executionId));
    } catch (failure) {
      if (!isConflictResponse(failure)) throw failure;
      refusal = failure;
    }
    return this.readExecutionUnlessCancelled(executionId, refusal);
  }

  private async readExecutionUnlessCancelled(
    executionId: string,
    refusal: unknown,
  ): Promise<ExecutionRecord> {
    const execution = await this.callServerAsWorker((server) => server.read(executionId));
    this.isCancelled = execution.status === 'CANCELADA';
    if (this.isCancelled) throw refusal;
    return execution;
  }

  private async finishExecutionOnServer(
    execution: ExecutionRecord,
    state: CreatedExecutionState,
  ): Promise<boolean> {
    const { evidence } = this.deps;
    const { id: executionId } = execution;
    if ((await evidence.listWaitingExecutions()).has(executionId)) {
      this.awaitsEvidenceOf = executionId;
      return false;
    }
    // if a reviewer has sent the execution back for correction, finishing it again would submit it unchanged
    if (isFinishedOrCancelled(execution)) return true;
    this.step = 'finish';
    try {
      const response = await evidence.withEvidenceLocked(executionId, () =>
        this.callServerAsWorker((server) => server.finish(executionId, buildFinishRequest(state))),
      );
      if (hasResponseData(response)) return true;
      // perhaps a proxy or a Wi-Fi login page has responded, and the server knows nothing of the finish
      const cancellation = new CodedError(CREATED_CANCELLED);
      return isFinishedOrCancelled(await this.readExecutionUnlessCancelled(executionId, cancellation));
    } catch (refusal) {
      if (!isConflictResponse(refusal)) throw refusal;
      if (!isFinishedOrCancelled(await this.readExecutionUnlessCancelled(executionId, refusal)))
        throw refusal;
    }
    return true;
  }

  /** Fails if the worker has signed out, so that nothing is sent in another user's name. */
  async callServerAsWorker<Result>(request: (server: CreationRequests) => Promise<Result>): Promise<Result> {
    this.vaultSession.assertCurrent();
    const result = await request(this.deps.server);
    this.vaultSession.assertCurrent();
    return result;
  }

  withVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result> {
    return withCreationVault(this.deps, this.identity, 'local', work);
  }
}

/** If the worker has changed the execution during the upload, it doesn't count as sent. */
async function storeUploadResult(
  vault: CreationVault,
  sent: CreatedExecutionState,
  isDone: boolean,
  awaitsEvidence: boolean,
): Promise<boolean> {
  const state = await vault.readExecutionState(sent.localId);
  const isSynced = isDone && state.localStatus === sent.localStatus && (await areAllAnswersSent(state));
  await vault.updateExecution(sent.localId, ({ refusedStep, refusedAnswers }) => {
    const isStepAhead = awaitsEvidence && (refusedStep === 'evidence' || refusedStep === 'finish');
    if (isStepAhead) return {};
    return isSynced
      ? { ...NO_REFUSAL, syncState: 'SYNCED', sentAt: sentDateIfComplete({ refusedAnswers }, vault.now) }
      : { ...NO_REFUSAL, syncState: 'SERVER_CREATED' };
  });
  return isSynced;
}

function buildFinishRequest({ observacao_final, finishGeo }: CreatedExecutionState): object {
  const { tentativa_em: _, ...capture } = finishGeo ?? {};
  return {
    ...(observacao_final !== undefined && { observacao_final: normalizeFinalObservation(observacao_final) }),
    ...Object.fromEntries(Object.entries(capture).filter(([, value]) => value != null)),
  };
}
