/**
 * Wraps the outbox in builds with offline starts. Handles executions that were prepared for an offline start, and
 * passes all others on to the outbox.
 */
import type { ExecutionAnswer, ExecutionStructure } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { LocalExecutionView } from '../../localFirst/runner/displayedExecution';
import { addSyncTotals, type SyncTotals } from '../../localFirst/runner/queueSync';
import type { AnswerOutbox } from '../../outbox/answerOutbox';
import type { OfferedPreparation } from '../../outbox/outboxStorage';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { StartDeps } from './startJob';
import { StartRunner } from './startRunner';
import { StartSync } from './startSync';

/**
 * The plain outbox methods are bound because callers get them as properties of a new object, where
 * `this` would no longer be the outbox. The spread groups choose per execution: they ask
 * `runner.owns` or `runner.read` first, and fall back to the outbox if the execution has no start
 * context. The runner and the sync share the same `deps`.
 */
export function createStart2OutboxLayer(outbox: AnswerOutbox, deps: StartDeps) {
  const runner = new StartRunner(deps);
  const starts = new StartSync(deps);
  return {
    getActiveGrant: outbox.getActiveGrant.bind(outbox),
    getQueue: outbox.getQueue.bind(outbox),
    saveGrant: outbox.saveGrant.bind(outbox),
    dropReplacedAnswers: outbox.dropReplacedAnswers.bind(outbox),
    listRefusedAnswers: outbox.listRefusedAnswers.bind(outbox),
    readEndedExecution: outbox.readEndedExecution.bind(outbox),
    discardUnsentAnswers: outbox.discardUnsentAnswers.bind(outbox),
    hasActiveSync: outbox.hasActiveSync.bind(outbox),
    resetBackoff: outbox.resetBackoff.bind(outbox),
    cacheMedia: outbox.cacheMedia.bind(outbox),
    cacheSentMedia: outbox.cacheSentMedia.bind(outbox),
    readMedia: outbox.readMedia.bind(outbox),

    ownsStart2Execution: runner.owns.bind(runner),
    prepareStart2Execution: runner.prepare.bind(runner),
    reconcileStart2Structure: runner.reconcile.bind(runner),

    ...createOutboxReadMethods(outbox, runner),
    ...createOutboxWriteMethods(outbox, runner, starts),

    // Offline starts are sent first, and the outbox's own sync begins only after that has ended.
    // If `starts.sync` rejects, the outbox isn't synced in this call. The options reach only the
    // outbox.
    async sync(...[identity, options]: Parameters<AnswerOutbox['sync']>): Promise<SyncTotals> {
      return addSyncTotals(await starts.sync(identity), await outbox.sync(identity, options));
    },
  };
}

function createOutboxReadMethods(outbox: AnswerOutbox, runner: StartRunner) {
  return {
    // `owns` asks for 'unlock' access, while `verify` gets no access argument and so reads with
    // the default 'local'. An owned execution that is suspended or in conflict throws here instead
    // of falling back to the outbox, which would know nothing of its state.
    async readRunnerStructure(identity: OfflineIdentity, id: string): Promise<ExecutionStructure> {
      return (await runner.owns(identity, id, 'unlock'))
        ? (await runner.verify(identity, id)).structure
        : outbox.readRunnerStructure(identity, id);
    },

    async readPreparedRunnerStructureLocally(
      identity: OfflineIdentity,
      id: string,
    ): Promise<ExecutionStructure> {
      // Uses the default 'local' access for both steps, unlike `readRunnerStructure`, so that this
      // read doesn't request 'unlock'.
      return (await runner.owns(identity, id))
        ? (await runner.verify(identity, id)).structure
        : outbox.readPreparedRunnerStructureLocally(identity, id);
    },

    /** An execution with an offline start never needs another copy from the server. */
    async hasCurrentExecutionCopy(
      identity: OfflineIdentity,
      structure: ExecutionStructure,
    ): Promise<boolean> {
      // Ownership alone is enough for true: the given structure isn't compared with the phone's.
      // `reconcile` does that comparison. The outbox is asked only about executions that aren't
      // owned.
      return (
        (await runner.owns(identity, structure.execution.id, 'confirmed')) ||
        outbox.hasCurrentExecutionCopy(identity, structure)
      );
    },

    async verifyRunnerOfflineReady(identity: OfflineIdentity, id: string): Promise<void> {
      // The view that `verify` returns is dropped, as only its exception matters. Returning
      // normally means ready.
      if (await runner.owns(identity, id, 'unlock')) await runner.verify(identity, id);
      else await outbox.verifyRunnerOfflineReady(identity, id);
    },

    /** If `statusById` is given, returns only executions with the same status on the phone and on the server. */
    async listReadyExecutionIds(
      identity: OfflineIdentity,
      ids: readonly string[],
      statusById?: Readonly<Record<string, string>>,
    ): Promise<string[]> {
      // The result doesn't keep the order of `ids`: owned executions come first, then those that
      // the outbox reports.
      const ready: string[] = [];
      const others: string[] = [];
      for (const id of ids) {
        // The ids are checked one after the other, each in a vault transaction of its own. Those
        // without a start context are collected, so that the outbox gets them in a single call.
        if (!(await runner.owns(identity, id, 'unlock'))) {
          others.push(id);
          continue;
        }
        // an execution that can't be filled isn't ready, whatever the reason
        const view = await runner.verify(identity, id).catch(() => null);
        // The status is the one last known from the server, not `local_status`. An execution begun
        // on the phone but not yet confirmed still has 'PENDENTE' here, and so matches a server
        // list that says 'PENDENTE'.
        const status = view?.records.context.official_status;
        // With `statusById` = { a: 'EM_ANDAMENTO' } and 'PENDENTE' on the phone, a is left out. An
        // id that is missing from `statusById` is left out too, as undefined equals no status.
        if (status && (!statusById || statusById[id] === status)) ready.push(id);
      }
      return [...ready, ...(await outbox.listReadyExecutionIds(identity, others, statusById))];
    },

    async readLocalExecutionView(identity: OfflineIdentity, id: string): Promise<LocalExecutionView> {
      // Goes through `read`, which has no state check like that of `verify`, so a suspended or
      // conflicting execution can still be displayed.
      return (await runner.read(identity, id))?.localView ?? outbox.readLocalExecutionView(identity, id);
    },

    async listLocalExecutionViews(identity: OfflineIdentity, ids: readonly string[]) {
      const views: Record<string, LocalExecutionView> = {};
      for (const id of ids) {
        const view = await runner.read(identity, id);
        if (view) views[id] = view.localView;
      }
      // Only ids without a view from the runner go to the outbox, so no execution is read from
      // both. The runner's views are spread last and would win for a shared id.
      const others = ids.filter((id) => !views[id]);
      return { ...(await outbox.listLocalExecutionViews(identity, others)), ...views };
    },

    async getOperationsForExecution(identity: OfflineIdentity, id: string) {
      // An owned execution with no operations gives an empty list, which `??` keeps. Only a
      // missing view leads to the outbox.
      const view = await runner.read(identity, id, 'unlock');
      return view?.operations ?? outbox.getOperationsForExecution(identity, id);
    },

    async readRunnerPresentation(identity: OfflineIdentity, id: string) {
      const view = await runner.read(identity, id);
      if (!view) return outbox.readRunnerPresentation(identity, id);
      // The failure becomes a value instead of an exception, so that the runner can show the saved
      // operations together with the reason why the execution can't be filled.
      const readinessError = await runner.verify(identity, id).then(
        () => null,
        (failure: unknown) => failure,
      );
      return { operations: view.operations, readinessError };
    },
  };
}

function createOutboxWriteMethods(outbox: AnswerOutbox, runner: StartRunner, starts: StartSync) {
  /** Whether this layer saves the execution's answers. May open the vault, so that none is lost. */
  const ownsForSaving = (identity: OfflineIdentity, id: string) => runner.owns(identity, id, 'resume');

  return {
    async getPreparation(
      ...[identity, id, questionId, protocol]: Parameters<AnswerOutbox['getPreparation']>
    ) {
      // The requested protocol isn't passed on for an owned execution, because the runner's
      // preparation uses protocol 2 in every case.
      return (await ownsForSaving(identity, id))
        ? runner.preparation(identity, id, questionId)
        : outbox.getPreparation(identity, id, questionId, protocol);
    },

    async saveAnswerOffline(...[identity, request]: Parameters<AnswerOutbox['saveAnswerOffline']>) {
      return (await ownsForSaving(identity, request.executionId))
        ? runner.save(identity, request.executionId, request.payload)
        : outbox.saveAnswerOffline(identity, request);
    },

    /** Called when the server has denied the user this execution. */
    async blockRunnerStructure(identity: OfflineIdentity, id: string): Promise<void> {
      if (await ownsForSaving(identity, id)) {
        // the server may still accept the waiting answers, and none is sent after the block
        await starts.sync(identity).catch(() => {});
        // The block is stored even if the sync before it failed. It changes the context record but
        // doesn't delete it, so the execution still belongs to this layer afterwards.
        await runner.block(identity, id, 'OFFLINE_EXECUTION_ACCESS_CHANGED');
      } else {
        await outbox.blockRunnerStructure(identity, id);
      }
    },

    async cacheRunnerStructure(
      identity: OfflineIdentity,
      structure: ExecutionStructure,
      preparations: readonly OfferedPreparation[] = [],
      askedAt?: string,
    ): Promise<void> {
      // For an owned execution, the offered preparations and `askedAt` are ignored: its
      // preparation was stored before the start. The structure is only compared, and a mismatch
      // marks a conflict and throws.
      if (await ownsForSaving(identity, structure.execution.id)) await runner.reconcile(identity, structure);
      else await outbox.cacheRunnerStructure(identity, structure, preparations, askedAt);
    },

    async cacheRunnerAnswer(identity: OfflineIdentity, id: string, answer: ExecutionAnswer): Promise<void> {
      // refuses an answer that was saved only on the server, as the phone's copy would overwrite it
      if (await ownsForSaving(identity, id)) throwCoded('START2_ONLINE_WRITER_BYPASS_DENIED');
      // Reached only for executions that aren't owned, as `throwCoded` ends the method for the
      // others.
      await outbox.cacheRunnerAnswer(identity, id, answer);
    },

    async registerPreparation(
      identity: OfflineIdentity,
      offer: OfferedPreparation & { executionId: string },
    ): Promise<void> {
      // An owned execution has its revisions in its own question records. A preparation registered
      // in the outbox would be a second source that `getPreparation` never reads for it.
      if (await ownsForSaving(identity, offer.executionId)) {
        throwCoded('START2_LEGACY_PREPARATION_DENIED');
      }
      await outbox.registerPreparation(identity, offer);
    },
  };
}
