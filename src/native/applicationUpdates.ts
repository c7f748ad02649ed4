/**
 * Checks for new versions of the Android app. The shell's plugin `TovalinUpdate` finds, downloads and installs them.
 * This module calls it regularly and remembers the result: the offered version, and whether it is required before new
 * executions can start.
 */
import { flag, type Infer, orDefaults, orNull, record, required } from '../text/data/schema';
import { type NativeListener, registerNativePlugin } from './bridge';

const availableUpdate = record({ versionName: required.text });
export type AvailableUpdate = Infer<typeof availableUpdate>;

const updateCheck = orDefaults(record({ required: flag(), offer: orNull(availableUpdate) }));
const downloadedUpdate = orDefaults(record({ offer: orNull(availableUpdate) }));
const installation = orDefaults(record({ permissionRequired: flag() }));

interface TovalinUpdatePlugin {
  check(): Promise<Infer<typeof updateCheck>>;
  /** Resolves only if the digest and signature of the package are valid. */
  download(): Promise<Infer<typeof downloadedUpdate>>;
  /** Opens Android's installer, which the user may first have to allow in the settings. */
  install(): Promise<Infer<typeof installation>>;
  addListener(event: 'progress', callback: (progress: { percent: number }) => void): Promise<NativeListener>;
}

export const TovalinUpdate = registerNativePlugin<TovalinUpdatePlugin>('TovalinUpdate', {
  check: updateCheck,
  download: downloadedUpdate,
  install: installation,
});

/** `fresh` is false if the check has failed and `required` is the former result. */
type RequirementListener = (required: boolean, fresh: boolean) => void;

const CHECK_INTERVAL = 30_000;

let offer: AvailableUpdate | null = null;
let isUpdateRequired = false;
const offerListeners = new Set<() => void>();
const requirementListeners = new Set<RequirementListener>();

/** Also called when the app's layout appears, so that its update dialog doesn't show an old offer. */
export async function checkForAppUpdate() {
  let fresh = true;
  try {
    const result = await TovalinUpdate.check();
    // without an offer there is no update dialog, and new executions would be refused without an explanation
    isUpdateRequired = result.required && result.offer !== null;
    storeAvailableUpdate(result.offer);
  } catch {
    // the former result stays; the next check follows soon
    fresh = false;
  }
  for (const listener of requirementListeners) listener(isUpdateRequired, fresh);
}

export function startApkUpdatePolling() {
  void checkForAppUpdate();
  setInterval(() => {
    if (navigator.onLine && document.visibilityState === 'visible') void checkForAppUpdate();
  }, CHECK_INTERVAL);
}

/** Resolves when the package can be installed. It may be newer than the one that was offered. */
export async function downloadAppUpdate(): Promise<void> {
  storeAvailableUpdate((await TovalinUpdate.download()).offer);
}

function storeAvailableUpdate(latest: AvailableUpdate | null) {
  offer = latest;
  for (const listener of offerListeners) listener();
}

export const getAvailableUpdate = () => offer;

export function subscribeAvailableUpdate(listener: () => void) {
  offerListeners.add(listener);
  return () => offerListeners.delete(listener);
}

/** Used to refuse new executions while an update is required. */
export function subscribeUpdateRequirement(listener: RequirementListener) {
  requirementListeners.add(listener);
  return () => requirementListeners.delete(listener);
}
