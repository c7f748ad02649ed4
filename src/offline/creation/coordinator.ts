/**
 * Executions that workers create on the phone without a connection. Keeps the forms and choices needed for that, stores
 * what the worker fills, and uploads everything once the server can be reached.
 */
import { CreationCatalogue } from './catalogue/creationCatalogue';
import type { CreationDeps } from './creationDeps';
import { CreatedExecutionEndings } from './executions/createdExecutionEndings';
import { CreatedExecutionFilling } from './executions/createdExecutionFilling';
import { CreatedExecutions } from './executions/createdExecutions';
import { CreatedExecutionsUpload } from './upload/createdExecutionsUpload';

export type OfflineManualCreationCoordinator = ReturnType<typeof createOfflineManualCreationCoordinator>;

export function createOfflineManualCreationCoordinator(deps: CreationDeps) {
  const catalogue = new CreationCatalogue(deps);
  const executions = new CreatedExecutions(deps);
  const filling = new CreatedExecutionFilling(deps);
  const upload = new CreatedExecutionsUpload(deps);
  const endings = new CreatedExecutionEndings(deps, upload);
  return {
    syncOfflineCreationCatalog: catalogue.refresh.bind(catalogue),
    cacheAvailableForms: catalogue.cacheAvailableForms.bind(catalogue),
    readCachedForms: catalogue.readCachedForms.bind(catalogue),
    cacheTargetExecutors: catalogue.cacheTargetExecutors.bind(catalogue),
    readCachedTargetExecutors: catalogue.readCachedTargetExecutors.bind(catalogue),
    cacheFormStructure: catalogue.cacheFormStructure.bind(catalogue),
    readCachedTargets: catalogue.readCachedTargets.bind(catalogue),

    createExecutionOffline: executions.create.bind(executions),
    listOfflineExecutions: executions.list.bind(executions),
    resolveExecutionMapping: executions.resolve.bind(executions),
    ownsLocalExecution: executions.owns.bind(executions),
    readExecutionStructure: filling.read.bind(filling),
    beginExecutionOffline: filling.begin.bind(filling),
    saveAnswerOffline: filling.saveAnswer.bind(filling),
    saveFinalObservationOffline: filling.saveFinalObservation.bind(filling),
    finalizeExecutionOffline: filling.finish.bind(filling),
    forgetSentExecutions: executions.forgetSent.bind(executions),
    pendingUpdateCount: executions.countUnsent.bind(executions),
    refusedCount: executions.countRefused.bind(executions),

    discardRefusedExecution: endings.discard.bind(endings),
    cancelExecution: endings.cancel.bind(endings),
    forgetCancelledExecution: endings.forgetCancelled.bind(endings),
    completeOnServer: endings.completeOnServer.bind(endings),
    retryFiles: endings.retryFiles.bind(endings),
    unsentWork: endings.unsentWork.bind(endings),

    syncPendingOfflineExecutions: upload.sync.bind(upload),
    hasActiveSync: upload.hasActiveSync.bind(upload),
    askAgain: upload.askAgain.bind(upload),
    evidenceChanged: upload.evidenceChanged.bind(upload),
  };
}
