/**
 * What workers can do with created executions that can't be sent as they are: discard, cancel, or continue in the
 * server's form.
 */
import { CodedError } from '../../../text/data/codedErrors';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isExecutionPartlySent, isExecutionRefused, NO_REFUSAL } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { OfflineCreatedExecution, RefusedAnswerDetails } from '../creationRecords';
import { withCreationVault } from '../creationVault';
import type { CreationUploadQueue } from '../upload/creationUploadQueue';
import { listOutgoingAnswers } from '../upload/sentWork';

const ANSWERS_WAITING = 'Ainda há respostas a enviar. Verifique a conexão e tente novamente.';
const MAYBE_SENT = 'O servidor pode já ter recebido este registro. Conecte-se e tente cancelar novamente.';

export class UnsentExecutionActions {
  constructor(
    private readonly deps: CreationDeps,
    private readonly upload: Pick<
      CreationUploadQueue,
      'withUploadPaused' | 'uploadCreatedExecutions' | 'resetBackoff'
    >,
  ) {}

  /** Discards what the server refuses, with all answers and evidence that exist only on this phone. */
  discardRefusedExecutionOrAnswers(
    identity: OfflineIdentity,
    localId: string,
    signal?: AbortSignal,
  ): Promise<void> {
    const work = async () => {
      const entry = await this.findExecution(identity, localId);
      if (isExecutionPartlySent(entry)) return this.removeRefusedAnswers(identity, entry);
      if (!isExecutionRefused(entry)) throw new CodedError('OFFLINE_CREATED_NOT_REFUSED');
      await this.removeExecution(identity, entry);
    };
    return this.upload.withUploadPaused(identity, work, signal);
  }

  /**
   * Removes the execution if only this phone has it. Otherwise returns the server's id, by which it must be cancelled
   * there.
   */
  async cancelExecution(
    identity: OfflineIdentity,
    localId: string,
    signal?: AbortSignal,
  ): Promise<string | null> {
    // the server may have the execution: creating it again returns its id
    if ((await this.findExecution(identity, localId)).isCreationUnanswered)
      await this.upload.uploadCreatedExecutions(identity);
    const work = async () => {
      const entry = await this.findExecution(identity, localId);
      if (entry.isCreationUnanswered) throw new CodedError('OFFLINE_CREATION_UNANSWERED', MAYBE_SENT);
      if (!entry.serverExecutionId) await this.removeExecution(identity, entry);
      return entry.serverExecutionId;
    };
    return this.upload.withUploadPaused(identity, work, signal);
  }

  async removeCancelledExecution(identity: OfflineIdentity, localId: string): Promise<void> {
    await this.upload.withUploadPaused(identity, async () =>
      this.removeExecution(identity, await this.findExecution(identity, localId)),
    );
  }

  /**
   * Lets the worker complete the execution in the server's form, if the server requires more answers or refuses one.
   * The phone then no longer finishes the execution. Returns the server's id.
   */
  async continueInServerForm(
    identity: OfflineIdentity,
    localId: string,
    signal?: AbortSignal,
  ): Promise<string> {
    // tries again first, as answers may have changed since the refusal
    await this.upload.resetBackoff(identity, [localId]);
    await this.upload.uploadCreatedExecutions(identity);
    const work = () =>
      withCreationVault(this.deps, identity, 'unlock', async (vault) => {
        const { serverExecutionId, syncState, refusedAnswers = [] } = await vault.getExecution(localId);
        if (!serverExecutionId) throw new CodedError('OFFLINE_CREATED_EXECUTION_NOT_FOUND');
        // if everything was sent meanwhile, the worker only views the execution, and nothing changes
        if (syncState !== 'SYNCED') {
          const refused = refusedAnswers.map(({ questionId }) => questionId);
          const answers = await listOutgoingAnswers(await vault.readExecutionState(localId));
          const hasUnsentAnswers = answers.some(
            ({ isSent, payload }) => !isSent && !refused.includes(payload.pergunta_id),
          );
          if (hasUnsentAnswers) throw new CodedError('OFFLINE_CREATED_ANSWERS_WAITING', ANSWERS_WAITING);
          // clears `sentAt`, which may be left from an upload before the worker started the execution
          const handedOver = { ...NO_REFUSAL, syncState: 'SYNCED', sentAt: undefined } as const;
          await vault.updateExecution(localId, () => handedOver);
        }
        return serverExecutionId;
      });
    const executionId = await this.upload.withUploadPaused(identity, work, signal);
    await this.deps.removeDownloadedCopy(identity, executionId);
    this.deps.changed(identity);
    return executionId;
  }

  /** Retries refused evidence now; all else is sent by the next upload. */
  async retryRefusedFiles(identity: OfflineIdentity, localId: string): Promise<void> {
    const { serverExecutionId } = await this.findExecution(identity, localId);
    if (serverExecutionId) await this.deps.evidence.retry(serverExecutionId);
  }

  /** Returns what the server's form lacks if the worker continues there: the final observation and refused answers. */
  async readUnsentWork(
    identity: OfflineIdentity,
    { localId, syncState, sentAt, refusedAnswers = [] }: OfflineCreatedExecution,
  ): Promise<{ remark: string | null; refused: RefusedAnswerDetails[] }> {
    const isAllSent = sentAt && refusedAnswers.length === 0;
    if (syncState !== 'SYNCED' || isAllSent) return { remark: null, refused: [] };
    return withCreationVault(this.deps, identity, 'confirmed', async (vault) => {
      const { observacao_final = null, answers } = await vault.readExecutionState(localId);
      return {
        // the final observation is sent only when the execution is finished
        remark: sentAt ? null : observacao_final,
        refused: refusedAnswers.map((refused) => ({
          ...refused,
          answer: answers.find(({ pergunta_id }) => pergunta_id === refused.questionId),
        })),
      };
    });
  }

  /** Keeps the execution until its final observation is sent, and photos that the server can still accept. */
  private async removeRefusedAnswers(
    identity: OfflineIdentity,
    entry: OfflineCreatedExecution,
  ): Promise<void> {
    const { localId, sentAt } = entry;
    await this.deps.evidence.discardEvidence(localId);
    await withCreationVault(this.deps, identity, 'resume', (vault) =>
      sentAt
        ? vault.removeExecution(localId)
        : vault.updateExecution(localId, () => ({ refusedAnswers: [] })),
    );
    this.deps.changed(identity);
  }

  private findExecution(identity: OfflineIdentity, localId: string): Promise<OfflineCreatedExecution> {
    return withCreationVault(this.deps, identity, 'unlock', (vault) => vault.getExecution(localId));
  }

  private async removeExecution(identity: OfflineIdentity, entry: OfflineCreatedExecution): Promise<void> {
    const { localId, serverExecutionId } = entry;
    // evidence is removed first, as the record has the ids to find it if the removal is interrupted
    await this.deps.evidence.discardEvidence(localId);
    if (serverExecutionId) await this.deps.evidence.discardEvidence(serverExecutionId);
    await withCreationVault(this.deps, identity, 'resume', (vault) => vault.removeExecution(localId));
    this.deps.changed(identity);
  }
}
