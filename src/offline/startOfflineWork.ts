/** What runs on a phone from its start on, whatever screen is shown. */
import { evidenceContext } from './evidence/evidenceContext';
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT, EVIDENCE_EVENT } from './evidence/evidenceEvents';
import { sameEvidenceContext } from './evidence/evidenceRecords';
import {
  answerOutbox,
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
} from './offlineStores';
import { layDownNews, takeInNews } from './outbox/lateNews';
import { initializeOfflineRevalidation, type RevalidationSteps } from './revalidation/offlineRevalidation';
import { guardServerSwitch } from './serverSwitchGuard';
import { receiveMobileTargetsAutomatically } from './targets/mobileTargetsCatalog';
import { VAULT_UNLOCKED_EVENT } from './vault/authorizedVault';
import { currentIdentity, currentOfflineContext } from './vault/currentContext';
import { isOfflineAuthorityConfigured } from './vault/offlineAvailability';
import { sendWaitingWork } from './waitingWork';

type DownloadWork = RevalidationSteps['downloadWork'];

const downloadDay: DownloadWork = (identity, options) => mobileWorkPackageCoordinator.sync(identity, options);

/**
 * Ends as soon as it is known whether there is a connection. A build without the day's download brings its own way to
 * get the worker's executions.
 */
export async function startOfflineWork(downloadWork = downloadDay): Promise<void> {
  guardServerSwitch();
  // photos wait on this phone for such a server, too, but nothing else does
  if (!isOfflineAuthorityConfigured()) return;
  const isConnectionKnown = initializeOfflineRevalidation({
    downloadWork,
    sendWork: (identity) => sendWaitingWork(identity),
    downloadTargets: receiveMobileTargetsAutomatically,
  });
  window.addEventListener(VAULT_UNLOCKED_EVENT, () => {
    const context = currentOfflineContext();
    // the next form that is opened tries again
    if (context) takeInNews({ ...context, canOperateExecutions: true }).catch(() => {});
  });
  window.addEventListener(EVIDENCE_EVENT, () => {
    const context = currentOfflineContext();
    if (!context) return;
    // what can't be sent now is sent with the next run
    offlineManualCreationCoordinator
      .evidenceChanged({ ...context, canOperateExecutions: true })
      .catch(() => {});
  });
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, (event) => {
    const identity = currentIdentity();
    const { item, media } = (event as CustomEvent<ConfirmedEvidence>).detail;
    if (!identity || !sameEvidenceContext(item, evidenceContext())) return;
    const { execution, question, answer } = item;
    answerOutbox
      .cacheSentMedia(identity, item, media)
      .catch(() => layDownNews(identity, { sent: { execution, question, answer }, media }))
      // a phone without room: the copy stays behind until the server is asked again
      .catch(() => {});
  });
  return isConnectionKnown;
}
