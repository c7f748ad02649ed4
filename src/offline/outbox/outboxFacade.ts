/**
 * What the screens call to work without a connection. They never choose between the two ways in which an execution
 * can be kept: one that came with the day's download is filled and sent whole, any other answer by answer.
 */
import type { AnswerPayload, ExecutionAnswer, ExecutionStructure } from '../../form/executionRecords';
import type { OfflineProtocol } from '../../form/offlineEligibility';
import { CodedError } from '../../text/data/codedErrors';
import { extractIllustrationReferences } from '../illustrations/references';
import type { ExecutionProgress } from '../localFirst/records/progress';
import type { LocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import type { LocalExecutionView } from '../localFirst/runner/localView';
import { type SyncTotals, sumOfSyncs } from '../localFirst/runner/queueSync';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { AnswerOutbox, AnswerRequest } from './answerOutbox';
import type { OfferedPreparation } from './outboxStorage';

export type OfflineOutboxCoordinator = ReturnType<typeof createLocalFirstOutboxLayer>;

export function createLocalFirstOutboxLayer(inner: AnswerOutbox, local: LocalFirstRunnerCoordinator) {
  const { queue } = local;
  return {
    getActiveGrant: inner.getActiveGrant.bind(inner),
    getQueue: inner.getQueue.bind(inner),
    saveGrant: inner.saveGrant.bind(inner),
    dropReplacedAnswers: inner.dropReplacedAnswers.bind(inner),
    ...wholeExecutions(local),
    ...singleReads(inner, local),
    ...writes(inner, local),
    ...lists(inner, local),
    hasActiveSync: () => inner.hasActiveSync() || queue.hasActiveSync(),
    async sync(identity: OfflineIdentity): Promise<SyncTotals> {
      return sumOfSyncs(await queue.sync(identity), await inner.sync(identity));
    },
  };
}

/** What only an execution of the day's download has. */
function wholeExecutions({ reading, preparation, filling, media, discards }: LocalFirstRunnerCoordinator) {
  return {
    ownsLocalFirstExecution: reading.owns.bind(reading),
    readLocalFirstIllustration: reading.readIllustration.bind(reading),
    listFinalizedLocalFirstExecutions: reading.finished.bind(reading),
    listPendingLocalFirstExecutions: reading.pendingFinished.bind(reading),
    listRetainedLocalConflicts: reading.retainedConflicts.bind(reading),
    readLocalFirstDiagnostic: reading.diagnose.bind(reading),
    readLocalFirstMediaAttachments: media.readMediaAttachments.bind(media),
    readLocalFirstMediaPreview: media.readMediaPreview.bind(media),
    saveLocalFirstMedia: media.saveMediaAttachment.bind(media),
    removeLocalFirstMedia: media.removeMediaAttachment.bind(media),
    registerLocalFirstPendingMedia: media.registerPendingCameraCapture.bind(media),
    readLocalFirstPendingMedia: media.readPendingMedia.bind(media),
    removeLocalFirstPendingMedia: media.removePendingMedia.bind(media),
    recoverLocalFirstPendingMedia: media.recoverPendingMedia.bind(media),
    finalizeLocalFirstExecution: filling.finish.bind(filling),
    saveLocalFirstFinalObservation: filling.saveFinalObservation.bind(filling),
    recordLocalFirstStartGeolocation: filling.recordStartGeolocation.bind(filling),
    retirePristineLocalFirst: preparation.retirePristine.bind(preparation),
    discardLocalCancelledExecution: discards.discardConfirmedCancelled.bind(discards),
  };
}

/** One execution, as it lies on this phone. */
function singleReads(inner: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
  return {
    async readRunnerStructure(identity: OfflineIdentity, id: string) {
      return (await reading.read(identity, id))?.structure ?? inner.readRunnerStructure(identity, id);
    },

    async readPreparedRunnerStructureLocally(identity: OfflineIdentity, id: string) {
      return (
        (await reading.read(identity, id))?.structure ??
        inner.readPreparedRunnerStructureLocally(identity, id)
      );
    },

    async readLocalExecutionView(identity: OfflineIdentity, id: string): Promise<LocalExecutionView> {
      return (await reading.read(identity, id))?.localView ?? inner.readLocalExecutionView(identity, id);
    },

    async getOperationsForExecution(identity: OfflineIdentity, id: string) {
      return (await reading.read(identity, id))?.operations ?? inner.getOperationsForExecution(identity, id);
    },

    /** Fails with the reason why the execution can't be filled here and now. */
    async verifyRunnerOfflineReady(identity: OfflineIdentity, id: string): Promise<void> {
      if (await reading.owns(identity, id)) {
        await reading.verify(identity, id);
        return;
      }
      await inner.verifyRunnerOfflineReady(identity, id);
      const { execution } = await inner.readPreparedRunnerStructureLocally(identity, id);
      if (hasIllustrations(execution)) throw new CodedError('ILLUSTRATIONS_LOCALFIRST_REQUIRED');
    },

    async readRunnerPresentation(identity: OfflineIdentity, id: string) {
      const view = await reading.read(identity, id);
      if (!view) return inner.readRunnerPresentation(identity, id);
      const readinessError = await reading.verify(identity, id).then(
        () => null,
        (failure: unknown) => failure,
      );
      return { operations: view.operations, readinessError };
    },
  };
}

/** What is entered, and what the server says to it. */
function writes(inner: AnswerOutbox, { reading, filling }: LocalFirstRunnerCoordinator) {
  /** For what the worker enters: the vault is opened rather than lose it. */
  const ownsForWriting = (identity: OfflineIdentity, id: string) => reading.owns(identity, id, 'resume');

  return {
    async getPreparation(
      identity: OfflineIdentity,
      id: string,
      questionId: string,
      protocol?: OfflineProtocol,
    ) {
      return (await ownsForWriting(identity, id))
        ? reading.preparation(identity, id, questionId)
        : inner.getPreparation(identity, id, questionId, protocol);
    },

    async saveAnswerOffline(identity: OfflineIdentity, request: AnswerRequest & { payload: AnswerPayload }) {
      return (await ownsForWriting(identity, request.executionId))
        ? filling.save(identity, request.executionId, request.payload)
        : inner.saveAnswerOffline(identity, request);
    },

    /** The server has refused the execution to this person. */
    async blockRunnerStructure(identity: OfflineIdentity, id: string): Promise<void> {
      if (await ownsForWriting(identity, id)) await filling.block(identity, id, 'LOCALFIRST_ACCESS_CHANGED');
      else await inner.blockRunnerStructure(identity, id);
    },

    async cacheRunnerStructure(
      identity: OfflineIdentity,
      structure: ExecutionStructure,
      preparations: readonly OfferedPreparation[] = [],
    ): Promise<void> {
      if (await ownsForWriting(identity, structure.execution.id))
        await filling.reconcile(identity, structure);
      else await inner.cacheRunnerStructure(identity, structure, preparations);
    },

    async cacheRunnerAnswer(identity: OfflineIdentity, id: string, answer: ExecutionAnswer): Promise<void> {
      // the phone's copy is the one that counts: an answer saved past it would be overwritten by the next draft
      if (await ownsForWriting(identity, id)) throw new CodedError('LOCALFIRST_ONLINE_WRITER_DENIED');
      await inner.cacheRunnerAnswer(identity, id, answer);
    },

    async registerPreparation(
      identity: OfflineIdentity,
      offer: OfferedPreparation & { executionId: string },
    ): Promise<void> {
      if (await ownsForWriting(identity, offer.executionId)) {
        throw new CodedError('LOCALFIRST_LEGACY_PREPARATION_DENIED');
      }
      await inner.registerPreparation(identity, offer);
    },
  };
}

/** Many executions in one look. */
function lists(inner: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
  return {
    /** The worker's list in one look: what waits for the server, and how far the listed executions have come. */
    async readRoutineAuxiliaryState(
      identity: OfflineIdentity,
      ids: readonly string[],
      otherIds: readonly string[] = [],
    ) {
      const state = await reading.auxiliaryGridState(identity, ids);
      const views = mapViews(state.views);
      const unknown = otherIds.filter((id) => !views[id]);
      if (unknown.length > 0) Object.assign(views, await inner.listLocalExecutionViews(identity, unknown));
      return { finishedRows: state.finishedRows, views };
    },

    /** Which of these can be filled without a connection, as far as the server's status allows it. */
    async listReadyExecutionIds(
      identity: OfflineIdentity,
      ids: readonly string[],
      statusById?: Readonly<Record<string, string>>,
    ): Promise<string[]> {
      const held = await reading.batchProgress(identity, ids);
      const ready = ids.filter((id) => {
        const progress = held[id];
        const status = statusById?.[id];
        return (
          progress?.state === 'EM_PREENCHIMENTO_LOCAL' &&
          progress.illustrationsReady !== false &&
          (!statusById ||
            status === 'PENDENTE' ||
            (status === 'EM_ANDAMENTO' && progress.draftConfirmed === true))
        );
      });
      const others = ids.filter((id) => !held[id]);
      for (const id of await inner.listReadyExecutionIds(identity, others, statusById)) {
        const { execution } = await inner.readPreparedRunnerStructureLocally(identity, id);
        if (!hasIllustrations(execution)) ready.push(id);
      }
      return ready;
    },

    async listLocalExecutionViews(
      identity: OfflineIdentity,
      ids: readonly string[],
      only?: readonly string[],
    ) {
      const views = mapViews(await reading.batchProgress(identity, ids));
      const others = ids.filter((id) => !views[id] && (!only || only.includes(id)));
      return { ...(await inner.listLocalExecutionViews(identity, others)), ...views };
    },
  };
}

/** Only the day's download brings images to the phone. */
const hasIllustrations = ({ formulario_snapshot }: ExecutionStructure['execution']) =>
  extractIllustrationReferences(formulario_snapshot).length > 0;

function mapViews(entries: Readonly<Record<string, ExecutionProgress>>): Record<string, LocalExecutionView> {
  return Object.fromEntries(Object.entries(entries).map(([id, entry]) => [id, viewOfProgress(entry)]));
}

function viewOfProgress({
  state,
  started,
  confirmedByServer,
  serverStatus,
}: ExecutionProgress): LocalExecutionView {
  return {
    progress: {
      started,
      confirmedStart: confirmedByServer,
      pendingAnswers: !confirmedByServer && state !== 'PROCESSADA_SERVIDOR',
      conflict: state === 'CONFLITO',
      localFirstState: state,
      ...(serverStatus && { localFirstServerStatus: serverStatus }),
    },
    answers: [],
    pendingAnswers: [],
  };
}
