import { isInAndroidApp } from '../../../boot/selectedServer';
import {
  ensureLocationPermission,
  type LocationRuntimeState,
  readLocationRuntimeState,
} from './locationState';

/** All that a capture needs to know of the device and its clock. Only the position service itself may fail. */
export interface LocationDeps {
  now(): number;
  /** Returns what calls it off. */
  after(milliseconds: number, action: () => void): () => void;
  positions: Pick<Geolocation, 'getCurrentPosition' | 'watchPosition' | 'clearWatch'> | undefined;
  isSecure: boolean;
  readState(): Promise<LocationRuntimeState>;
  /** May ask the user. */
  ensurePermission(): Promise<boolean>;
  /** Null where only the app's own permission counts, and where the browser doesn't tell. */
  pagePermission(): Promise<PermissionState | null>;
}

export function thisDevice(): LocationDeps {
  return {
    now: Date.now,
    after(milliseconds, action) {
      const timer = setTimeout(action, milliseconds);
      return () => clearTimeout(timer);
    },
    positions: navigator.geolocation,
    isSecure: window.isSecureContext,
    readState: () => readLocationRuntimeState(),
    ensurePermission: () => ensureLocationPermission(),
    pagePermission: async () => (isInAndroidApp() ? null : queryPagePermission()),
  };
}

export async function queryPagePermission(): Promise<PermissionState | null> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  } catch {
    // some browsers have no such query; the capture itself will show
    return null;
  }
}
