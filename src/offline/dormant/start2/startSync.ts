/**
 * Sends what was answered: first the answer that starts the execution, and with its receipt all others, one by one. An
 * execution that the server refuses stops no other; a lost connection or a missing right stops them all.
 */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import { localFirstErrorCode, NOTHING_TO_SYNC, type SyncTotals } from '../../localFirst/runner/queueSync';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import { requireRecord } from '../../localFirst/vaultEntries';
import { requestOf } from '../../outbox/answerSending';
import type { QueuedRequest } from '../../transports/executionTransports';
import type { OfflinePeriod } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { listStarts } from './prepareStart';
import { requireStart2Records } from './readStart';
import { confirmAnswer, reserveNext } from './startAnswers';
import { confirmStart, conflict, markStartSending, recover, resume, suspend } from './startProgress';
import { buildStart2AnswerBody } from './startReceipt';
import { StartSession, type StartWorld } from './startSession';
import { readStart2Execution } from './startView';

/** Without a status, these say that the server has answered, but not what was asked. */
const NOT_THE_CONNECTION = /RECEIPT|AUTH|PERMISSION|GRANT|CONTEXT/;

export class StartSync {
  private readonly runs = new WeakMap<OfflinePeriod, Promise<SyncTotals>>();

  constructor(private readonly world: StartWorld) {}

  /** Whoever asks while a run is under way gets that run. */
  async sync(identity: OfflineIdentity): Promise<SyncTotals> {
    if (!this.world.supported(identity)) return NOTHING_TO_SYNC;
    const session = new StartSession(this.world, identity);
    const running = this.runs.get(session.period);
    if (running) return running;
    const run = this.sendAll(session).finally(() => this.runs.delete(session.period));
    this.runs.set(session.period, run);
    return run;
  }

  private async sendAll(session: StartSession): Promise<SyncTotals> {
    const ids = await session.records(ANY_EXECUTION, listStarts, 'confirmed');
    let suspendedReason: string | null = null;
    for (const id of ids) {
      suspendedReason = await this.sendExecution(session, id);
      if (suspendedReason) break;
    }
    const totals = await this.count(session, ids);
    return { ...totals, suspended: suspendedReason !== null, ...(suspendedReason && { suspendedReason }) };
  }

  /** Answers why the run has to end here; null when it can go on. */
  private async sendExecution(session: StartSession, executionId: string): Promise<string | null> {
    const { context } = await session.records(executionId, requireStart2Records);
    if (context.state === 'CONFLICT') return null;
    try {
      session.assertOnline();
      await session.records(executionId, recover);
      if (context.state === 'SUSPENDED') await session.records(executionId, resume);
      if (context.first && !context.receipt) await this.sendStart(session, executionId);
      if (context.first) await this.sendAnswers(session, executionId);
      return null;
    } catch (failure) {
      session.period.assertCurrent();
      const reason = await this.noteFailure(session, executionId, failure);
      this.world.changed(session.identity, true);
      return reason;
    }
  }

  private async sendStart(session: StartSession, executionId: string): Promise<void> {
    const first = await session.records(executionId, markStartSending);
    const grant = await session.grant(executionId);
    const answer = await this.send(session, {
      ...requestOf(first, grant),
      body: buildStart2AnswerBody(first),
    });
    await session.records(executionId, (tx) => confirmStart(tx, answer));
    this.world.changed(session.identity, true);
  }

  private async sendAnswers(session: StartSession, executionId: string): Promise<void> {
    for (;;) {
      session.assertOnline();
      const operation = await session.records(executionId, reserveNext);
      if (!operation) return;
      const answer = await this.send(session, requestOf(operation, await session.grant(executionId)));
      await session.records(executionId, (tx) => confirmAnswer(tx, operation, answer));
      this.world.changed(session.identity, true);
    }
  }

  private async send(session: StartSession, request: QueuedRequest): Promise<unknown> {
    session.assertOnline();
    const { status, data } = await this.world.httpSend(request);
    session.period.assertCurrent();
    if (status !== (request.method === 'POST' ? 201 : 200)) throwCoded('START2_RECEIPT_INVALID');
    return requireRecord(data).data;
  }

  private async noteFailure(
    session: StartSession,
    executionId: string,
    failure: unknown,
  ): Promise<string | null> {
    const { status } = normaliseError(failure);
    const code = localFirstErrorCode(failure);
    if (status === 409) {
      await session.records(executionId, (tx) => conflict(tx, code));
      return null;
    }
    const isLostConnection = !status && !NOT_THE_CONNECTION.test(code);
    // the run ends here all the same; the next one begins by putting things right
    await session
      .records(executionId, (tx) => (isLostConnection ? recover(tx) : suspend(tx, code)))
      .catch(() => {});
    return code;
  }

  private async count(session: StartSession, ids: readonly string[]) {
    const totals = { total: 0, confirmed: 0, pending: 0, conflicts: 0 };
    for (const id of ids) {
      const view = await session.records(id, readStart2Execution);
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
