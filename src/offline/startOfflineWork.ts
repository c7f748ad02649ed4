/** What runs on a phone from its start on, whatever screen is shown. */
import { EVIDENCE_EVENT } from './evidence/evidenceEvents';
import {
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
  offlineOutboxCoordinator,
} from './offlineStores';
import { followPendingWork } from './pendingWork';
import { initializeOfflineRevalidation } from './revalidation/offlineRevalidation';
import { receiveMobileTargetsAutomatically } from './targets/mobileTargetsCatalog';
import { currentOfflineContext } from './vault/currentContext';

export function startOfflineWork(): void {
  followPendingWork();
  initializeOfflineRevalidation({
    downloadWork: (identity, options) => mobileWorkPackageCoordinator.sync(identity, options),
    sendQueue: (identity) => offlineOutboxCoordinator.sync(identity),
    downloadTargets: receiveMobileTargetsAutomatically,
    sendCreatedExecutions: (identity) =>
      offlineManualCreationCoordinator.syncPendingOfflineExecutions(identity),
  });
  window.addEventListener(EVIDENCE_EVENT, () => {
    const context = currentOfflineContext();
    if (!context) return;
    // what can't be sent now is sent with the next run
    offlineManualCreationCoordinator
      .evidenceChanged({ ...context, canOperateExecutions: true })
      .catch(() => {});
  });
}
