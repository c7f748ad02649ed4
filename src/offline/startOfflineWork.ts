/** What runs on a phone from its start on, whatever screen is shown. */
import { WORK_PACKAGE_ENABLED } from '../boot/buildSettings';
import { triggerAutomaticPreparation } from './dormant/automaticPreparation/automaticPreparation';
import type { BuildStartPayload } from './dormant/automaticPreparation/prepareExecution';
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

/** A build without the day's download prepares the worker's executions one by one, and starts some for that. */
export function startOfflineWork(buildStartPayload?: BuildStartPayload): void {
  followPendingWork();
  initializeOfflineRevalidation({
    downloadWork:
      WORK_PACKAGE_ENABLED || !buildStartPayload
        ? (identity, options) => mobileWorkPackageCoordinator.sync(identity, options)
        : (_, { retryPreparations: force }) => triggerAutomaticPreparation(buildStartPayload, { force }),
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
