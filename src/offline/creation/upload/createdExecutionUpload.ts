/**
 * Brings one created execution to the server: creates it, starts it, sends its answers, photos and files, and finishes
 * it. The app may end, or an answer get lost, after each of these: whatever is done again changes nothing.
 */
import { normaliseError } from '../../../client/errors';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { OfflinePeriod } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { CreatedExecutionState, OfflineCreatedExecution } from '../creationRecords';
import type { CreationServer } from '../creationServer';
import { type CreationVault, inVault } from '../creationVault';
import type { CreationWorld } from '../creationWorld';
import { hasSentAnswers, outgoingAnswers } from './sentWork';

const FINISHED: readonly ExecutionStatus[] = ['FINALIZADA', 'AGUARDANDO_REVISAO'];
const isConflict = (failure: unknown) => normaliseError(failure).status === 409;

export class CreatedExecutionUpload {
  /** The server's execution, when it can only be finished once its photos have arrived. */
  awaitsEvidenceOf: string | null = null;

  constructor(
    private readonly world: CreationWorld,
    private readonly identity: OfflineIdentity,
    private readonly period: OfflinePeriod,
    private readonly entry: OfflineCreatedExecution,
  ) {}

  /** False while something is left to do: for the worker, or for photos that are still on their way. */
  async run(): Promise<boolean> {
    const { localId, serverExecutionId } = this.entry;
    const executionId = serverExecutionId ?? (await this.create());
    const state = await this.inVault((vault) => vault.state(localId));
    const isUntouched = state.localStatus === 'PENDENTE';
    const isFinished = isUntouched || (await this.start(executionId, state));
    if (!isFinished) await this.sendAnswers(executionId, state);
    // after the answers: a photo whose question has none would bring one of its own; and not before the finish,
    // as the screen on which it is filled finds its photos under the phone's id
    if (state.localStatus === 'FINALIZADA_LOCALMENTE') {
      await this.world.evidence.handOver(localId, executionId);
    }
    const isDone = isFinished || (await this.finish(executionId, state));
    return this.inVault((vault) => settle(vault, state, isDone));
  }

  private async create(): Promise<string> {
    const { entry } = this;
    const created = await this.ask((server) =>
      server.create({
        formulario_id: entry.formulario_id,
        alvo_id: entry.alvo_id,
        executor_id: entry.executor_id,
        data_programada_data: entry.data_programada_data,
        data_programada_hora: entry.data_programada_hora,
        chave_idempotencia: entry.clientRequestId,
      }),
    );
    const serverExecutionId = created?.id;
    if (!serverExecutionId) throwCoded('OFFLINE_CREATE_SERVER_RESPONSE_INVALID');
    await this.inVault((vault) =>
      vault.changeExecution(entry.localId, ({ numeroExecucao }) => ({
        serverExecutionId,
        numeroExecucao: String(created.numero_execucao ?? '') || numeroExecucao,
        syncState: 'SERVER_CREATED',
        errorCode: null,
        errorMessage: null,
      })),
    );
    return serverExecutionId;
  }

  /** True when the execution turns out to be finished, with all that was entered here. */
  private async start(executionId: string, state: CreatedExecutionState): Promise<boolean> {
    try {
      await this.ask((server) => server.start(executionId));
      return false;
    } catch (refusal) {
      if (!isConflict(refusal)) throw refusal;
      const { status } = await this.ask((server) => server.read(executionId));
      if (status === 'CANCELADA') throw refusal;
      // what is still to be sent to a finished one is refused by the server in its own words
      return FINISHED.includes(status) && hasSentAnswers(state);
    }
  }

  private async finish(executionId: string, state: CreatedExecutionState): Promise<boolean> {
    const { evidence } = this.world;
    if (state.localStatus !== 'FINALIZADA_LOCALMENTE') return false;
    if ((await evidence.waitingExecutions()).has(executionId)) {
      this.awaitsEvidenceOf = executionId;
      return false;
    }
    try {
      await evidence.closing(executionId, () =>
        this.ask((server) => server.finish(executionId, finishOf(state))),
      );
    } catch (refusal) {
      if (!isConflict(refusal)) throw refusal;
      const { status } = await this.ask((server) => server.read(executionId));
      if (!FINISHED.includes(status)) throw refusal;
    }
    return true;
  }

  private async sendAnswers(executionId: string, state: CreatedExecutionState): Promise<void> {
    const known = await this.ask((server) => server.answers(executionId));
    const answerIds = new Map(known.map(({ pergunta_id, id }) => [pergunta_id, id]));
    const sent: Record<string, string> = {};
    try {
      for (const { payload, digest, isSent } of await outgoingAnswers(state)) {
        const answerId = answerIds.get(payload.pergunta_id);
        if (answerId && isSent) continue;
        await this.ask<unknown>((server) =>
          answerId
            ? server.replaceAnswer(executionId, answerId, payload)
            : server.addAnswer(executionId, payload),
        );
        sent[payload.pergunta_id] = digest;
      }
    } finally {
      // on a weak line, the next run goes on where this one was cut off
      if (Object.keys(sent).length > 0)
        await this.inVault((vault) => noteSent(vault, this.entry.localId, sent));
    }
  }

  /** In nobody else's name: the worker may have signed out since the last request. */
  private async ask<Answer>(request: (server: CreationServer) => Promise<Answer>): Promise<Answer> {
    this.period.assertCurrent();
    const answer = await request(this.world.server);
    this.period.assertCurrent();
    return answer;
  }

  private inVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result> {
    return inVault(this.world, this.identity, 'local', work);
  }
}

/** The worker may have gone on while this was sent: then it isn't done, whatever the server has. */
async function settle(vault: CreationVault, sent: CreatedExecutionState, isDone: boolean): Promise<boolean> {
  const state = await vault.state(sent.localId);
  const isSynced = isDone && state.localStatus === sent.localStatus && (await hasSentAnswers(state));
  await vault.changeExecution(sent.localId, () => ({
    ...(isSynced && { syncState: 'SYNCED', sentAt: vault.now }),
    errorCode: null,
    errorMessage: null,
  }));
  return isSynced;
}

/** Into the state as it is now: the worker may have gone on answering. */
async function noteSent(
  vault: CreationVault,
  localId: string,
  digests: Record<string, string>,
): Promise<void> {
  const state = await vault.state(localId);
  await vault.writeState({
    ...state,
    syncedAnswerDigests: { ...state.syncedAnswerDigests, ...digests },
  });
}

function finishOf({ observacao_final, finishGeo }: CreatedExecutionState): object {
  const { tentativa_em: _, ...capture } = finishGeo ?? {};
  return {
    ...(observacao_final !== undefined && { observacao_final: normalizeFinalObservation(observacao_final) }),
    ...Object.fromEntries(Object.entries(capture).filter(([, value]) => value != null)),
  };
}
