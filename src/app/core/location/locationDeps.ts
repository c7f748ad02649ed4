import { isInAndroidApp } from '../../../boot/selectedServer';
import {
  ensureLocationPermission,
  type LocationRuntimeState,
  readLocationRuntimeState,
} from './locationState';

/** Access to the device's location and clock. Only calls of `positions` may fail. */
export interface LocationDeps {
  now(): number;
  /** Returns a function that cancels the timer. */
  startTimer(milliseconds: number, action: () => void): () => void;
  positions: Pick<Geolocation, 'getCurrentPosition' | 'watchPosition' | 'clearWatch'> | undefined;
  isSecure: boolean;
  readLocationState(): Promise<LocationRuntimeState>;
  /** May prompt the user. */
  ensurePermission(): Promise<boolean>;
  /** Null in the Android app, where only the app's permission counts, and in browsers that don't report it. */
  readPagePermission(): Promise<PermissionState | null>;
}

export function createLocationDeps(): LocationDeps {
  return {
    now: Date.now,
    startTimer(milliseconds, action) {
      const timer = setTimeout(action, milliseconds);
      return () => clearTimeout(timer);
    },
    positions: navigator.geolocation,
    isSecure: window.isSecureContext,
    readLocationState: () => readLocationRuntimeState(),
    ensurePermission: () => ensureLocationPermission(),
    readPagePermission: async () => (isInAndroidApp() ? null : queryPageLocationPermission()),
  };
}

export async function queryPageLocationPermission(): Promise<PermissionState | null> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  } catch {
    // not all browsers support this query; they report a missing permission when the position is captured
    return null;
  }
}
