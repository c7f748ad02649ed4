/** What runs on a phone from its start on, whatever screen is shown. */
import { mobileWorkPackageCoordinator, offlineOutboxCoordinator } from './offlineStores';
import { followPendingWork } from './pendingWork';
import { initializeOfflineRevalidation } from './revalidation/offlineRevalidation';

export function startOfflineWork(): void {
  followPendingWork();
  initializeOfflineRevalidation({
    downloadWork: (identity, options) => mobileWorkPackageCoordinator.sync(identity, options),
    sendQueue: (identity) => offlineOutboxCoordinator.sync(identity),
  });
}
