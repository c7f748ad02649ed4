/**
 * Brings one created execution to the server: creates it, starts it, sends its answers, photos and files, and finishes
 * it. The app may end, or a response get lost, after each of these: whatever is done again changes nothing.
 */
import { normaliseError } from '../../../client/errors';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import type { ExecutionRecord } from '../../../form/records/executionRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { EXECUTION_GONE, type Refusal } from '../../refusals';
import type { OfflinePeriod } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { CREATED_CANCELLED, CREATED_GONE, NO_REFUSAL, sentAtOf } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { CreatedExecutionState, CreatedStep, OfflineCreatedExecution } from '../creationRecords';
import type { CreationServer } from '../creationServer';
import { type CreationVault, inVault } from '../creationVault';
import { handOverFiles } from './answerNotes';
import { sendAnswers } from './answersUpload';
import { hasSentAnswers } from './sentWork';

/** Finished or cancelled, by whomever: no finish is due any more. */
const isOver = ({ status }: Pick<ExecutionRecord, 'status'>) =>
  status !== 'PENDENTE' && status !== 'EM_ANDAMENTO';
const isConflict = (failure: unknown) => normaliseError(failure).status === 409;

export class CreatedExecutionUpload {
  /** What was being done when the run failed. */
  step: CreatedStep = 'creation';
  /** The server's execution, when it can only be finished once its photos have arrived. */
  awaitsEvidenceOf: string | null = null;
  /** Some answers are refused that weren't, or are no longer. */
  hasNews = false;
  private isCancelled = false;

  constructor(
    private readonly deps: CreationDeps,
    private readonly identity: OfflineIdentity,
    private readonly period: OfflinePeriod,
    readonly entry: OfflineCreatedExecution,
  ) {}

  /** How the work has ended without this phone; null while it may still be sent. */
  endingBy({ code }: Refusal): string | null {
    if (this.isCancelled) return CREATED_CANCELLED;
    return code === EXECUTION_GONE ? CREATED_GONE : null;
  }

  /** False while something is left to do: for the worker, or for photos that are still on their way. */
  async run(): Promise<boolean> {
    const { localId, serverExecutionId } = this.entry;
    const executionId = serverExecutionId ?? (await this.create());
    this.step = 'start';
    const state = await this.inVault((vault) => vault.state(localId));
    const isDone = state.localStatus === 'PENDENTE' || (await this.sendWork(executionId, state));
    return this.inVault(async (vault) => {
      const { refusedAnswers = [] } = await vault.execution(localId);
      this.hasNews = JSON.stringify(refusedAnswers) !== JSON.stringify(this.entry.refusedAnswers ?? []);
      return settle(vault, state, isDone, this.awaitsEvidenceOf !== null);
    });
  }

  private async sendWork(executionId: string, state: CreatedExecutionState): Promise<boolean> {
    const execution = await this.start(executionId);
    this.step = 'answers';
    const isSent = isOver(execution) && (await hasSentAnswers(state));
    const refusal = isSent ? null : await sendAnswers(this, execution, state);
    const isFinished = state.localStatus === 'FINALIZADA_LOCALMENTE';
    // after the answers: a photo whose question has none would bring one of its own; and not before the finish,
    // as the screen on which it is filled finds its photos under the phone's id
    if (isFinished) await handOverFiles(this.deps, this.identity, this.entry.localId, executionId);
    // once it is finished, an execution takes no more answers: it waits for those that may still get there
    if (refusal) throw refusal;
    return isFinished ? this.finish(execution, state) : isOver(execution);
  }

  private async create(): Promise<string> {
    const { entry } = this;
    if (!entry.isCreationUnanswered) {
      await this.inVault((vault) =>
        vault.changeExecution(entry.localId, () => ({ isCreationUnanswered: true })),
      );
      this.deps.changed(this.identity);
    }
    const { id: serverExecutionId, numero_execucao } = await this.ask((server) =>
      server.create({
        formulario_id: entry.formulario_id,
        alvo_id: entry.alvo_id,
        executor_id: entry.executor_id,
        data_programada_data: entry.data_programada_data,
        data_programada_hora: entry.data_programada_hora,
        chave_idempotencia: entry.clientRequestId,
      }),
    );
    await this.inVault((vault) =>
      vault.changeExecution(entry.localId, ({ numeroExecucao }) => ({
        serverExecutionId,
        isCreationUnanswered: false,
        numeroExecucao: String(numero_execucao) || numeroExecucao,
        ...NO_REFUSAL,
        syncState: 'SERVER_CREATED',
      })),
    );
    // while the answers are on their way, lists know its row by the id
    this.deps.changed(this.identity);
    return serverExecutionId;
  }

  private async start(executionId: string): Promise<ExecutionRecord> {
    // it may have been started before, and cancelled since
    let refusal: unknown = new CodedError(CREATED_CANCELLED);
    try {
      await this.ask((server) => server.start(executionId));
    } catch (failure) {
      if (!isConflict(failure)) throw failure;
      refusal = failure;
    }
    return this.uncancelled(executionId, refusal);
  }

  private async uncancelled(executionId: string, refusal: unknown): Promise<ExecutionRecord> {
    const execution = await this.ask((server) => server.read(executionId));
    this.isCancelled = execution.status === 'CANCELADA';
    if (this.isCancelled) throw refusal;
    return execution;
  }

  private async finish(execution: ExecutionRecord, state: CreatedExecutionState): Promise<boolean> {
    const { evidence } = this.deps;
    const { id: executionId } = execution;
    if ((await evidence.waitingExecutions()).has(executionId)) {
      this.awaitsEvidenceOf = executionId;
      return false;
    }
    // a second finish would send a correction back as it was
    if (isOver(execution)) return true;
    this.step = 'finish';
    try {
      await evidence.closing(executionId, () =>
        this.ask((server) => server.finish(executionId, finishOf(state))),
      );
    } catch (refusal) {
      if (!isConflict(refusal)) throw refusal;
      if (!isOver(await this.uncancelled(executionId, refusal))) throw refusal;
    }
    return true;
  }

  /** In nobody else's name: the worker may have signed out since the last request. */
  async ask<Result>(request: (server: CreationServer) => Promise<Result>): Promise<Result> {
    this.period.assertCurrent();
    const result = await request(this.deps.server);
    this.period.assertCurrent();
    return result;
  }

  inVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result> {
    return inVault(this.deps, this.identity, 'local', work);
  }
}

/** The worker may have gone on while this was sent: then it isn't done, whatever the server has. */
async function settle(
  vault: CreationVault,
  sent: CreatedExecutionState,
  isDone: boolean,
  awaitsEvidence: boolean,
): Promise<boolean> {
  const state = await vault.state(sent.localId);
  const isSynced = isDone && state.localStatus === sent.localStatus && (await hasSentAnswers(state));
  await vault.changeExecution(sent.localId, ({ refusedStep, refusedAnswers }) => {
    const isStepAhead = awaitsEvidence && (refusedStep === 'evidence' || refusedStep === 'finish');
    if (isStepAhead) return {};
    return isSynced
      ? { ...NO_REFUSAL, syncState: 'SYNCED', sentAt: sentAtOf({ refusedAnswers }, vault.now) }
      : { ...NO_REFUSAL, syncState: 'SERVER_CREATED' };
  });
  return isSynced;
}

function finishOf({ observacao_final, finishGeo }: CreatedExecutionState): object {
  const { tentativa_em: _, ...capture } = finishGeo ?? {};
  return {
    ...(observacao_final !== undefined && { observacao_final: normalizeFinalObservation(observacao_final) }),
    ...Object.fromEntries(Object.entries(capture).filter(([, value]) => value != null)),
  };
}
