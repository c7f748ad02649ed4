/**
 * Sends executions with an offline start: first the answer that starts them, then all others one by one. A conflict
 * stops only its own execution; a lost connection or a missing permission stops the whole run.
 */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import { localFirstErrorCode, NOTHING_TO_SYNC, type SyncTotals } from '../../localFirst/runner/queueSync';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import { requireRecord } from '../../localFirst/vaultEntries';
import { buildAnswerRequest } from '../../outbox/answerSending';
import { isExecutionNotFoundError } from '../../refusals';
import { markExecutionRowStarted, updateStoredExecutionRows } from '../../routine/routineSnapshots';
import type { OutboxRequest } from '../../transports/executionTransports';
import type { VaultSession } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { listUnsentExecutionIds } from './prepareStart';
import { requireOfflineStartRecords } from './readStart';
import { confirmAnswer, reserveNext } from './startAnswers';
import { type StartDeps, StartJob } from './startJob';
import { confirmStart, conflict, markStartSending, recover, resume, suspend } from './startProgress';
import { buildStart2AnswerBody } from './startReceipt';
import { readStart2Execution } from './startView';

/** Codes of errors that have no HTTP status, but aren't caused by the connection. */
const NON_CONNECTION_CODES = /RECEIPT|AUTH|PERMISSION|GRANT|CONTEXT/;

/**
 * Sends one execution after another, each through the same steps: repair its records, send the
 * starting answer if it has no receipt yet, then send the rest. Progress is read from and written
 * to the store in short transactions between the requests, so a run that breaks off can be
 * continued by the next one.
 */
export class StartSync {
  /**
   * Held weakly, so an entry doesn't keep a vault session alive.
   */
  private readonly runs = new WeakMap<VaultSession, Promise<SyncTotals>>();

  constructor(private readonly deps: StartDeps) {}

  /** Simultaneous callers share one run. */
  async sync(identity: OfflineIdentity): Promise<SyncTotals> {
    if (!this.deps.supported(identity)) return NOTHING_TO_SYNC;
    const job = new StartJob(this.deps, identity);
    const running = this.runs.get(job.vaultSession);
    if (running) return running;
    // Nothing is awaited between looking up the run and storing it, so two callers can't both
    // start one. The entry is also removed after a failure; otherwise later callers would get the
    // old result again.
    const run = this.sendAllExecutions(job).finally(() => this.runs.delete(job.vaultSession));
    this.runs.set(job.vaultSession, run);
    return run;
  }

  private async sendAllExecutions(job: StartJob): Promise<SyncTotals> {
    // Read once: an execution that gets its first unsent answer during the run waits for the next
    // sync.
    const ids = await job.runTransaction(ANY_EXECUTION, listUnsentExecutionIds, 'confirmed');
    let suspendedReason: string | null = null;
    for (const id of ids) {
      suspendedReason = await this.sendExecution(job, id);
      if (suspendedReason) break;
    }
    // Counted for all ids, also those after the break. If the connection is lost at the second of
    // three executions, the third still appears in the totals with its pending answers.
    const totals = await this.countAnswersByState(job, ids);
    return { ...totals, suspended: suspendedReason !== null, ...(suspendedReason && { suspendedReason }) };
  }

  /** Returns why the other executions can't be sent now; null if they can. */
  private async sendExecution(job: StartJob, executionId: string): Promise<string | null> {
    // This context is a copy from before the repair, and the conditions below all use it. An error
    // here isn't stored as a sending failure, as it is thrown before the try.
    const { context } = await job.runTransaction(executionId, requireOfflineStartRecords);
    if (context.state === 'CONFLICT') return null;
    try {
      job.assertOnline();
      await job.runTransaction(executionId, recover);
      if (context.state === 'SUSPENDED') await job.runTransaction(executionId, resume);
      // The server must know of the start before it gets the other answers. An execution whose
      // receipt was stored by an earlier run skips this step and goes on with its remaining
      // answers.
      if (context.first && !context.receipt) await this.sendStartingAnswer(job, executionId);
      if (context.first) await this.sendRemainingAnswers(job, executionId);
      return null;
    } catch (failure) {
      // If this check throws, nothing is written for the failed request and the error ends the
      // whole run.
      job.vaultSession.assertCurrent();
      const reason = await this.storeSendingFailure(job, executionId, failure);
      this.deps.changed(job.identity, true);
      return reason;
    }
  }

  private async sendStartingAnswer(job: StartJob, executionId: string): Promise<void> {
    // Marked in a transaction of its own before the request leaves, so that the store shows the
    // attempt even if the app ends before the response arrives.
    const first = await job.runTransaction(executionId, markStartSending);
    const grant = await job.readOfflineGrant(executionId);
    // The body must come after the spread, as it replaces the one that buildAnswerRequest made.
    const response = await this.sendAnswerRequest(job, {
      ...buildAnswerRequest(first, grant),
      body: buildStart2AnswerBody(first),
    });
    await job.runTransaction(executionId, (tx) => confirmStart(tx, response));
    // without a connection, the list opens an execution only if its row has the same status as the phone's copy
    await job.vaultSession.transaction('local', (vault, unlock) =>
      updateStoredExecutionRows(vault, job.identity, (rows) =>
        rows.map((row) => markExecutionRowStarted(row, executionId, unlock)),
      ),
    );
    this.deps.changed(job.identity, true);
  }

  /**
   * Reserves an answer, sends it and confirms it before it reserves the next, so at most one is
   * under way. As the store is asked again in each round, answers added meanwhile are sent too.
   */
  private async sendRemainingAnswers(job: StartJob, executionId: string): Promise<void> {
    for (;;) {
      // Checked before reserving, so that no answer is reserved when this check already fails.
      job.assertOnline();
      const operation = await job.runTransaction(executionId, reserveNext);
      if (!operation) return;
      const response = await this.sendAnswerRequest(
        job,
        buildAnswerRequest(operation, await job.readOfflineGrant(executionId)),
      );
      await job.runTransaction(executionId, (tx) => confirmAnswer(tx, operation, response));
      this.deps.changed(job.identity, true);
    }
  }

  private async sendAnswerRequest(job: StartJob, request: OutboxRequest): Promise<unknown> {
    job.assertOnline();
    const { status, data } = await this.deps.httpSend(request);
    // The session may have changed while the request was under way; its response must not be
    // stored then.
    job.vaultSession.assertCurrent();
    // A POST must create (201), any other method must answer 200, so a PUT answered with 201 is
    // refused. The code contains RECEIPT, so storeSendingFailure doesn't take it for a lost
    // connection.
    if (status !== (request.method === 'POST' ? 201 : 200)) throwCoded('START2_RECEIPT_INVALID');
    // the answer may come without an envelope
    const body = requireRecord(data);
    return body.data ?? body;
  }

  /**
   * Returns null if the run may go on with the next execution, otherwise the code that stops it.
   */
  private async storeSendingFailure(
    job: StartJob,
    executionId: string,
    failure: unknown,
  ): Promise<string | null> {
    const { status } = normaliseError(failure);
    const code = localFirstErrorCode(failure);
    // an execution that is gone must not hold up the others for ever
    if (status === 409 || isExecutionNotFoundError(failure)) {
      await job.runTransaction(executionId, (tx) => conflict(tx, code));
      return null;
    }
    // A 500 has a status, so the execution is suspended with its code. An error with neither a
    // status nor one of the listed words in its code counts as a lost connection, and the records
    // are only repaired.
    const isLostConnection = !status && !NON_CONNECTION_CODES.test(code);
    // ignores errors, as the next sync begins by repairing the records
    await job
      .runTransaction(executionId, (tx) => (isLostConnection ? recover(tx) : suspend(tx, code)))
      .catch(() => {});
    return code;
  }

  /**
   * Conflicts are counted by execution, the other numbers by answer. An execution in conflict with
   * three answers, one of them confirmed, adds 3 to total, 1 to confirmed, 0 to pending and 1 to
   * conflicts.
   */
  private async countAnswersByState(job: StartJob, ids: readonly string[]) {
    const totals = { total: 0, confirmed: 0, pending: 0, conflicts: 0 };
    for (const id of ids) {
      const view = await job.runTransaction(id, readStart2Execution);
      if (!view) continue;
      const count = (...states: string[]) =>
        view.operations.filter(({ state }) => states.includes(state)).length;
      totals.total += view.operations.length;
      totals.confirmed += count('CONFIRMED');
      totals.pending += count('PENDING', 'SENDING');
      if (view.records.context.state === 'CONFLICT') totals.conflicts += 1;
    }
    return totals;
  }
}
