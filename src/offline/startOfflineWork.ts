/** Starts what runs on a phone in the background, whatever screen is shown. */
import { evidenceContext } from './evidence/evidenceContext';
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT, EVIDENCE_EVENT } from './evidence/evidenceEvents';
import { sameEvidenceContext } from './evidence/evidenceRecords';
import {
  answerOutbox,
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
} from './offlineStores';
import { applyDeferredVaultUpdates, deferVaultUpdate } from './outbox/deferredVaultUpdates';
import { initializeOfflineRevalidation, type RevalidationSteps } from './revalidation/offlineRevalidation';
import { blockServerSwitchWhileUnsent } from './serverSwitchGuard';
import { receiveMobileTargetsAutomatically } from './targets/mobileTargetsCatalog';
import { VAULT_UNLOCKED_EVENT } from './vault/authorizedVault';
import { getOfflineContextOfCurrentUser, getOfflineIdentityOfCurrentUser } from './vault/currentContext';
import { isOfflineAuthorityConfigured } from './vault/offlineAvailability';
import { sendWaitingWork } from './waitingWork';

type DownloadWork = RevalidationSteps['downloadWork'];

const downloadDay: DownloadWork = (identity, options) => mobileWorkPackageCoordinator.sync(identity, options);

/**
 * Resolves when it is known whether there is a connection. Builds without the work package give another `downloadWork`.
 */
export async function startOfflineWork(downloadWork = downloadDay): Promise<void> {
  blockServerSwitchWhileUnsent();
  // if the server allows no offline work, only photos can wait on the phone
  if (!isOfflineAuthorityConfigured()) return;
  const isConnectionKnown = initializeOfflineRevalidation({
    downloadWork,
    sendWork: (identity) => sendWaitingWork(identity),
    downloadTargets: receiveMobileTargetsAutomatically,
  });
  window.addEventListener(VAULT_UNLOCKED_EVENT, () => {
    const context = getOfflineContextOfCurrentUser();
    // errors are ignored, as the next form that is opened tries again
    if (context) applyDeferredVaultUpdates({ ...context, canOperateExecutions: true }).catch(() => {});
  });
  window.addEventListener(EVIDENCE_EVENT, () => {
    const context = getOfflineContextOfCurrentUser();
    if (!context) return;
    // errors are ignored, as the next run tries again
    offlineManualCreationCoordinator
      .evidenceChanged({ ...context, canOperateExecutions: true })
      .catch(() => {});
  });
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, (event) => {
    const identity = getOfflineIdentityOfCurrentUser();
    const { item, media } = (event as CustomEvent<ConfirmedEvidence>).detail;
    if (!identity || !sameEvidenceContext(item, evidenceContext())) return;
    const { execution, question, answer } = item;
    answerOutbox
      .cacheSentMedia(identity, item, media)
      .catch(() => deferVaultUpdate(identity, { sent: { execution, question, answer }, media }))
      // if the phone is full, its copy stays outdated until the execution is loaded from the server again
      .catch(() => {});
  });
  return isConnectionKnown;
}
