/** Sends the answers in the outbox to the server, one after the other. */
import type { ExecutionAnswer } from '../../form/records/executionRecords';
import { NOTHING_TO_SYNC, type SyncTotals } from '../localFirst/runner/queueSync';
import { RefusalBackoff } from '../refusals';
import type { httpSend } from '../transports/executionTransports';
import type { VaultAccess, VaultSession } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import {
  buildAnswerRequest,
  interpretAnswerFailure,
  interpretAnswerResponse,
  isExecutionNotFound,
  type SendingOutcome,
} from './answerSending';
import {
  confirmOutboxOperation,
  findNextAnswerToSend,
  markOutboxOperationRefused,
  replaceOutboxOperation,
  resetStaleSendingOperations,
  updateRefusalHistories,
} from './outboxOperations';
import { type OfflineAnswerOperation, type OfflineReceipt, OUTBOX_GRANT_KEY } from './outboxRecords';
import {
  buildOfflineAnswerPreparation,
  readOutboxOperations,
  writeOfflineAnswerPreparation,
  writeOutbox,
} from './outboxStorage';
import { markCachedExecutionStarted, replaceCachedAnswer } from './outboxView';
import type { OutboxTransaction } from './runnerStructures';

export interface OutboxDeps {
  isSupported(): boolean;
  vaultSession(identity: OfflineIdentity): VaultSession;
  httpSend: typeof httpSend;
  /**
   * Called when the first answer has started its execution on the server, so that the worker's lists show it as
   * started.
   */
  markStartedInLists(tx: OutboxTransaction, executionId: string): Promise<void>;
  /** The outbox has changed. `hasServerChanged`: a run that sent something has ended. */
  changed(identity: OfflineIdentity, hasServerChanged?: boolean): void;
}

export async function runOutboxTransaction<Result>(
  deps: OutboxDeps,
  identity: OfflineIdentity,
  access: VaultAccess,
  work: (tx: OutboxTransaction) => Promise<Result>,
): Promise<Result> {
  return deps
    .vaultSession(identity)
    .transaction(access, (vault, unlock) => work({ vault, unlock, identity }));
}

const now = () => new Date().toISOString();

/** One pass through the outbox. */
interface DeliveryRun {
  /** Whether to leave out answers that the server has refused before. */
  onlyNews: boolean;
  /** Ids of answers and executions that aren't tried again in this run. */
  skippedIds: Set<string>;
  backoff: RefusalBackoff;
}

export class AnswerDelivery {
  private readonly runs = new WeakMap<VaultSession, DeliveryRun & { totals: Promise<SyncTotals> }>();
  /** Ids of the answers that this page is sending, so that they don't count as interrupted. */
  private readonly inFlight = new Set<string>();
  private activeRuns = 0;

  constructor(private readonly deps: OutboxDeps) {}

  hasActiveSync(): boolean {
    return this.activeRuns > 0;
  }

  /**
   * Sends the answers that are due, or returns the run in progress. Each new answer starts a run with `onlyNews`, which
   * doesn't retry refused answers.
   */
  async sendOutboxAnswers(identity: OfflineIdentity, { onlyNews = false } = {}): Promise<SyncTotals> {
    if (!this.deps.isSupported()) return NOTHING_TO_SYNC;
    const vaultSession = this.deps.vaultSession(identity);
    const running = this.runs.get(vaultSession);
    if (running) {
      running.onlyNews &&= onlyNews;
      return running.totals;
    }
    this.activeRuns += 1;
    const run: DeliveryRun = { onlyNews, skippedIds: new Set(), backoff: new RefusalBackoff(Date.now) };
    const totals = this.sendAllAnswers(identity, run).finally(() => {
      this.activeRuns -= 1;
      this.runs.delete(vaultSession);
    });
    this.runs.set(vaultSession, Object.assign(run, { totals }));
    return totals;
  }

  private async sendAllAnswers(identity: OfflineIdentity, run: DeliveryRun): Promise<SyncTotals> {
    let suspendedReason: string | undefined;
    let confirmed = 0;
    let hasSent = false;
    /**
     * Answers left when nothing more could be sent. Read later, the outbox might also hold a new answer, which this run
     * no longer sends.
     */
    let left: OfflineAnswerOperation[] | undefined;
    for (;;) {
      const reserved = await this.markNextAnswerAsSending(identity, run);
      if ('left' in reserved) {
        left = reserved.left;
        break;
      }
      if ('reason' in reserved) {
        suspendedReason = reserved.reason;
        break;
      }
      const { operation, grant } = reserved;
      try {
        const outcome = await this.deps.httpSend(buildAnswerRequest(operation, grant)).then(
          (response) => interpretAnswerResponse(operation, response),
          (failure: unknown) => interpretAnswerFailure(operation, failure),
        );
        await this.storeOutcome(identity, operation.operation_id, outcome);
        hasSent = true;
        if (outcome.kind === 'confirmed') {
          confirmed += 1;
          run.backoff.recordSendResult('taken');
        } else
          run.skippedIds.add(isExecutionNotFound(outcome) ? operation.execution_id : operation.operation_id);
        if (outcome.kind === 'refused') run.backoff.recordSendResult('refused');
        if (outcome.kind === 'unconfirmed') suspendedReason = 'NETWORK_UNAVAILABLE';
        if (outcome.kind === 'later') {
          suspendedReason = outcome.reason;
          break;
        }
      } finally {
        this.inFlight.delete(operation.operation_id);
      }
    }
    const operations =
      left ?? (await runOutboxTransaction(this.deps, identity, 'unlock', (tx) => this.loadOutbox(tx)));
    // informs the open form, which can be finished only after its answers were sent
    if (hasSent) this.deps.changed(identity, true);
    const count = (...states: string[]) => operations.filter(({ state }) => states.includes(state)).length;
    return {
      total: operations.length,
      // counts only this run, as confirmed answers stay in the outbox
      confirmed,
      conflicts: count('CONFLICT'),
      pending: count('PENDING', 'SENDING'),
      suspended: suspendedReason !== undefined,
      ...(suspendedReason && { suspendedReason }),
    };
  }

  /** Marks the next answer as being sent. If none can be sent, returns all answers in the outbox. */
  private markNextAnswerAsSending(identity: OfflineIdentity, run: DeliveryRun) {
    return runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      const operations = await this.loadOutbox(tx);
      const next = findNextAnswerToSend(operations, run);
      if (!next) {
        const rested = updateRefusalHistories(operations, (refused) =>
          run.backoff.addRefusalIfSkipped(refused),
        );
        if (rested) await writeOutbox(tx, rested);
        return { left: operations };
      }
      const saved = (await tx.vault.get(OUTBOX_GRANT_KEY)) as { grant?: string } | null;
      const grant = tx.unlock.grant || saved?.grant;
      if (!grant) return { reason: 'OFFLINE_GRANT_UNAVAILABLE' };
      if (next.protocol !== 1 && next.protocol !== 2) return { reason: 'OFFLINE_PROTOCOL_UNSUPPORTED' };
      const operation: OfflineAnswerOperation = {
        ...next,
        state: 'SENDING',
        is_unanswered: true,
        updated_at: now(),
      };
      this.inFlight.add(operation.operation_id);
      try {
        await writeOutbox(tx, replaceOutboxOperation(operations, operation));
      } catch (failure) {
        this.inFlight.delete(operation.operation_id);
        throw failure;
      }
      // returns the answer as it was before this attempt, as `interpretAnswerFailure` needs that state
      return { operation: next, grant };
    });
  }

  /** Reads the outbox again, as the answer may have been changed while it was being sent. */
  private storeOutcome(
    identity: OfflineIdentity,
    operationId: string,
    outcome: SendingOutcome,
  ): Promise<void> {
    return runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      const operations = await this.loadOutbox(tx);
      const operation = operations.find((candidate) => candidate.operation_id === operationId);
      if (!operation || operation.state === 'CONFIRMED') return;
      if (outcome.kind === 'confirmed') {
        const { receipt, answer } = outcome;
        await this.cacheConfirmedAnswer(tx, operation, receipt, answer);
        const { updated_at: takenAt } = answer;
        await writeOutbox(tx, confirmOutboxOperation(operations, operation, receipt, now(), takenAt));
        return;
      }
      const settled =
        outcome.kind === 'refusedForGood' || outcome.kind === 'refused'
          ? markOutboxOperationRefused(operations, operation, outcome, now())
          : replaceOutboxOperation(operations, { ...operation, state: 'PENDING', updated_at: now() });
      await writeOutbox(tx, settled);
    });
  }

  private async cacheConfirmedAnswer(
    tx: OutboxTransaction,
    { execution_id, question_id, protocol, answer_type, pending_start }: OfflineAnswerOperation,
    receipt: OfflineReceipt,
    answer: ExecutionAnswer,
  ): Promise<void> {
    const { response_id, result_revision, started_at } = receipt;
    await replaceCachedAnswer(tx, execution_id, answer);
    if (pending_start && started_at) {
      await markCachedExecutionStarted(tx, execution_id, started_at);
      await this.deps.markStartedInLists(tx, execution_id);
    }
    const offer = { questionId: question_id, baseRevision: result_revision, responseId: response_id };
    const next = buildOfflineAnswerPreparation(
      execution_id,
      protocol,
      { ...offer, answerType: answer_type },
      false,
    );
    await writeOfflineAnswerPreparation(tx, execution_id, question_id, protocol, next);
  }

  async loadOutbox(tx: OutboxTransaction): Promise<OfflineAnswerOperation[]> {
    return resetStaleSendingOperations(await readOutboxOperations(tx), this.inFlight, now());
  }
}
