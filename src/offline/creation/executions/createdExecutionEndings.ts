/** How created executions leave this phone otherwise than by being sent whole: given up, cancelled, or handed back. */
import { CodedError } from '../../../text/data/codedErrors';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isRefused, isSentInPart, NO_REFUSAL } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { OfflineCreatedExecution, RefusedWork } from '../creationRecords';
import { inVault } from '../creationVault';
import type { CreatedExecutionsUpload } from '../upload/createdExecutionsUpload';
import { outgoingAnswers } from '../upload/sentWork';

const ANSWERS_WAITING = 'Ainda há respostas a enviar. Verifique a conexão e tente novamente.';
const MAYBE_SENT = 'O servidor pode já ter recebido este registro. Conecte-se e tente cancelar novamente.';

export class CreatedExecutionEndings {
  constructor(
    private readonly deps: CreationDeps,
    private readonly upload: Pick<CreatedExecutionsUpload, 'whileNothingIsSent' | 'sync' | 'askAgain'>,
  ) {}

  /** The worker gives up what the server refuses, with all answers, photos and files that it doesn't have. */
  discard(identity: OfflineIdentity, localId: string, signal?: AbortSignal): Promise<void> {
    const work = async () => {
      const entry = await this.find(identity, localId);
      if (isSentInPart(entry)) return this.removeRefused(identity, entry);
      if (!isRefused(entry)) throw new CodedError('OFFLINE_CREATED_NOT_REFUSED');
      await this.remove(identity, entry);
    };
    return this.upload.whileNothingIsSent(identity, work, signal);
  }

  /** Cancels what only this phone knows. Returns the server's id of what has to be cancelled there, else null. */
  async cancel(identity: OfflineIdentity, localId: string, signal?: AbortSignal): Promise<string | null> {
    // the same creation once more tells under which id the server has it
    if ((await this.find(identity, localId)).isCreationUnanswered) await this.upload.sync(identity);
    const work = async () => {
      const entry = await this.find(identity, localId);
      if (entry.isCreationUnanswered) throw new CodedError('OFFLINE_CREATION_UNANSWERED', MAYBE_SENT);
      if (!entry.serverExecutionId) await this.remove(identity, entry);
      return entry.serverExecutionId;
    };
    return this.upload.whileNothingIsSent(identity, work, signal);
  }

  /** The server has cancelled it for the worker. */
  async forgetCancelled(identity: OfflineIdentity, localId: string): Promise<void> {
    await this.upload.whileNothingIsSent(identity, async () =>
      this.remove(identity, await this.find(identity, localId)),
    );
  }

  /**
   * The server wants something that the form on this phone didn't ask for, or doesn't take an answer: the worker sees to
   * it in the server's own form, which has all that was sent. From then on nothing is finished from here. Returns the
   * server's id.
   */
  async completeOnServer(identity: OfflineIdentity, localId: string, signal?: AbortSignal): Promise<string> {
    // what was refused last may be older than the last answers
    await this.upload.askAgain(identity, [localId]);
    await this.upload.sync(identity);
    const work = () =>
      inVault(this.deps, identity, 'unlock', async (vault) => {
        const { serverExecutionId, syncState, refusedAnswers = [] } = await vault.execution(localId);
        if (!serverExecutionId) throw new CodedError('OFFLINE_CREATED_EXECUTION_NOT_FOUND');
        // sent meanwhile, it is only looked at
        if (syncState !== 'SYNCED') {
          const refused = refusedAnswers.map(({ questionId }) => questionId);
          const answers = await outgoingAnswers(await vault.state(localId));
          const isLeftOut = answers.some(
            ({ isSent, payload }) => !isSent && !refused.includes(payload.pergunta_id),
          );
          if (isLeftOut) throw new CodedError('OFFLINE_CREATED_ANSWERS_WAITING', ANSWERS_WAITING);
          // it may have been sent once before, when nobody had begun it
          const handedOver = { ...NO_REFUSAL, syncState: 'SYNCED', sentAt: undefined } as const;
          await vault.changeExecution(localId, () => handedOver);
        }
        return serverExecutionId;
      });
    const executionId = await this.upload.whileNothingIsSent(identity, work, signal);
    await this.deps.retireDownloaded(identity, executionId);
    this.deps.changed(identity);
    return executionId;
  }

  /** The worker wants it sent again now; all the rest goes with the next run. */
  async retryFiles(identity: OfflineIdentity, localId: string): Promise<void> {
    const { serverExecutionId } = await this.find(identity, localId);
    if (serverExecutionId) await this.deps.evidence.retry(serverExecutionId);
  }

  /** What the server's form lacks of an execution that is completed in it. */
  async unsentWork(
    identity: OfflineIdentity,
    { localId, syncState, sentAt, refusedAnswers = [] }: OfflineCreatedExecution,
  ): Promise<{ remark: string | null; refused: RefusedWork[] }> {
    const isAllSent = sentAt && refusedAnswers.length === 0;
    if (syncState !== 'SYNCED' || isAllSent) return { remark: null, refused: [] };
    return inVault(this.deps, identity, 'confirmed', async (vault) => {
      const { observacao_final = null, answers } = await vault.state(localId);
      return {
        // it reaches the server with the finish
        remark: sentAt ? null : observacao_final,
        refused: refusedAnswers.map((refused) => ({
          ...refused,
          answer: answers.find(({ pergunta_id }) => pergunta_id === refused.questionId),
        })),
      };
    });
  }

  /** The work goes on in the server's form: its new photos stay, and the closing remark until it is sent. */
  private async removeRefused(identity: OfflineIdentity, entry: OfflineCreatedExecution): Promise<void> {
    const { localId, sentAt } = entry;
    await this.deps.evidence.discard(localId);
    await inVault(this.deps, identity, 'resume', (vault) =>
      sentAt
        ? vault.removeExecution(localId)
        : vault.changeExecution(localId, () => ({ refusedAnswers: [] })),
    );
    this.deps.changed(identity);
  }

  private find(identity: OfflineIdentity, localId: string): Promise<OfflineCreatedExecution> {
    return inVault(this.deps, identity, 'unlock', (vault) => vault.execution(localId));
  }

  private async remove(identity: OfflineIdentity, entry: OfflineCreatedExecution): Promise<void> {
    const { localId, serverExecutionId } = entry;
    // first, as long as the entry still says where they are: one that is cut off can be done again
    await this.deps.evidence.discard(localId);
    if (serverExecutionId) await this.deps.evidence.discard(serverExecutionId);
    await inVault(this.deps, identity, 'resume', (vault) => vault.removeExecution(localId));
    this.deps.changed(identity);
  }
}
