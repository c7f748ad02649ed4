/**
 * For whoever can't tell by which way an execution is kept: its opening, and the lists, which show many at once. What
 * the day's download has brought is filled and sent whole, any other answer by answer, through the outbox. An execution
 * that is open goes its own way and comes here only for the outbox.
 */
import type { ExecutionAnswer, ExecutionStructure } from '../../form/records/executionRecords';
import { CodedError } from '../../text/data/codedErrors';
import { extractIllustrationReferences } from '../illustrations/references';
import type { ExecutionProgress } from '../localFirst/records/progress';
import type { LocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import { type LocalExecutionView, toLocalProgress } from '../localFirst/runner/localView';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { AnswerOutbox } from './answerOutbox';
import type { OfferedPreparation } from './outboxStorage';

export type OfflineOutboxCoordinator = ReturnType<typeof createLocalFirstOutboxLayer>;

export function createLocalFirstOutboxLayer(answers: AnswerOutbox, local: LocalFirstRunnerCoordinator) {
  return {
    getActiveGrant: answers.getActiveGrant.bind(answers),
    getPreparation: answers.getPreparation.bind(answers),
    readEnded: answers.readEnded.bind(answers),
    getOperationsForExecution: answers.getOperationsForExecution.bind(answers),
    saveAnswerOffline: answers.saveAnswerOffline.bind(answers),
    dropReplacedAnswers: answers.dropReplacedAnswers.bind(answers),
    askAgain: answers.askAgain.bind(answers),
    holdsStructure: answers.holdsStructure.bind(answers),
    cacheMedia: answers.cacheMedia.bind(answers),
    readMedia: answers.readMedia.bind(answers),
    sync: answers.sync.bind(answers),
    ...singleReads(answers, local),
    ...serverNews(answers, local),
    ...lists(answers, local),
  };
}

/** One execution, as it lies on this phone. */
function singleReads(answers: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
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

    /** Fails with the reason why the execution can't be filled here and now. */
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

/** What the server says of an execution, told to whoever keeps it here. */
function serverNews(answers: AnswerOutbox, { reading, filling }: LocalFirstRunnerCoordinator) {
  /** The vault is opened rather than let the phone go on with what has changed. */
  const owns = (identity: OfflineIdentity, id: string) => reading.owns(identity, id, 'resume');

  return {
    /** The server has refused the execution to this person. */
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
      // the phone's copy is the one that counts: an answer saved past it would be overwritten by the next draft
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

/** Many executions in one look. */
function lists(answers: AnswerOutbox, { reading }: LocalFirstRunnerCoordinator) {
  return {
    /** The worker's list in one look: what waits for the server, and how far the listed executions have come. */
    async readRoutineAuxiliaryState(
      identity: OfflineIdentity,
      ids: readonly string[],
      otherIds: readonly string[] = [],
    ) {
      const state = await reading.auxiliaryGridState(identity, ids);
      const held = Object.entries(state.views);
      const views = Object.fromEntries(held.map(([id, entry]) => [id, viewOf(entry)]));
      const unknown = otherIds.filter((id) => !views[id]);
      if (unknown.length > 0) Object.assign(views, await answers.listLocalExecutionViews(identity, unknown));
      return { finishedRows: state.finishedRows, views };
    },
  };
}

/** Only the day's download brings images to the phone. */
export const hasIllustrations = ({ formulario_snapshot }: ExecutionStructure['execution']) =>
  extractIllustrationReferences(formulario_snapshot).length > 0;

/** Lists show no answers. */
const viewOf = (entry: ExecutionProgress): LocalExecutionView => ({
  progress: toLocalProgress(entry, entry.serverStatus),
  answers: [],
  pendingAnswers: [],
});
