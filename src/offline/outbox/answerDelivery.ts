/** Takes the answers in the outbox to the server, one after the other. */
import type { ExecutionAnswer } from '../../form/records/executionRecords';
import { NOTHING_TO_SYNC, type SyncTotals } from '../localFirst/runner/queueSync';
import { RefusalBackoff } from '../refusals';
import type { httpSend } from '../transports/executionTransports';
import type { OfflinePeriod, VaultAccess } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import {
  isExecutionGone,
  judgeFailure,
  judgeResponse,
  requestOf,
  type SendingOutcome,
} from './answerSending';
import {
  confirmOutboxOperation,
  nextToSend,
  refuseOutboxOperation,
  replaced,
  resetStaleSendingOperations,
  withRests,
} from './outboxOperations';
import { type OfflineAnswerOperation, type OfflineReceipt, OUTBOX_GRANT_KEY } from './outboxRecords';
import { preparationOf, readOperations, writeOutbox, writePreparation } from './outboxStorage';
import { confirmStart, replaceCachedAnswer } from './outboxView';
import type { OutboxTransaction } from './runnerStructures';

export interface OutboxDeps {
  isSupported(): boolean;
  period(identity: OfflineIdentity): OfflinePeriod;
  httpSend: typeof httpSend;
  /** The first answer to an execution has started it: the worker's lists say so from now on. */
  startConfirmed(tx: OutboxTransaction, executionId: string): Promise<void>;
  /** The outbox has changed; `settled` when a run that sent something has ended. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
}

export async function runOutboxTransaction<Result>(
  deps: OutboxDeps,
  identity: OfflineIdentity,
  access: VaultAccess,
  work: (tx: OutboxTransaction) => Promise<Result>,
): Promise<Result> {
  return deps.period(identity).transaction(access, (vault, unlock) => work({ vault, unlock, identity }));
}

const now = () => new Date().toISOString();

/** One way through the outbox. */
interface Run {
  /** What the server has refused before is left for another time. */
  onlyNews: boolean;
  /** Answers, and executions, that it has no more to ask for. */
  passedOver: Set<string>;
  backoff: RefusalBackoff;
}

export class AnswerDelivery {
  private readonly runs = new WeakMap<OfflinePeriod, Run & { totals: Promise<SyncTotals> }>();
  /** What this page is sending: nobody else takes it for left behind. */
  private readonly inFlight = new Set<string>();
  private activeRuns = 0;

  constructor(private readonly deps: OutboxDeps) {}

  hasActiveSync(): boolean {
    return this.activeRuns > 0;
  }

  /**
   * Whoever asks while a run is under way gets that run. `onlyNews` is for each new answer: with many that are refused,
   * all of them would go out again every time.
   */
  async sync(identity: OfflineIdentity, { onlyNews = false } = {}): Promise<SyncTotals> {
    if (!this.deps.isSupported()) return NOTHING_TO_SYNC;
    const period = this.deps.period(identity);
    const running = this.runs.get(period);
    if (running) {
      running.onlyNews &&= onlyNews;
      return running.totals;
    }
    this.activeRuns += 1;
    const run: Run = { onlyNews, passedOver: new Set(), backoff: new RefusalBackoff(Date.now) };
    const totals = this.sendAll(identity, run).finally(() => {
      this.activeRuns -= 1;
      this.runs.delete(period);
    });
    this.runs.set(period, Object.assign(run, { totals }));
    return totals;
  }

  private async sendAll(identity: OfflineIdentity, run: Run): Promise<SyncTotals> {
    let suspendedReason: string | undefined;
    let confirmed = 0;
    let hasSent = false;
    /** What the run has left. Looked at later, it might hold a new answer, whose sender was given this run. */
    let left: OfflineAnswerOperation[] | undefined;
    for (;;) {
      const reserved = await this.reserveNext(identity, run);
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
        const outcome = await this.deps.httpSend(requestOf(operation, grant)).then(
          (response) => judgeResponse(operation, response),
          (failure: unknown) => judgeFailure(operation, failure),
        );
        await this.settle(identity, operation.operation_id, outcome);
        hasSent = true;
        if (outcome.kind === 'confirmed') {
          confirmed += 1;
          run.backoff.record('taken');
        } else run.passedOver.add(isExecutionGone(outcome) ? operation.execution_id : operation.operation_id);
        if (outcome.kind === 'refused') run.backoff.record('refused');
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
    // whoever had it sent: an open execution can't be finished before its screen knows
    if (hasSent) this.deps.changed(identity, true);
    const count = (...states: string[]) => operations.filter(({ state }) => states.includes(state)).length;
    return {
      total: operations.length,
      // of this run alone: the outbox keeps them, and each later run would look as if it had news
      confirmed,
      conflicts: count('CONFLICT'),
      pending: count('PENDING', 'SENDING'),
      suspended: suspendedReason !== undefined,
      ...(suspendedReason && { suspendedReason }),
    };
  }

  /** Returns what is left in the outbox when this run can send none of it. */
  private reserveNext(identity: OfflineIdentity, run: Run) {
    return runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      const operations = await this.loadOutbox(tx);
      const next = nextToSend(operations, run);
      if (!next) {
        const rested = withRests(operations, (refused) => run.backoff.skip(refused));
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
        await writeOutbox(tx, replaced(operations, operation));
      } catch (failure) {
        this.inFlight.delete(operation.operation_id);
        throw failure;
      }
      // whoever judges the response must know what became of it before
      return { operation: next, grant };
    });
  }

  /** The answer may have been changed while it was on its way: what the outbox says now counts. */
  private settle(identity: OfflineIdentity, operationId: string, outcome: SendingOutcome): Promise<void> {
    return runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      const operations = await this.loadOutbox(tx);
      const operation = operations.find((candidate) => candidate.operation_id === operationId);
      if (!operation || operation.state === 'CONFIRMED') return;
      if (outcome.kind === 'confirmed') {
        const { receipt, answer } = outcome;
        await this.settleConfirmed(tx, operation, receipt, answer);
        const { updated_at: takenAt } = answer;
        await writeOutbox(tx, confirmOutboxOperation(operations, operation, receipt, now(), takenAt));
        return;
      }
      const settled =
        outcome.kind === 'conflict' || outcome.kind === 'refused'
          ? refuseOutboxOperation(operations, operation, outcome, now())
          : replaced(operations, { ...operation, state: 'PENDING', updated_at: now() });
      await writeOutbox(tx, settled);
    });
  }

  private async settleConfirmed(
    tx: OutboxTransaction,
    { execution_id, question_id, protocol, answer_type, pending_start }: OfflineAnswerOperation,
    receipt: OfflineReceipt,
    answer: ExecutionAnswer,
  ): Promise<void> {
    const { response_id, result_revision, started_at } = receipt;
    await replaceCachedAnswer(tx, execution_id, answer);
    if (pending_start && started_at) {
      await confirmStart(tx, execution_id, started_at);
      await this.deps.startConfirmed(tx, execution_id);
    }
    const offer = { questionId: question_id, baseRevision: result_revision, responseId: response_id };
    const next = preparationOf(execution_id, protocol, { ...offer, answerType: answer_type }, false);
    await writePreparation(tx, execution_id, question_id, protocol, next);
  }

  async loadOutbox(tx: OutboxTransaction): Promise<OfflineAnswerOperation[]> {
    return resetStaleSendingOperations(await readOperations(tx), this.inFlight, now());
  }
}
