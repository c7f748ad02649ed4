/**
 * Access to the phone's copies of executions, wherever they are stored: those of the work package in `localFirst/`, all
 * others in the outbox. Used by lists and for opening an execution. An open execution knows its store, and uses this
 * module for the outbox only.
 */
import type { ExecutionAnswer, ExecutionStructure } from '../../form/records/executionRecords';
import { CodedError } from '../../text/data/codedErrors';
import { extractIllustrationReferences } from '../illustrations/illustrationReferences';
import type { ExecutionProgress } from '../localFirst/records/progress';
import type { LocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import { type LocalExecutionView, toLocalExecutionProgress } from '../localFirst/runner/displayedExecution';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { AnswerOutbox } from './answerOutbox';
import type { OfferedPreparation } from './outboxStorage';

export type OfflineOutboxCoordinator = ReturnType<typeof createLocalFirstOutboxLayer>;

export function createLocalFirstOutboxLayer(answers: AnswerOutbox, local: LocalFirstRunnerCoordinator) {
  return {
    getActiveGrant: answers.getActiveGrant.bind(answers),
    getPreparation: answers.getPreparation.bind(answers),
    readEndedExecution: answers.readEndedExecution.bind(answers),
    getOperationsForExecution: answers.getOperationsForExecution.bind(answers),
    saveAnswerOffline: answers.saveAnswerOffline.bind(answers),
    dropReplacedAnswers: answers.dropReplacedAnswers.bind(answers),
    resetBackoff: answers.resetBackoff.bind(answers),
    hasCurrentExecutionCopy: answers.hasCurrentExecutionCopy.bind(answers),
    cacheMedia: answers.cacheMedia.bind(answers),
    readMedia: answers.readMedia.bind(answers),
    sync: answers.sync.bind(answers),
    ...buildMethodsToReadExecution(answers, local),
    ...buildMethodsToStoreServerData(answers, local),
    ...buildMethodsForExecutionLists(answers, local),
  };
}

/** Reads the phone's copy of one execution. */
function buildMethodsToReadExecution(answers: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
  return {
    async readRunnerStructure(identity: OfflineIdentity, id: string) {
      return (await reading.read(identity, id))?.structure ?? answers.readRunnerStructure(identity, id);
    },

    async readPreparedRunnerStructureLocally(identity: OfflineIdentity, id: string) {
      return (
        (await reading.read(identity, id))?.structure ??
        answers.readPreparedRunnerStructureLocally(identity, id)
      );
    },

    async readLocalExecutionView(identity: OfflineIdentity, id: string): Promise<LocalExecutionView> {
      return (await reading.read(identity, id))?.localView ?? answers.readLocalExecutionView(identity, id);
    },

    /** Fails with the reason why the execution can't be filled on this phone at present. */
    async verifyRunnerOfflineReady(identity: OfflineIdentity, id: string): Promise<void> {
      if (await reading.owns(identity, id)) {
        await reading.verify(identity, id);
        return;
      }
      await answers.verifyRunnerOfflineReady(identity, id);
      const { execution } = await answers.readPreparedRunnerStructureLocally(identity, id);
      if (hasIllustrations(execution)) throw new CodedError('ILLUSTRATIONS_LOCALFIRST_REQUIRED');
    },

    async readRunnerPresentation(identity: OfflineIdentity, id: string) {
      if (!(await reading.owns(identity, id))) return answers.readRunnerPresentation(identity, id);
      const readinessError = await reading.verify(identity, id).then(
        () => null,
        (failure: unknown) => failure,
      );
      return { operations: [], readinessError };
    },
  };
}

/** Passes the server's data of an execution to the store that has the phone's copy. */
function buildMethodsToStoreServerData(
  answers: AnswerOutbox,
  { reading, filling }: LocalFirstRunnerCoordinator,
) {
  /** Opens the vault if necessary, as the phone must not go on with outdated data. */
  const owns = (identity: OfflineIdentity, id: string) => reading.owns(identity, id, 'resume');

  return {
    /** Called when the server refuses this user access to the execution. */
    async blockRunnerStructure(identity: OfflineIdentity, id: string): Promise<void> {
      if (await owns(identity, id)) await filling.block(identity, id, 'LOCALFIRST_ACCESS_CHANGED');
      else await answers.blockRunnerStructure(identity, id);
    },

    async cacheRunnerStructure(
      identity: OfflineIdentity,
      structure: ExecutionStructure,
      preparations: readonly OfferedPreparation[] = [],
      askedAt?: string,
    ): Promise<void> {
      if (await owns(identity, structure.execution.id)) await filling.reconcile(identity, structure);
      else await answers.cacheRunnerStructure(identity, structure, preparations, askedAt);
    },

    async cacheRunnerAnswer(identity: OfflineIdentity, id: string, answer: ExecutionAnswer): Promise<void> {
      // executions of the work package are sent as a whole, which would overwrite an answer that was saved online
      if (await owns(identity, id)) throw new CodedError('LOCALFIRST_ONLINE_WRITER_DENIED');
      await answers.cacheRunnerAnswer(identity, id, answer);
    },

    async registerPreparation(
      identity: OfflineIdentity,
      offer: OfferedPreparation & { executionId: string },
    ): Promise<void> {
      if (await owns(identity, offer.executionId)) {
        throw new CodedError('LOCALFIRST_LEGACY_PREPARATION_DENIED');
      }
      await answers.registerPreparation(identity, offer);
    },
  };
}

/** Reads many executions at once. */
function buildMethodsForExecutionLists(answers: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
  return {
    /**
     * For the worker's list: returns finished executions that wait for the server, and the progress of the listed ones.
     */
    async readRoutineAuxiliaryState(
      identity: OfflineIdentity,
      ids: readonly string[],
      otherIds: readonly string[] = [],
    ) {
      const state = await reading.auxiliaryGridState(identity, ids);
      const held = Object.entries(state.views);
      const views = Object.fromEntries(held.map(([id, entry]) => [id, buildExecutionProgressForList(entry)]));
      const unknown = otherIds.filter((id) => !views[id]);
      if (unknown.length > 0) Object.assign(views, await answers.listLocalExecutionViews(identity, unknown));
      return { finishedRows: state.finishedRows, views };
    },
  };
}

/** Whether the form has images. It then needs the work package, as only that downloads images to the phone. */
export const hasIllustrations = ({ formulario_snapshot }: ExecutionStructure['execution']) =>
  extractIllustrationReferences(formulario_snapshot).length > 0;

/** Without answers, as lists don't show them. */
const buildExecutionProgressForList = (entry: ExecutionProgress): LocalExecutionView => ({
  progress: toLocalExecutionProgress(entry, entry.serverStatus),
  answers: [],
  pendingAnswers: [],
});
