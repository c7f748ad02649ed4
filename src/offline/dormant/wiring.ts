/**
 * Connects the protocols of this folder with the real server. Each protocol has a build setting. If the setting is off,
 * the bundle contains none of its code.
 */
import { RECONCILIATION_ENABLED } from '../../boot/buildSettings';
import { announceLocalWorkChange } from '../localChanges';
import type { LocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import type { LocalWork } from '../localFirst/runner/localWork';
import type { AnswerOutbox } from '../outbox/answerOutbox';
import { freeze, getStructure, httpSend, prepareQuestion } from '../transports/executionTransports';
import { preflight, readReceipt, sendPackage } from '../transports/packageTransports';
import {
  analyzeReconciliation,
  applyReconciliation,
  prepareReconciliation,
} from '../transports/reconciliationTransports';
import { nativeConnected } from '../vault/connectivity';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { PackageQueue } from './packageUpload/packageQueue';
import { PreparationByQuestion } from './preparation/preparationByQuestion';
import { BaselinePreparation, downloadMissingBaselines } from './reconciliation/baselines';
import { QueueReconciliation } from './reconciliation/queueReconciliation';
import { Reconciliation } from './reconciliation/reconciliation';
import { storeFinalAnswerChanges } from './reconciliation/store/storeFinalAnswerChanges';
import type { StartDeps } from './start2/startJob';
import { createStart2OutboxLayer } from './start2/startOutboxLayer';

/**
 * The caller decides who is supported and which vault session is used; connection, announcements
 * and requests are fixed here. The fixed members follow the spread and would win over members of
 * the same name in deps.
 */
export const withOfflineStartSupport = (
  outbox: AnswerOutbox,
  deps: Pick<StartDeps, 'supported' | 'vaultSession'>,
) =>
  createStart2OutboxLayer(outbox, {
    ...deps,
    connected: nativeConnected,
    changed: announceLocalWorkChange,
    getStructure,
    freeze,
    prepareQuestion,
    httpSend,
  });

/**
 * Without reconciliation the queue gets undefined as its last argument and has only sendPackage to
 * work with. With it, the queue gets a service of its own that shares the given work, and so its
 * store, with the rest of the app.
 */
export function createExecutionUploadQueue(work: LocalWork): PackageQueue {
  const reconciliation = RECONCILIATION_ENABLED
    ? new QueueReconciliation(createReconciliationService(work), work.deps.connected)
    : undefined;
  return new PackageQueue(work, { sendPackage }, reconciliation);
}

/**
 * Receipts come from the package transports, the other two requests from those for reconciliation.
 */
export const createReconciliationService = (work: LocalWork) =>
  new Reconciliation(work, { analyzeReconciliation, applyReconciliation, readReceipt });

/** Additional step at the finish of an execution, in builds that reconcile conflicts. */
export const reconciliationSteps = { freezeIntents: storeFinalAnswerChanges };

/** Simultaneous callers share one download. */
export function createBaselineDownload(work: LocalWork) {
  // Kept for each returned function, so callers share a download only if they use the same one.
  // Calling createBaselineDownload again for every use would undo the sharing.
  let running: Promise<void> | null = null;
  return async (identity: OfflineIdentity): Promise<void> => {
    // The right side runs only while no download is under way, and nothing is awaited before the
    // assignment, so a second caller can't slip in between.
    running ??= downloadMissingBaselines({ prepareReconciliation }, work.getStoreAccess(identity)).finally(
      () => {
        // Also reached after a failure, so the next call tries again instead of getting the old
        // rejection.
        running = null;
      },
    );
    return running;
  };
}

/**
 * Called only if reconciliation is enabled, by createExecutionPreparation.
 */
const createBaselinePreparation = (work: LocalWork) =>
  new BaselinePreparation(work, { getStructure, freeze, prepareReconciliation });

/**
 * Takes work, reading and preparation from one coordinator, so that all three belong together.
 * Without reconciliation the last argument is undefined and no baselines are prepared along with
 * the questions.
 */
export const createExecutionPreparation = ({ work, reading, preparation }: LocalFirstRunnerCoordinator) =>
  new PreparationByQuestion(
    work,
    reading,
    preparation,
    { getStructure, freeze, preflight, prepareQuestion },
    RECONCILIATION_ENABLED ? createBaselinePreparation(work) : undefined,
  );
