/** Tells screens, and the phone's shell, that something has changed in the local work. */
import { OFFLINE_LOCAL_PROGRESS_EVENT } from './routine/localProgress';
import type { OfflineIdentity } from './vault/offlineAvailability';

/** The server has taken local work. */
export const OFFLINE_OUTBOX_SETTLED_EVENT = 'tovalin-offline-outbox-settled';
/** The index of the day's work has changed. */
export const MOBILE_WORK_PACKAGE_EVENT = 'tovalin-mobile-work-package';

/** An execution that was created on this phone has changed. */
export const MANUAL_OFFLINE_EXECUTION_EVENT = 'tovalin-manual-offline-execution';

/** How much waits for the server may be another number. */
export const WAITING_WORK_EVENT = 'tovalin-offline-waiting-work';

/** Milliseconds: most of what people do here changes several things. */
const PAUSE = 50;
const untold = new Map<string, OfflineIdentity>();

/** Whoever hears of it reads a good deal of the vault again, so changes that follow each other are told once. */
function tellSoon(event: string, identity: OfflineIdentity): void {
  if (untold.size === 0) setTimeout(tell, PAUSE);
  untold.set(event, identity);
}

function tell(): void {
  const events = [...untold];
  untold.clear();
  for (const [event, detail] of events) window.dispatchEvent(new CustomEvent(event, { detail }));
}

/** For an answer to an execution that was begun before: no screen shows more of it than the one that stored it. */
export function announceStoredAnswer(identity: OfflineIdentity): void {
  tellSoon(WAITING_WORK_EVENT, identity);
}

export function announceLocalChange(identity: OfflineIdentity, settled = false): void {
  announceStoredAnswer(identity);
  tellSoon(OFFLINE_LOCAL_PROGRESS_EVENT, identity);
  if (settled) tellSoon(OFFLINE_OUTBOX_SETTLED_EVENT, identity);
}

export function announceWorkChange(identity: OfflineIdentity): void {
  tellSoon(MOBILE_WORK_PACKAGE_EVENT, identity);
}

export function announceCreatedChange(identity: OfflineIdentity, settled = false): void {
  tellSoon(MANUAL_OFFLINE_EXECUTION_EVENT, identity);
  announceLocalChange(identity, settled);
}
