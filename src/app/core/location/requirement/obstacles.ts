import type { GeolocationErrorCode } from '../captureRecords';
import type { LocationWorld } from '../locationWorld';

/** What keeps the device from telling where it is, as far as that is known without asking for a position. */
export async function findObstacle(
  world: LocationWorld,
  { asksPermission }: { asksPermission: boolean },
): Promise<GeolocationErrorCode | null> {
  if (!world.isSecure) return 'INSECURE_CONTEXT';
  if (!world.positions) return 'GEOLOCATION_NOT_SUPPORTED';
  const { isSwitchedOn, isPermitted } = await world.readState();
  if (isSwitchedOn === null) return 'LOCATION_STATE_UNVERIFIABLE';
  if (!isSwitchedOn) return 'LOCATION_DISABLED';
  if (!isPermitted) {
    const isGranted = asksPermission && (await world.ensurePermission());
    // the user may have taken a while to answer, and changed more than the permission
    return isGranted ? findObstacle(world, { asksPermission: false }) : 'PERMISSION_DENIED';
  }
  return (await world.pagePermission()) === 'denied' ? 'PERMISSION_DENIED' : null;
}
