import type { GeolocationErrorCode } from '../captureRecords';
import type { LocationWorld } from '../locationWorld';

interface Manner {
  /** A missing permission is asked for. */
  asksPermission: boolean;
  /** The user has just given it. */
  onGranted?: () => void;
}

/** What keeps the device from telling where it is, as far as that is known without asking for a position. */
export async function findObstacle(
  world: LocationWorld,
  { asksPermission, onGranted }: Manner,
): Promise<GeolocationErrorCode | null> {
  if (!world.isSecure) return 'INSECURE_CONTEXT';
  if (!world.positions) return 'GEOLOCATION_NOT_SUPPORTED';
  const { isSwitchedOn, isPermitted } = await world.readState();
  if (isSwitchedOn === null) return 'LOCATION_STATE_UNVERIFIABLE';
  if (!isSwitchedOn) return 'LOCATION_DISABLED';
  if (!isPermitted) {
    if (!asksPermission || !(await world.ensurePermission())) return 'PERMISSION_DENIED';
    onGranted?.();
    // the user may have taken a while to decide, and changed more than the permission
    return findObstacle(world, { asksPermission: false });
  }
  const permission = await world.pagePermission();
  // a browser asks by itself, with the first position
  if (permission === 'prompt' && !asksPermission) return 'PERMISSION_NOT_GRANTED';
  return permission === 'denied' ? 'PERMISSION_DENIED' : null;
}
