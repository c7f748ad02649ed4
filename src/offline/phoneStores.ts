/** Creates the phone's stores of local work, and connects them with the vault, the network and the server. */
import {
  DB_FIRST_ENABLED,
  LOCAL_FIRST_ENABLED,
  RECONCILIATION_ENABLED,
  START2_ENABLED,
} from '../boot/buildSettings';
import { getSelectedServer, isOfficialServer } from '../boot/selectedServer';
import { ApiClient } from '../client/apiClient';
import { SessionStore } from '../client/session/sessionStore';
import { createOfflineManualCreationCoordinator } from './creation/coordinator';
import { createRequestsForOfflineExecutions } from './creation/creationRequests';
import {
  createBaselineDownload,
  createExecutionUploadQueue,
  reconciliationSteps,
  withOfflineStartSupport,
} from './dormant/wiring';
import { createdExecutionEvidence, waitingEvidence } from './evidence/evidenceQueue';
import { IllustrationCache } from './illustrations/illustrationCache';
import {
  announceCreatedExecutionChange,
  announceLocalWorkChange,
  announceWorkPackageChange,
} from './localChanges';
import { createLocalFirstRunnerCoordinator } from './localFirst/runner/coordinator';
import { type AnswerOutbox, OfflineAnswerOutbox } from './outbox/answerOutbox';
import { createLocalFirstOutboxLayer } from './outbox/outboxFacade';
import { RoutineOfflineCoordinator } from './routine/routineCoordinator';
import { mayDownloadExecutions, mayFillExecutions } from './routine/routinePermission';
import { markExecutionRowStarted, updateStoredExecutionRows } from './routine/routineSnapshots';
import { receiveMobileTargetsAutomatically, syncMobileTargetsCatalog } from './targets/mobileTargetsCatalog';
import { httpSend } from './transports/executionTransports';
import { downloadIllustration, mediaUploadTransport } from './transports/mediaTransports';
import {
  downloadWorkPackage,
  probeRemovedExecutionStatus,
  sendDbFirst,
} from './transports/packageTransports';
import { offlineAuthorizationGuard } from './vault/authorizedVault';
import { nativeConnected } from './vault/connectivity';
import { nativeMediaBridge } from './vault/nativeMediaBridge';
import { isVaultOpen } from './vault/nativeOfflineStore';
import {
  isOfflineAuthorityConfigured,
  type OfflineIdentity,
  offlineNetworkUnavailable,
} from './vault/offlineAvailability';
import { MobileWorkPackageCoordinator } from './workPackage/coordinator';

/** Executions are stored on the phone only for the servers that this build was made for. */
function isOfflineFillingEnabled({ serverId }: OfflineIdentity): boolean {
  // False if no server is selected, or if the identity belongs to a server other than the selected
  // one, even when both are official.
  const server = getSelectedServer();
  return server !== null && server.id === serverId && isOfficialServer(server);
}

/**
 * Reads the session at each call, so the stores follow a change of user or permissions without
 * being created again. Without a session the check receives undefined.
 */
const hasSessionPermission = (isAllowed: (permissions?: readonly string[]) => boolean) =>
  isAllowed(SessionStore.get()?.user.permissoes);

/**
 * Sending doesn't depend on `LOCAL_FIRST_ENABLED`, unlike storing executions below, so plain
 * outbox answers can be sent in builds without local-first work.
 */
const maySendAnswersOfPhone = (identity: OfflineIdentity) =>
  isOfflineFillingEnabled(identity) && hasSessionPermission(mayFillExecutions);

const mayStoreExecutionsOnPhone = (identity: OfflineIdentity) =>
  LOCAL_FIRST_ENABLED && isOfflineFillingEnabled(identity) && hasSessionPermission(mayDownloadExecutions);

/** Whether the user may have executions on this phone. For others, none are read, counted or sent. */
const mayUseExecutionsOnPhone = (identity: OfflineIdentity) =>
  mayStoreExecutionsOnPhone(identity) || (LOCAL_FIRST_ENABLED && maySendAnswersOfPhone(identity));

/**
 * All stores here get their vault sessions from this one guard.
 */
const getVaultSession = (identity: OfflineIdentity) => offlineAuthorizationGuard.vaultSession(identity);

export const routineOfflineCoordinator = new RoutineOfflineCoordinator({
  isSupported: isOfflineAuthorityConfigured,
  isVaultOpen,
  vaultSession: getVaultSession,
});

/**
 * Not exported, because `offlineStarts` may wrap it. Other code should go through `answerOutbox`,
 * or it would bypass the wrapper.
 */
const plainOutbox = new OfflineAnswerOutbox({
  isSupported: isOfflineAuthorityConfigured,
  vaultSession: getVaultSession,
  httpSend,
  // Uses the vault, identity and unlock record that the outbox hands over instead of opening a
  // session of its own.
  markStartedInLists: ({ vault, identity, unlock }, executionId) =>
    updateStoredExecutionRows(vault, identity, (rows) =>
      rows.map((row) => markExecutionRowStarted(row, executionId, unlock)),
    ),
  changed: announceLocalWorkChange,
});

/**
 * Created before the work package coordinator, which reads `preparation` from it, and with
 * reconciliation also `work`, as soon as it is constructed. The factory for the upload queue is
 * passed only if `DB_FIRST_ENABLED` is off.
 */
export const localFirstRunnerCoordinator = createLocalFirstRunnerCoordinator(
  {
    supported: mayUseExecutionsOnPhone,
    connected: nativeConnected,
    vaultSession: getVaultSession,
    changed: announceLocalWorkChange,
    phone: nativeMediaBridge,
    illustrations: new IllustrationCache({
      vaultSession: getVaultSession,
      phone: nativeMediaBridge,
      download: downloadIllustration,
    }),
    sendDbFirst,
    probeRemovedExecutionStatus,
    uploads: mediaUploadTransport,
    ...(RECONCILIATION_ENABLED ? reconciliationSteps : {}),
  },
  DB_FIRST_ENABLED ? undefined : createExecutionUploadQueue,
);

/**
 * Some callbacks below use `answerOutbox` and `offlineManualCreationCoordinator`, which are
 * declared further down. That works because they are read only when a callback runs. Reading them
 * during construction would throw, as a `const` can't be accessed before its declaration has run.
 */
export const mobileWorkPackageCoordinator = new MobileWorkPackageCoordinator({
  supported: mayStoreExecutionsOnPhone,
  connected: nativeConnected,
  vaultSession: getVaultSession,
  download: downloadWorkPackage,
  probeRemovedExecutionStatus,
  executions: localFirstRunnerCoordinator.preparation,
  removeFromLists: (identity, ids) =>
    routineOfflineCoordinator.removeExecutionsFromRoutineSnapshots(identity, ids),
  changed: announceWorkPackageChange,
  // Clears the waiting times of three stores for these executions and retries their refused
  // evidence. All four run at once, and the promise rejects if one of them does.
  arrivedAnew: (identity, ids) =>
    Promise.all([
      ...[localFirstRunnerCoordinator.queue, answerOutbox, offlineManualCreationCoordinator].map((store) =>
        store.resetBackoff(identity, ids),
      ),
      waitingEvidence.retryRefused(ids),
    ]),
  // Returns without waiting for the sync to end.
  sendAgain(identity) {
    // errors are ignored, as the next run tries again
    void localFirstRunnerCoordinator.queue.syncAfterCurrentSync(identity).catch(() => {});
  },
  ...(RECONCILIATION_ENABLED
    ? { downloadBaselines: createBaselineDownload(localFirstRunnerCoordinator.work) }
    : {}),
  // The form's effective geolocation mode is stored under the plain name `geolocalizacao_modo`, so
  // the cached form holds the mode that applied in the work package.
  keepForm(identity, { formulario_id, formulario_nome, geolocalizacao_modo_efetivo }, sections) {
    const form = { formulario_id, formulario_nome, geolocalizacao_modo: geolocalizacao_modo_efetivo };
    void offlineManualCreationCoordinator.cacheFormStructure(identity, {
      ...form,
      sections,
      source: 'work-package',
    });
  },
});

export const offlineManualCreationCoordinator = createOfflineManualCreationCoordinator({
  vaultSession: getVaultSession,
  isOffline: offlineNetworkUnavailable,
  server: createRequestsForOfflineExecutions(ApiClient),
  evidence: createdExecutionEvidence,
  // If the sync fails, `receiveMobileTargetsAutomatically` takes over, and its outcome decides
  // whether the download counts as failed.
  downloadTargets: () => syncMobileTargetsCatalog().catch(receiveMobileTargetsAutomatically),
  removeDownloadedCopy: (identity, id) =>
    localFirstRunnerCoordinator.preparation.retirePristine(identity, id),
  changed: announceCreatedExecutionChange,
});

/**
 * Null in builds without `START2_ENABLED`, so users of this export must handle its absence. The
 * wrapper builds on the same `plainOutbox`, so there is one underlying outbox in either case.
 */
export const offlineStarts = START2_ENABLED
  ? withOfflineStartSupport(plainOutbox, {
      supported: maySendAnswersOfPhone,
      vaultSession: getVaultSession,
    })
  : null;

/**
 * The single choice between the two outboxes. The layer below and `arrivedAnew` both use it, so
 * they work on the same one.
 */
export const answerOutbox: AnswerOutbox = offlineStarts ?? plainOutbox;

export const offlineOutboxCoordinator = createLocalFirstOutboxLayer(
  answerOutbox,
  localFirstRunnerCoordinator,
);

/** Removes an execution that the server has cancelled from lists and from the work package. Never fails. */
export async function reconcileServerCancelledExecution(
  identity: OfflineIdentity,
  executionId: string,
): Promise<void> {
  // `allSettled` lets each removal finish even if the other fails. Their results are dropped, so
  // the caller can't tell whether something remained.
  await Promise.allSettled([
    mobileWorkPackageCoordinator.reconcileServerCancelled(identity, executionId),
    routineOfflineCoordinator.removeExecutionsFromRoutineSnapshots(identity, [executionId]),
  ]);
}

/** Discards local work that the server no longer accepts. */
export async function discardLocalCancelledExecution(identity: OfflineIdentity, executionId: string) {
  const { discards } = localFirstRunnerCoordinator;
  // Must come first and is awaited outside `allSettled`: if it throws, the error reaches the
  // caller, and the work package and lists stay as they were.
  const outcome = await discards.discardConfirmedCancelled(identity, executionId);
  // the records are gone; lists that still show the execution are corrected by the next download
  await Promise.allSettled([
    mobileWorkPackageCoordinator.removeDiscardedExecution(identity, executionId),
    routineOfflineCoordinator.removeExecutionsFromRoutineSnapshots(identity, [executionId]),
  ]);
  // The outcome of the discard itself, whether or not the cleanup after it succeeded.
  return outcome;
}
