/**
 * Watches for newer versions of the Android app. The shell's service `TovalinUpdate` looks, fetches and
 * installs; this module asks it regularly and remembers for the pages what it says: the offer for the prompt,
 * and whether it is required for whoever lets new tasks start.
 */
import { flag, type Infer, orDefaults, orNull, record, required } from '../text/data/schema';
import { type NativeListener, registerNativePlugin } from './bridge';

const updateOffer = record({ versionName: required.text });
export type UpdateOffer = Infer<typeof updateOffer>;

const updateCheck = orDefaults(record({ required: flag(), offer: orNull(updateOffer) }));
const downloadedUpdate = orDefaults(record({ offer: orNull(updateOffer) }));
const installation = orDefaults(record({ permissionRequired: flag() }));

interface TovalinUpdatePlugin {
  check(): Promise<Infer<typeof updateCheck>>;
  /** Resolves only when the digest and signature of the package are right. */
  download(): Promise<Infer<typeof downloadedUpdate>>;
  /** Hands the package to Android's installer, which the user may first have to allow in the settings. */
  install(): Promise<Infer<typeof installation>>;
  addListener(event: 'progress', callback: (progress: { percent: number }) => void): Promise<NativeListener>;
}

export const TovalinUpdate = registerNativePlugin<TovalinUpdatePlugin>('TovalinUpdate', {
  check: updateCheck,
  download: downloadedUpdate,
  install: installation,
});

/** `fresh` is false when the service could not be asked and the result is the one from before. */
type RequirementListener = (required: boolean, fresh: boolean) => void;

const CHECK_INTERVAL = 30_000;

let offer: UpdateOffer | null = null;
let isUpdateRequired = false;
const offerListeners = new Set<() => void>();
const requirementListeners = new Set<RequirementListener>();

/** The prompt calls it as well when it appears, so that it never shows an old offer. */
export async function checkForUpdate() {
  let fresh = true;
  try {
    const result = await TovalinUpdate.check();
    // without an offer there is no prompt, and new tasks would be refused without a word
    isUpdateRequired = result.required && result.offer !== null;
    takeOffer(result.offer);
  } catch {
    // no response says nothing new; the next check follows soon
    fresh = false;
  }
  for (const listener of requirementListeners) listener(isUpdateRequired, fresh);
}

export function startApkUpdatePolling() {
  void checkForUpdate();
  setInterval(() => {
    if (navigator.onLine && document.visibilityState === 'visible') void checkForUpdate();
  }, CHECK_INTERVAL);
}

/** Ends when the package is ready to be installed, which may be a newer one than was offered. */
export async function downloadUpdate(): Promise<void> {
  takeOffer((await TovalinUpdate.download()).offer);
}

function takeOffer(latest: UpdateOffer | null) {
  offer = latest;
  for (const listener of offerListeners) listener();
}

export const currentOffer = () => offer;

export function subscribeOffer(listener: () => void) {
  offerListeners.add(listener);
  return () => offerListeners.delete(listener);
}

/** For the gate that refuses new tasks while an update is required. */
export function subscribeRequirement(listener: RequirementListener) {
  requirementListeners.add(listener);
  return () => requirementListeners.delete(listener);
}
