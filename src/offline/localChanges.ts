/** Events that tell screens and the Android shell that local work has changed. */
import { OFFLINE_LOCAL_PROGRESS_EVENT } from './routine/localProgress';
import type { OfflineIdentity } from './vault/offlineAvailability';

/** The server has accepted local work. */
export const OFFLINE_OUTBOX_SETTLED_EVENT = 'tovalin-offline-outbox-settled';
/** The list of downloaded executions has changed. */
export const MOBILE_WORK_PACKAGE_EVENT = 'tovalin-mobile-work-package';

/** An execution that was created on this phone has changed. */
export const MANUAL_OFFLINE_EXECUTION_EVENT = 'tovalin-manual-offline-execution';

/** The number of unsent items may have changed. */
export const WAITING_WORK_EVENT = 'tovalin-offline-waiting-work';

/** Call after each answer but the first. Lists don't show these answers, only the number of unsent items changes. */
export function announceStoredAnswer(identity: OfflineIdentity): void {
  window.dispatchEvent(new CustomEvent(WAITING_WORK_EVENT, { detail: identity }));
}

export function announceLocalWorkChange(identity: OfflineIdentity, hasServerChanged = false): void {
  announceStoredAnswer(identity);
  window.dispatchEvent(new CustomEvent(OFFLINE_LOCAL_PROGRESS_EVENT, { detail: identity }));
  if (hasServerChanged)
    window.dispatchEvent(new CustomEvent(OFFLINE_OUTBOX_SETTLED_EVENT, { detail: identity }));
}

export function announceWorkPackageChange(identity: OfflineIdentity): void {
  window.dispatchEvent(new CustomEvent(MOBILE_WORK_PACKAGE_EVENT, { detail: identity }));
}

export function announceCreatedExecutionChange(identity: OfflineIdentity, settled = false): void {
  window.dispatchEvent(new CustomEvent(MANUAL_OFFLINE_EXECUTION_EVENT, { detail: identity }));
  announceLocalWorkChange(identity, settled);
}
