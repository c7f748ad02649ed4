import type { GeolocationErrorCode } from '../captureRecords';
import type { LocationDeps } from '../locationDeps';

interface Manner {
  /** A missing permission is asked for. */
  asksPermission: boolean;
  /** The user has just given it. */
  onGranted?: () => void;
}

/** What keeps the device from telling where it is, as far as that is known without asking for a position. */
export async function findObstacle(
  deps: LocationDeps,
  { asksPermission, onGranted }: Manner,
): Promise<GeolocationErrorCode | null> {
  if (!deps.isSecure) return 'INSECURE_CONTEXT';
  if (!deps.positions) return 'GEOLOCATION_NOT_SUPPORTED';
  const { isSwitchedOn, isPermitted } = await deps.readState();
  if (isSwitchedOn === null) return 'LOCATION_STATE_UNVERIFIABLE';
  if (!isSwitchedOn) return 'LOCATION_DISABLED';
  if (!isPermitted) {
    if (!asksPermission || !(await deps.ensurePermission())) return 'PERMISSION_DENIED';
    onGranted?.();
    // the user may have taken a while to decide, and changed more than the permission
    return findObstacle(deps, { asksPermission: false });
  }
  const permission = await deps.pagePermission();
  // a browser asks by itself, with the first position
  if (permission === 'prompt' && !asksPermission) return 'PERMISSION_NOT_GRANTED';
  return permission === 'denied' ? 'PERMISSION_DENIED' : null;
}
