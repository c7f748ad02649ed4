/**
 * Wraps the outbox in a build with offline starts: handles the executions that were prepared for one, and passes all
 * others on to the outbox.
 */
import type { ExecutionAnswer, ExecutionStructure } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import type { LocalExecutionView } from '../../localFirst/runner/localView';
import { addSyncTotals, type SyncTotals } from '../../localFirst/runner/queueSync';
import type { AnswerOutbox } from '../../outbox/answerOutbox';
import type { OfferedPreparation } from '../../outbox/outboxStorage';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { StartDeps } from './startJob';
import { StartRunner } from './startRunner';
import { StartSync } from './startSync';

export function createStart2OutboxLayer(inner: AnswerOutbox, deps: StartDeps) {
  const runner = new StartRunner(deps);
  const starts = new StartSync(deps);
  return {
    getActiveGrant: inner.getActiveGrant.bind(inner),
    getQueue: inner.getQueue.bind(inner),
    saveGrant: inner.saveGrant.bind(inner),
    dropReplacedAnswers: inner.dropReplacedAnswers.bind(inner),
    listRefusedAnswers: inner.listRefusedAnswers.bind(inner),
    readEndedExecution: inner.readEndedExecution.bind(inner),
    discardUnsentAnswers: inner.discardUnsentAnswers.bind(inner),
    hasActiveSync: inner.hasActiveSync.bind(inner),
    resetBackoff: inner.resetBackoff.bind(inner),
    hasCurrentStructure: inner.hasCurrentStructure.bind(inner),
    cacheMedia: inner.cacheMedia.bind(inner),
    cacheSentMedia: inner.cacheSentMedia.bind(inner),
    readMedia: inner.readMedia.bind(inner),

    ownsStart2Execution: runner.owns.bind(runner),
    prepareStart2Execution: runner.prepare.bind(runner),
    reconcileStart2Structure: runner.reconcile.bind(runner),

    ...reads(inner, runner),
    ...writes(inner, runner),

    async sync(identity: OfflineIdentity): Promise<SyncTotals> {
      return addSyncTotals(await starts.sync(identity), await inner.sync(identity));
    },
  };
}

function reads(inner: AnswerOutbox, runner: StartRunner) {
  return {
    async readRunnerStructure(identity: OfflineIdentity, id: string): Promise<ExecutionStructure> {
      return (await runner.owns(identity, id, 'unlock'))
        ? (await runner.verify(identity, id)).structure
        : inner.readRunnerStructure(identity, id);
    },

    async readPreparedRunnerStructureLocally(
      identity: OfflineIdentity,
      id: string,
    ): Promise<ExecutionStructure> {
      return (await runner.owns(identity, id))
        ? (await runner.verify(identity, id)).structure
        : inner.readPreparedRunnerStructureLocally(identity, id);
    },

    async verifyRunnerOfflineReady(identity: OfflineIdentity, id: string): Promise<void> {
      if (await runner.owns(identity, id, 'unlock')) await runner.verify(identity, id);
      else await inner.verifyRunnerOfflineReady(identity, id);
    },

    /** With `statusById`, only executions whose status on the phone is that on the server. */
    async listReadyExecutionIds(
      identity: OfflineIdentity,
      ids: readonly string[],
      statusById?: Readonly<Record<string, string>>,
    ): Promise<string[]> {
      const ready: string[] = [];
      const others: string[] = [];
      for (const id of ids) {
        if (!(await runner.owns(identity, id, 'unlock'))) {
          others.push(id);
          continue;
        }
        // an execution that can't be filled isn't ready, whatever the reason
        const view = await runner.verify(identity, id).catch(() => null);
        const status = view?.records.context.official_status;
        if (status && (!statusById || statusById[id] === status)) ready.push(id);
      }
      return [...ready, ...(await inner.listReadyExecutionIds(identity, others, statusById))];
    },

    async readLocalExecutionView(identity: OfflineIdentity, id: string): Promise<LocalExecutionView> {
      return (await runner.read(identity, id))?.localView ?? inner.readLocalExecutionView(identity, id);
    },

    async listLocalExecutionViews(identity: OfflineIdentity, ids: readonly string[]) {
      const views: Record<string, LocalExecutionView> = {};
      for (const id of ids) {
        const view = await runner.read(identity, id);
        if (view) views[id] = view.localView;
      }
      const others = ids.filter((id) => !views[id]);
      return { ...(await inner.listLocalExecutionViews(identity, others)), ...views };
    },

    async getOperationsForExecution(identity: OfflineIdentity, id: string) {
      const view = await runner.read(identity, id, 'unlock');
      return view?.operations ?? inner.getOperationsForExecution(identity, id);
    },

    async readRunnerPresentation(identity: OfflineIdentity, id: string) {
      const view = await runner.read(identity, id);
      if (!view) return inner.readRunnerPresentation(identity, id);
      const readinessError = await runner.verify(identity, id).then(
        () => null,
        (failure: unknown) => failure,
      );
      return { operations: view.operations, readinessError };
    },
  };
}

function writes(inner: AnswerOutbox, runner: StartRunner) {
  /** May open the vault, so that nothing that the worker enters is lost. */
  const ownsForWriting = (identity: OfflineIdentity, id: string) => runner.owns(identity, id, 'resume');

  return {
    async getPreparation(
      ...[identity, id, questionId, protocol]: Parameters<AnswerOutbox['getPreparation']>
    ) {
      return (await ownsForWriting(identity, id))
        ? runner.preparation(identity, id, questionId)
        : inner.getPreparation(identity, id, questionId, protocol);
    },

    async saveAnswerOffline(...[identity, request]: Parameters<AnswerOutbox['saveAnswerOffline']>) {
      return (await ownsForWriting(identity, request.executionId))
        ? runner.save(identity, request.executionId, request.payload)
        : inner.saveAnswerOffline(identity, request);
    },

    /** Called when the server has denied the user this execution. */
    async blockRunnerStructure(identity: OfflineIdentity, id: string): Promise<void> {
      if (await ownsForWriting(identity, id)) {
        await runner.block(identity, id, 'OFFLINE_EXECUTION_ACCESS_CHANGED');
      } else {
        await inner.blockRunnerStructure(identity, id);
      }
    },

    async cacheRunnerStructure(
      identity: OfflineIdentity,
      structure: ExecutionStructure,
      preparations: readonly OfferedPreparation[] = [],
      askedAt?: string,
    ): Promise<void> {
      if (await ownsForWriting(identity, structure.execution.id)) await runner.reconcile(identity, structure);
      else await inner.cacheRunnerStructure(identity, structure, preparations, askedAt);
    },

    async cacheRunnerAnswer(identity: OfflineIdentity, id: string, answer: ExecutionAnswer): Promise<void> {
      // the phone's copy would overwrite an answer that was saved without it
      if (await ownsForWriting(identity, id)) throwCoded('START2_ONLINE_WRITER_BYPASS_DENIED');
      await inner.cacheRunnerAnswer(identity, id, answer);
    },

    async registerPreparation(
      identity: OfflineIdentity,
      offer: OfferedPreparation & { executionId: string },
    ): Promise<void> {
      if (await ownsForWriting(identity, offer.executionId)) {
        throwCoded('START2_LEGACY_PREPARATION_DENIED');
      }
      await inner.registerPreparation(identity, offer);
    },
  };
}
