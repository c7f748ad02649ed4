/**
 * Brings together what a worker finished on the phone and what was changed on the server meanwhile: the server
 * compares both with the answers of before, somebody chooses where they differ, and the server applies the result.
 */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { assertConsultationGrant } from '../../localFirst/binding';
import type { LocalSession, LocalWork } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { readReceipt } from '../../transports/packageTransports';
import type { analyzeReconciliation, applyReconciliation } from '../../transports/reconciliationTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { recoverOwnReceipt } from '../packageUpload/receiptRecovery';
import { recordsOf } from '../recordsOf';
import { buildConflictView, type ConflictResolutionView } from './conflictView';
import type { ReconciliationDecision } from './records/decisions';
import type { ReconciliationPlan } from './records/plan';
import type { ApplyRequest, ReconciliationReceipt } from './records/receipt';
import { buildReconciliationAnalysis, saveReconciliationPlan } from './store/analysis';
import {
  type ApplyOptions,
  getPendingReconciliationApply,
  prepareReconciliationApply,
  saveStagedReconciliationDecisions,
} from './store/apply';
import { confirmReconciliation, markReconciliationFailure } from './store/outcome';
import { readReconciliationState } from './store/reading';
import { isUnreconcilableCode } from './unreconcilable';

interface ReconciliationServer {
  analyzeReconciliation: typeof analyzeReconciliation;
  applyReconciliation: typeof applyReconciliation;
  readReceipt: typeof readReceipt;
}

/** They say how the attempt was made, nothing about the conflict itself. */
const ASKED_AT_THE_WRONG_TIME: readonly string[] = [
  'RECONCILIATION_OPERATION_PENDING',
  'RECONCILIATION_FIFO_BLOCKED',
  'RECONCILIATION_EXECUTION_CLOSED',
];

export class Reconciliation {
  constructor(
    private readonly work: LocalWork,
    private readonly server: ReconciliationServer,
  ) {}

  readConflictResolutionView(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<ConflictResolutionView> {
    const session = this.work.begin(identity);
    const read = async () =>
      recordsOf(session, executionId, readReconciliationState, 'local', assertConsultationGrant);
    return read().then(buildConflictView);
  }

  analyzeConflict(identity: OfflineIdentity, executionId: string): Promise<ReconciliationPlan> {
    return this.analyze(this.work.begin(identity), executionId);
  }

  /** Keeps the choices while another execution bars the way. */
  stageDecisions(identity: OfflineIdentity, executionId: string, decisions: ReconciliationDecision[]) {
    const session = this.work.begin(identity);
    return this.work.onExecution(identity, executionId, async () => {
      const staged = await recordsOf(session, executionId, (tx) =>
        saveStagedReconciliationDecisions(tx, decisions),
      );
      this.work.world.changed(identity);
      return staged;
    });
  }

  applyReconciliation(identity: OfflineIdentity, executionId: string, options: ApplyOptions) {
    const session = this.work.begin(identity);
    return this.work.onQueue(identity, () => this.apply(session, executionId, options));
  }

  /** Sends a request again whose answer was lost; null where there is none. */
  replayReconciliation(identity: OfflineIdentity, executionId: string) {
    const session = this.work.begin(identity);
    return this.work.onQueue(identity, () => this.replay(session, executionId));
  }

  /** This and the next two are for whoever has the queue already. */
  analyze(session: LocalSession, executionId: string): Promise<ReconciliationPlan> {
    const { identity, period } = session;
    return this.work.onExecution(identity, executionId, async () => {
      session.assertOnline();
      try {
        const request = await recordsOf(session, executionId, buildReconciliationAnalysis);
        const grant = await session.grant();
        session.assertOnline();
        const { serverId } = identity;
        const given = await this.server.analyzeReconciliation(executionId, request, grant, serverId);
        period.assertCurrent();
        const plan = await recordsOf(session, executionId, (tx) => saveReconciliationPlan(tx, given));
        this.work.world.changed(identity);
        return plan;
      } catch (failure) {
        if (localFirstErrorCode(failure) !== 'RECONCILIATION_PACKAGE_ALREADY_CONFIRMED') {
          return this.noteFailure(session, executionId, failure);
        }
        await recoverOwnReceipt(session, executionId, this.server.readReceipt);
        this.work.world.changed(identity);
        throw failure;
      }
    });
  }

  apply(session: LocalSession, executionId: string, options: ApplyOptions): Promise<ReconciliationReceipt> {
    return this.work.onExecution(session.identity, executionId, async () => {
      session.assertOnline();
      const request = await recordsOf(session, executionId, (tx) =>
        prepareReconciliationApply(tx, options),
      ).catch((failure: unknown) => {
        if (ASKED_AT_THE_WRONG_TIME.includes(localFirstErrorCode(failure))) throw failure;
        return this.noteFailure(session, executionId, failure);
      });
      return this.send(session, executionId, request);
    });
  }

  replay(session: LocalSession, executionId: string): Promise<ReconciliationReceipt | null> {
    return this.work.onExecution(session.identity, executionId, async () => {
      session.assertOnline();
      const request = await recordsOf(session, executionId, getPendingReconciliationApply);
      return request && this.send(session, executionId, request);
    });
  }

  private async send(
    session: LocalSession,
    executionId: string,
    request: ApplyRequest,
  ): Promise<ReconciliationReceipt> {
    const { identity, period } = session;
    const grant = await session.grant();
    session.assertOnline();
    try {
      const answer = await this.server.applyReconciliation(executionId, request, grant, identity.serverId);
      period.assertCurrent();
      if (answer.status !== 200) throwCoded('RECONCILIATION_RECEIPT_INVALID');
      const body = requireRecord(answer.data);
      const given = isRecord(body.data) ? body.data : body;
      const receipt = await recordsOf(session, executionId, (tx) => confirmReconciliation(tx, given));
      this.work.world.changed(identity, receipt.finalized);
      return receipt;
    } catch (failure) {
      return this.noteFailure(session, executionId, failure, request.operation_id);
    }
  }

  /** Whatever failed because the person has changed says nothing about the execution. */
  private async noteFailure(
    session: LocalSession,
    executionId: string,
    failure: unknown,
    operationId?: string,
  ): Promise<never> {
    session.period.assertCurrent();
    const code = localFirstErrorCode(failure);
    const isConflict = !isPassing(failure, code);
    const isTerminal = isUnreconcilableCode(code);
    const isGivenUp = isConflict && (isTerminal || code === 'RECONCILIATION_PLAN_STALE');
    const note = { code, isConflict, isTerminal, givenUp: isGivenUp ? operationId : undefined };
    // the caller learns of the failure itself
    await recordsOf(session, executionId, (tx) => markReconciliationFailure(tx, note)).catch(() => {});
    this.work.world.changed(session.identity, operationId !== undefined);
    throw failure;
  }
}

/** The same request may well succeed later. */
function isPassing(failure: unknown, code: string): boolean {
  const { status = 0, isNetworkError } = normaliseError(failure);
  return (
    isNetworkError === true ||
    status >= 500 ||
    status === 429 ||
    code === 'NETWORK_UNAVAILABLE' ||
    code === 'RECONCILIATION_STORAGE_FAILURE'
  );
}
