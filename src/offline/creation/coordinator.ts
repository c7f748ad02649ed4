/**
 * Executions that workers create on the phone without a connection. Keeps the forms and choices needed for that, stores
 * what the worker fills, and uploads everything once the server can be reached.
 */
import { CreationCatalogue } from './catalogue/creationCatalogue';
import type { CreationDeps } from './creationDeps';
import { CreatedExecutionFilling } from './executions/createdExecutionFilling';
import { CreatedExecutions } from './executions/createdExecutions';
import { UnsentExecutionActions } from './executions/unsentExecutionActions';
import { CreationUploadQueue } from './upload/creationUploadQueue';

/**
 * Derived from the object that the factory returns, so a method added, renamed or removed there
 * changes this type as well, with no separate interface to keep in step.
 */
export type OfflineManualCreationCoordinator = ReturnType<typeof createOfflineManualCreationCoordinator>;

/**
 * Builds the five parts around the same `deps` and offers their methods as one flat object. Some
 * public names differ from the method behind them: `discardRefusedExecution` runs
 * `discardRefusedExecutionOrAnswers`, and `ownsLocalExecution` runs
 * `shouldOpenExecutionFromPhone`. Search for the method's name here before renaming or removing
 * it.
 */
export function createOfflineManualCreationCoordinator(deps: CreationDeps) {
  const catalogue = new CreationCatalogue(deps);
  const executions = new CreatedExecutions(deps);
  const filling = new CreatedExecutionFilling(deps);
  // Created once and before `endings`, which receives the same instance. Cancelling or discarding
  // an execution must deal with the very uploads that `hasActiveSync` reports; a second queue
  // would know nothing of them.
  const upload = new CreationUploadQueue(deps);
  const endings = new UnsentExecutionActions(deps, upload);
  // Each method is bound to its part because it would otherwise take this returned object as
  // `this`, and a call such as `readCachedForms(identity)` would find no `deps` there. Bound
  // methods can also be passed around singly.
  return {
    syncOfflineCreationCatalog: catalogue.refresh.bind(catalogue),
    cacheAvailableForms: catalogue.cacheAvailableForms.bind(catalogue),
    readCachedForms: catalogue.readCachedForms.bind(catalogue),
    cacheTargetExecutors: catalogue.cacheTargetExecutors.bind(catalogue),
    readCachedTargetExecutors: catalogue.readCachedTargetExecutors.bind(catalogue),
    cacheFormStructure: catalogue.cacheFormStructure.bind(catalogue),
    readCachedTargets: catalogue.readCachedTargets.bind(catalogue),

    createExecutionOffline: executions.createExecution.bind(executions),
    listOfflineExecutions: executions.listExecutions.bind(executions),
    resolveExecutionMapping: executions.findByEitherId.bind(executions),
    ownsLocalExecution: executions.shouldOpenExecutionFromPhone.bind(executions),
    readExecutionStructure: filling.readExecution.bind(filling),
    beginExecutionOffline: filling.startExecution.bind(filling),
    saveAnswerOffline: filling.saveAnswer.bind(filling),
    saveFinalObservationOffline: filling.saveFinalObservation.bind(filling),
    finalizeExecutionOffline: filling.finishExecution.bind(filling),
    forgetSentExecutions: executions.removeSentExecutions.bind(executions),
    pendingUpdateCount: executions.countUnsentExecutions.bind(executions),
    countRefusedExecutions: executions.countRefusedExecutions.bind(executions),

    discardRefusedExecution: endings.discardRefusedExecutionOrAnswers.bind(endings),
    cancelExecution: endings.cancelExecution.bind(endings),
    forgetCancelledExecution: endings.removeCancelledExecution.bind(endings),
    continueInServerForm: endings.continueInServerForm.bind(endings),
    retryFiles: endings.retryRefusedFiles.bind(endings),
    readUnsentWork: endings.readUnsentWork.bind(endings),

    syncPendingOfflineExecutions: upload.uploadCreatedExecutions.bind(upload),
    hasActiveSync: upload.hasActiveSync.bind(upload),
    resetBackoff: upload.resetBackoff.bind(upload),
    evidenceChanged: upload.continueUploadsAfterEvidenceChange.bind(upload),
  };
}
